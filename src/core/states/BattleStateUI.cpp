#include "assets/TagUtility.h"
#include "battle_hud/panels/CombatHudPanel.h"
#include "battle_hud/panels/RaidManagementPanel.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "core/services/ServiceLocator.h"
#include "core/states/BattleState.h"
#include "model/battle/BattleData.h"
#include "ui/UIManager.h"

template <class... Panels> static void Close() {
    if (auto* ui = ServiceLocator::Get<UIManager>(); ui->PanelsInstantiated())
        (ui->Close<Panels>(false), ...);
}

void BattleState::ShowUI(bool visible) {
    // Not built yet: the other panels of a fight, which are opened and closed here.
    if (!visible) {
        Close<RaidManagementPanel, CombatHudPanel>();
        return ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
    }
    auto* ui = ServiceLocator::Get<UIManager>();
    if (!ui->PanelsInstantiated() || _battleType == ::BattleType::FirstTime)
        return;
    ui->Open<CombatHudPanel>();
    if (!TagUtility::ContainsTag(BattleData()->_tags, "treasureraid") && _battleType != ::BattleType::PvPArena)
        ui->Open<RaidManagementPanel>();
}

void BattleState::CloseHud() {
    // Not built yet: RaidTrackerPanel and BattleLootPanel.
    Close<RaidManagementPanel, CombatHudPanel>();
}
