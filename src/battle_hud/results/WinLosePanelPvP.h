/*
 * Declares the result panel for arena fights. Its Init with the fight's data does the work in one
 * pass, and the private methods are steps of that pass which read the stored result, so they need
 * it to be set. Ranks are passed between them as plain numbers, where 0 means unranked and a
 * smaller number is better.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "model/pvp/LeaderboardResult.h"
#include "ui/Panel.h"

class ArenaMatchItem;
class CharacterChiclet;
struct BattleResult;
struct Character;
struct CharacterBattleResult;
struct LeaderboardData;
struct PvPArenaMatch;

/// How a fight in the arena has ended: both squads, what became of both ranks, and the banners won.
class WinLosePanelPvP : public Panel {
    OBJECT(WinLosePanelPvP, Panel)
public:
    void Init() override;
    /// `leaderboardEntries`: the player's, after the fight. `battleLengthData`: the time limit. `userOldSeasonLeagueRank`: an
    /// index of the season's leagues, or -1.
    void Init(Shared<BattleResult> battleResult, Shared<PvPArenaMatch> opponentData, std::vector<Shared<Character>> characters,
              const std::vector<LeaderboardEntry>& leaderboardEntries, float battleLengthData, int userOldSeasonLeagueRank,
              bool canEarnPvPBanners);

private:
    // Null if the player has no entry on that board. The pointer refers to an element of
    // `entries`.
    const LeaderboardEntry* EntryOn(const LeaderboardData* board, const std::vector<LeaderboardEntry>& entries) const;
    void ShowPlayers();
    void AddPortraits(const std::vector<CharacterBattleResult>& squad, Object& row, bool areOthers);
    // Leaves `picture` untouched if there is nobody to show.
    void ShowStrongest(const std::vector<CharacterBattleResult>& squad, Image& picture) const;
    // `ranks` is the number of entries on the board, needed along with the rank to find the
    // league.
    void SetLeagueStats(int newRank, int ranks, int oldRank);
    void SetAnimation(float battleLengthData, int newRank, int oldRank);
    // As with SetLeagueStats, a `rank` of 0 stands for no entry.
    void SetSeasonalLeagueStats(int rank, int ranks, int banners);
    void ClearPortraits();
    bool HasWon() const;
    void OnCombatDetailsButton();
    void OnContinueButton();

    TemplateOf<CharacterChiclet> _characterChicletPrefab;
    Ref<Image> _userBgCharacter, _opponentBgCharacter;
    Ref<ArenaMatchItem> _userTitle, _opponentTitle;
    Ref<Object> _userChrContent, _opponentChrContent, _rankUpContainer, _rankNoChangeContainer, _opponentArrowDownImage;
    Ref<Image> _userLeagueSameIcon, _userLeagueRankUpIcon, _opponentLeagueIcon, _userSeasonIcon;
    Ref<Text> _userLeagueSameRank, _userLeagueRankUpRank, _userLeagueOldRank, _opponentLeagueSameRank;
    Ref<Text> _userSeasonRankTitle, _bannersEarned;
    Ref<Object> _userLeagueNoRank, _userSeasonInfoObject, _userSeasonRankupArrow, _seasonalNoRank;
    // Shown when the player has a league and hidden otherwise, one group for the arena ladder and
    // one for the season.
    std::vector<Ref<Object>> _userTurnOffForNoRank, _seasonalTurnOffForNoRank;
    Ref<Button> _combatDetailsButton, _continueButton;

    // Kept along with the result so that the combat details can be opened later.
    std::vector<Shared<Character>> _characters;
    Shared<BattleResult> _battleResult;
    Shared<PvPArenaMatch> _opponentData;
    // -1 means no league before the fight.
    int _userOldSeasonLeagueRank = -1;
};
