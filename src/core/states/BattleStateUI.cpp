#include "battle_hud/speech/SpeechBubbleManager.h"
#include "core/services/ServiceLocator.h"
#include "core/states/BattleState.h"

void BattleState::ShowUI(bool visible) {
    // Not built yet: the panels of a fight, which are opened and closed here while the UIManager has PanelsInstantiated.
    if (!visible)
        ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
}

void BattleState::CloseHud() {
    // Not built yet: RaidManagementPanel, RaidTrackerPanel, CombatHudPanel and BattleLootPanel.
}
