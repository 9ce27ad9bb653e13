#pragma once
#include "engine/canvas/Controls.h"

class CharacterChiclet;
class PlayerTitle;
struct BattleResult;
struct LeaderboardEntry;
struct PvPArenaMatch;

/// A player and his squad: a rival who can be fought, a place on the ladder, or the head of a result. Its template chooses what
/// it shows of them.
class ArenaMatchItem : public Component {
    OBJECT(ArenaMatchItem, Component)
public:
    /// For a developer: which of the arena's battles is fought.
    static inline int Debug_PvpRulesVarient = 0;

    void Init(const PvPArenaMatch& arenaMatch);
    void Init(const LeaderboardEntry& leaderEntry);
    void InitSmall(const LeaderboardEntry& entry);
    void InitSmallParts(const std::string& name, const std::string& alliance, const std::string& icon, const std::string& title);

    /// With an icon, that stands for the number.
    void SetRank(int rank, const AssetReference& rankIcon = {});
    int GetRank() const { return _rankLocal; }
    void SetHighlight(bool highlight);
    void PvPLeagueBannerIconActivate(bool show);
    /// An empty one has no profile.
    void SetProfileID(const std::string& accountId);
    /// The player's own, as an index of the season's leagues.
    void SetPlayerSeasonLeagueRank(int rank) { _playerSeaonLeagueRank = rank; }

protected:
    void OnCreated() override;

private:
    void ShowSquad(const BattleResult& battleResult);
    void OnFightButton();
    void OnProfileButton();

    Ref<Text> _userName;
    Optional<Text> _userAllianceName, _powerText, _rank;
    Ref<Image> _userIcon;
    Optional<Image> _rankIcon;
    Optional<PlayerTitle> _title;
    Optional<Object> _youText, _highlight, _pvpLeagueBannerObject;
    Optional<Button> _publicProfileButton, _fightButton;
    std::vector<Ref<CharacterChiclet>> _battleChiclets;

    Shared<PvPArenaMatch> _pvpMatch;
    std::string _playerProfileID;
    int _rankLocal = 0, _playerSeaonLeagueRank = -1;
};
