#pragma once
#include "ui/Panel.h"

struct BattleData;
struct QuestLineData;

/// Shows the boss whom the player has beaten for the first time, and leads on to the main quest.
class BossDefeatedPanel : public Panel {
    OBJECT(BossDefeatedPanel, Panel)
public:
    void Init() override;
    void Init(const BattleData* battle);
    /// The first that asks for the battle, or nothing.
    const QuestLineData* GetQuestLineForBattle() const;
    void OpenMainQuestPanel();

private:
    Ref<Button> _mainQuest;
    Ref<Image> _defeatedBoss, _defeatedBossBackground;

    const BattleData* _battle = nullptr;
};
