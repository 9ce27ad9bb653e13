#include "assets/TagUtility.h"
#include "battle/cinematics/LetterBoxPanel.h"
#include "battle/cinematics/SkipCinematicPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "battle_hud/overlays/DamageFlyOffPanel.h"
#include "battle_hud/overlays/PlumbobPanel.h"
#include "battle_hud/panels/BattleLootPanel.h"
#include "battle_hud/panels/BossStatusPanel.h"
#include "battle_hud/panels/CloneTowerCombatPanel.h"
#include "battle_hud/panels/CombatHudPanel.h"
#include "battle_hud/panels/CombatUnitDetailPanel.h"
#include "battle_hud/panels/DungeonProgressPanel.h"
#include "battle_hud/panels/PvpCombatPanel.h"
#include "battle_hud/panels/RaidManagementPanel.h"
#include "battle_hud/panels/RaidTrackerPanel.h"
#include "battle_hud/panels/RaidWarningPanel.h"
#include "battle_hud/speech/NarrativeBoxOverlayPanel.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "battle_hud/speech/SpeechBubblePanel.h"
#include "engine/render/Camera.h"
#include "model/battle/BattleData.h"
#include "services/ServiceLocator.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/Reopen.h"

template <class... Panels> static void Close() {
    if (auto* ui = ServiceLocator::Get<UIManager>(); ui->PanelsInstantiated())
        (ui->Close<Panels>(false), ...);
}

static void CloseFightPanels() {
    Close<RaidManagementPanel, DamageFlyOffPanel, PlumbobPanel, RaidWarningPanel, BossStatusPanel, DungeonProgressPanel,
          RaidTrackerPanel, CombatHudPanel, CombatUnitDetailPanel, BattleLootPanel, SkipCinematicPanel, PvpCombatPanel,
          CloneTowerCombatPanel>();
}

/// A short film may have closed them just now.
template <class... Panels> static void Open() { (Reopen<Panels>(), ...); }

void BattleState::ShowUI(bool visible) {
    if (!visible) {
        if (auto* encounters = ServiceLocator::Get<EncounterManager>(); encounters->IsPaused())
            encounters->SetPauseState(false);  // only the HUD could end it
        CloseFightPanels();
        return ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
    }
    UIManager& ui = *ServiceLocator::Get<UIManager>();
    if (!ui.PanelsInstantiated())
        return;
    if (_battleType == ::BattleType::FirstTime)
        Open<SkipCinematicPanel>();
    else {
        const bool isTreasureRaid = TagUtility::ContainsTag(BattleData()->_tags, "treasureraid");
        if (isTreasureRaid)
            Open<BattleLootPanel>();
        Open<PlumbobPanel, BossStatusPanel, DungeonProgressPanel, RaidTrackerPanel, CombatHudPanel>();
        if (_battleType == ::BattleType::PvPArena)
            Open<PvpCombatPanel>();
        else if (_battleType == ::BattleType::CloneTower)
            Open<CloneTowerCombatPanel>();
        else if (!isTreasureRaid)
            Open<RaidManagementPanel>();
    }
    Reopen<DamageFlyOffPanel>()->SetCamera(Camera::Live());
    Open<RaidWarningPanel>();
    ServiceLocator::Get<EncounterManager>()->OnShowLootDrop.AddListener(ui.Get<BattleLootPanel>(),
                                                                        &BattleLootPanel::ShowLootDrop);
}

void BattleState::PlayStartAnimation() {
    if (auto* ui = ServiceLocator::Get<UIManager>(); ui->PanelsInstantiated())
        ui->Get<CombatHudPanel>()->PlayStartAnimation();
}

void BattleState::CloseHud() {
    CloseFightPanels();
    Close<LetterBoxPanel, SpeechBubblePanel, NarrativeBoxOverlayPanel, StoryDialogWindow>();
}
