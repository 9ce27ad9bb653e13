/*
 * Takes the selected character through a tier-up and opens or closes his training pop-up. The
 * promote button opens a panel with the next tier and its price; confirming there checks that the
 * price can be paid and starts PromoteCharacter, which waits for the account, closes the panel
 * and, on success, redraws and celebrates. Training is a single toggle that also switches the HUD,
 * the stats and two currency displays.
 */
#include "account/AccountManager.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/UnitInfoComponent.h"
#include "characters/roster/Affording.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "characters/roster/TrainingXPPopUp.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/UpgradeCosts.h"
#include "model/units/UnitData.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/Lockable.h"
#include "ui/controls/QLVPurchaseButton.h"

static constexpr float CELEBRATION_SECONDS = 2.2f;

void ManageCharactersPanel::InitPromotion() {
    _promoteButton->OnClick.AddListener(this, &ManageCharactersPanel::OnPromoteButton);
    _tierUpPanelCloseButton->OnClick.AddListener(this, &ManageCharactersPanel::TierUpPanelClose);
    _teirUpPanelButton->OnClick.AddListener(this, &ManageCharactersPanel::OnTierUpOnPanelButton);
    _trainButton->Button()->OnClick.AddListener(this, &ManageCharactersPanel::ToggleTrainPanel);
    // The pop-up must still be active when it signals this, because the toggle would otherwise
    // open it again.
    _trainingXP->OnTrainingClosed.AddListener(this, &ManageCharactersPanel::ToggleTrainPanel);
}

void ManageCharactersPanel::UpdatePromoteButton() {
    const Shared<Character> character = SelectedCharacter();
    _promoteButton->SetActive(character && CharacterUtils::CanTierUp(character.get()));
}

void ManageCharactersPanel::OnPromoteButton() {
    const Shared<Character> character = SelectedCharacter();
    _promoteButton->SetActive(false);
    HideHud(true);
    _tierUpPanelObject->SetActive(true);
    _tierUpPanelStarAmount->SetText(NumberText(character->CurrentTier + 1));
    _tierUpPanelCharName->SetText(Format("Tier Up <color=yellow>{0}</color>!", _selectedCharacterSlot->CurrentUnit()->_name));
    _teirUpPanelButton->SetCost(UpgradeCosts::TierUp(*character).value_or(CostData()));
}

void ManageCharactersPanel::TierUpPanelClose() {
    HideHud(false);
    _tierUpPanelObject->SetActive(false);
    UpdatePromoteButton();
}

void ManageCharactersPanel::OnTierUpOnPanelButton() {
    // The price is worked out anew from the character as he is now, not read back from the button.
    if (AffordsOrOffers(UpgradeCosts::TierUp(*SelectedCharacter()).value_or(CostData())))
        Start(PromoteCharacter());
}

Task<> ManageCharactersPanel::PromoteCharacter() {
    WaitingGuard waiting;
    const bool promoted = co_await _accountManager->TierUpCharacter(SelectedCharacter());
    TierUpPanelClose();
    // The selection may have gone while the answer was awaited, so it is asked for again instead
    // of being kept from before.
    if (!promoted || !SelectedCharacter())
        co_return;
    OnCharacterRosterUpdated();
    HomeStateUICharacterRenderer::Celebrate();
    _unitInfoComponent->PlayTierUpAnimation(SelectedCharacter()->CurrentTier);
    Start(RedrawAfter(CELEBRATION_SECONDS));
}

void ManageCharactersPanel::ToggleTrainPanel() {
    // Without a selection this can close but not open.
    const bool show = !_trainingXP->Active() && SelectedCharacter();
    _trainingXP->SetActive(show);
    _trainSelected->SetActive(show);
    if (show)
        _trainingXP->Init(SelectedCharacter());
    HideHudAndStats(show);
    _softCurrancyObject->SetActive(show);
    _potionCurrencyObject->SetActive(show);
}
