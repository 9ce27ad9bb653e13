#include "battle_hud/panels/BossDefeatedPanel.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "ui/Screens.h"

FIELDS(BossDefeatedPanel, _mainQuest, _defeatedBoss, _defeatedBossBackground)

void BossDefeatedPanel::Init() {
    Panel::Init();
    _mainQuest->OnClick.AddListener(this, &BossDefeatedPanel::OpenMainQuestPanel);
}

void BossDefeatedPanel::Init(const BattleData* battle) {
    _battle = battle;
    if (!battle)
        return;
    const QuestLineData* line = GetQuestLineForBattle();
    if (!line) {
        Log::Error("Failed to find quest line for battle " + battle->_guid);
        return OpenMainQuestPanel();
    }
    _defeatedBoss->SetSprite(line->_bossDefeatedIcon);
    _defeatedBossBackground->SetSprite(line->_questLineBackground);
}

static bool AsksFor(const AchievementGoal& goal, const BattleData& battle) {
    using enum AchievementCalculationType;
    return (goal._calculationType == AttemptBattle || goal._calculationType == WinBattle) &&
           std::ranges::any_of(goal._validBattles.list, [&](const auto& valid) { return valid._guid == battle._guid; });
}

const QuestLineData* BossDefeatedPanel::GetQuestLineForBattle() const {
    for (const QuestLineData& line : Records().Get<MainQuestGlobalsData>()->_mainQuestLines)
        for (const AchievementData* quest : line._achievements.list)
            if (std::ranges::any_of(quest->_goals, [this](const AchievementGoal& goal) { return AsksFor(goal, *_battle); }))
                return &line;
    return nullptr;
}

void BossDefeatedPanel::OpenMainQuestPanel() {
    if (_battle)
        Screens::Achievements(AchievementCategory::MainQuest);
    Close(true);
}
