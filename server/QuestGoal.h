#pragma once
#include "model/achievements/AchievementData.h"
#include "server/Deeds.h"

struct Character;
struct UserAccount;

/// One goal of a quest, and what counts for it.
class QuestGoal {
public:
    /// How far an account is, for the kinds that can be read from it; nothing for those that add up deeds.
    std::optional<int64_t> StateOf(const UserAccount& account) const;
    int64_t Count(const Deeds& deeds) const;
    /// Others add up.
    bool CountsTheBest() const;

    const AchievementData& Quest;
    const AchievementGoal& Goal;

private:
    bool Concerns(const std::string& unitId) const;
    bool Accepts(const Deed& deed) const;
    bool AcceptsBattle(const BattleData& battle) const;
    bool AcceptsSquads(const BattleDeed& deed) const;
    bool AcceptsOutcome(const BattleDeed& deed) const;
    int64_t Count(const BattleDeed& deed) const;
    int64_t CountRun(const BattleResult& run) const;
    int64_t CountEnemies(const BattleDeed& deed) const;
    int64_t CountFighter(const CharacterBattleResult& fighter) const;
    int64_t CountCasts(const CharacterBattleResult& fighter) const;
    int64_t CountHero(const Character& hero, const UserAccount& account) const;
};
