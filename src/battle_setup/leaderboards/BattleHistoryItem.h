#pragma once
#include "engine/canvas/Controls.h"

class CharacterChiclet;
class PlayerTitle;
struct AllianceRaidNodeInfo;
struct BattleResult;
struct CharacterBattleResult;
struct LeaderboardEntry;

/// One battle that somebody fought: a place on a leaderboard, the player's best, or a line of a history.
class BattleHistoryItem : public Component {
    OBJECT(BattleHistoryItem, Component)
public:
    /// The node, for a raid's damage, and the entry, whose owner counts for more than the result's, may be nothing.
    void Init(Shared<BattleResult> battleResult, const AllianceRaidNodeInfo* allianceNodeInfo, const LeaderboardEntry* userEntry);
    void ShowRank(int rank, int score);
    void ShowYouGroup(bool enable);

    /// Of several squads the leaders only.
    static std::vector<const CharacterBattleResult*> GetDisplayCharacters(const BattleResult& battleResult);
    static void ShowCharacters(const std::vector<Ref<CharacterChiclet>>& chiclets, const BattleResult& battleResult);

protected:
    void OnCreated() override;

private:
    void ShowOwner(const LeaderboardEntry* entry);
    void ShowTimes();
    void ShowOutcome(const AllianceRaidNodeInfo* node);
    std::string RaidDamage(const AllianceRaidNodeInfo* node) const;

    Ref<Text> _userName;
    Ref<Image> _userIcon;
    Optional<Text> _allianceName, _timeSince, _completionTime, _rankText, _scoreText, _starCount, _damageText;
    Optional<PlayerTitle> _title;
    Optional<Object> _youGroup, _rankGroup, _winGroup, _lossGroup, _raidGroup, _charactersGroup;
    Optional<Image> _currencyImage;
    Optional<Button> _profileButton;
    std::vector<Ref<CharacterChiclet>> _characterChiclets;
    bool _showWinLossState = false, _hidesSquad = false;

    Shared<BattleResult> _battleResult;
};
