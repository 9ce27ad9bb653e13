/*
 * Opens and closes the heroes' screen and keeps what it shows about one selected hero. OnOpen
 * takes the hall, resets the views with no selection, fills the roster and then selects the first
 * slot. Taps and SelectCharacter end in the same OnRosterSlotPressed, which redraws model, header,
 * badges, gear, mods, abilities, stats and feats in turn. _selectedCharacterSlot is the state
 * these share: SelectedCharacter and IsUnownedSelected are both read from it. Whether a view
 * covers the screen is kept in two parameters of the HUD's animator, set by HideHud and
 * HideHudAndStats.
 */
#include "characters/roster/ManageCharactersPanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "characters/cards/AbilityDetailsInfo.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/cards/ManageCharacterStatRow.h"
#include "characters/cards/ModSlot.h"
#include "characters/cards/UnitInfoComponent.h"
#include "characters/gear/ManageCharactersNextBossProgress.h"
#include "characters/powerstones/ModEquipSubPanel.h"
#include "characters/roster/BreadcrumbManageCharactersPanel.h"
#include "characters/roster/CharacterFeatItem.h"
#include "characters/roster/CharacterPreviewButton.h"
#include "characters/roster/EquipmentDeepLink.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/SkinsSubpanel.h"
#include "characters/roster/TrainingXPPopUp.h"
#include "engine/canvas/Dropdown.h"
#include "meta/home/HomeState.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/GameStateManager.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/controls/Lockable.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

// The selection, the renderer and the two flags are left out of this list: they are working state,
// which the code sets itself while the screen is in use.
FIELDS(ManageCharactersPanel, _hudAnimator, _topBar, _softCurrancyObject, _skinCurrencyBar, _potionCurrencyObject,
       _unlockCharacterText, _backButton, _shardDeepLinkButton, _tavernBookViewCharacterButton, _lostArmsButton, _lostArmsBadge,
       _characterPreviewButton, _unitInfoComponent, _hideForUnownedCharacters, _characterSlotPrefab, _rosterScrollRect,
       _fullScreenScrollRect, _unlockedRosterContentRect, _divider, _lockedRosterContentRect, _fullScreenCharacterRoster,
       _fullScreenUnlockedRosterContentRect, _fullScreenRosterDivider, _fullScreenLockedRosterContentRect, _sortDropDown,
       _fullScreenSortDropDown, _fullScreenRosterButton, _fullScreenRosterClose, _equipmentDeeplink, _equipmentIconGroupObject,
       _equipmentIcons, _equipmentPanelIcons, _nextBossGroup, _craftAllButton, _abilityView, _abilityMainPanelBadge,
       _abilityDetailsInfoPanel, _activeAbility, _epicAbility, _abilities, _abilityPanelButton, _modIconGroupObject, _modsBadge,
       _modIcons, _modEquippedBoardTitle, _modBoardGroup, _modsButton, _modsButtonToggleAnimator, _skinsButton, _skinsSubPanel,
       _promoteButton, _tierUpPanelCloseButton, _teirUpPanelButton, _tierUpPanelStarAmount, _tierUpPanelCharName,
       _tierUpPanelObject, _trainingBadge, _trainSelected, _trainButton, _trainingXP, _statsButton, _statsClosePanelButton,
       _previewMaxStatsButton, _powerRatingText, _factionName, _statParent, _damageTypeGroup, _physGroup, _magGroup,
       _factionGroup, _stats, _factionMembersChicklets, _featGroup, _featBadge, _feats, _closeFeatsPanelButton)

void ManageCharactersPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _shardDeepLinkButton->OnClick.AddListener(this, &ManageCharactersPanel::OnShardDeepLinkButtonPressed);
    _skinsButton->OnClick.AddListener(this, &ManageCharactersPanel::OnSkinsButtonPressed);
    _tavernBookViewCharacterButton->OnClick.AddListener(this, &ManageCharactersPanel::OnTavernBookButton);
    // The whole parent object goes with the button, so nothing of it remains when the page it
    // leads to isn't built. This is settled once, not at each opening.
    _tavernBookViewCharacterButton->Owner().Parent()->SetActive(Screens::TavernBookPage.IsBuilt());
    _lostArmsButton->OnClick.AddListener(this, &ManageCharactersPanel::OnLostArmsButton);
    _characterPreviewButton->Turn(_characterRenderer);

    _topBar->Init(_accountManager, _staticDataManager);
    // Gear, abilities and feats hook up their listeners in these calls, once, and not in OnOpen,
    // where each opening would add them again.
    InitRoster();
    InitGear();
    InitAbilities();
    InitMods();
    InitPromotion();
    InitStats();
    InitFeats();
}

void ManageCharactersPanel::OnOpen() {
    Panel::OnOpen();
    HomeState* home = HomeState::Current();
    // The hall is held from here until LeaveHall in OnClose. Outside the home state the pointer is
    // null, and the screen goes on without a model.
    _characterRenderer = home ? home->TakeHall(this) : nullptr;
    if (!home)
        Log::Error("can't display 3d model outside of home state: {0}",
                   _gameStateManager ? _gameStateManager->CurrentStateName() : "");

    _topBar->RedrawAll();
    _softCurrancyObject->Init(_staticDataManager->Globals()->_softCurrency);
    _skinCurrencyBar->Init(_staticDataManager->Globals()->_skinCurrency);
    // Must come before the resets below. They draw from SelectedCharacter, and with no selection
    // they clear the badge and the gear icons instead of drawing the hero of the last visit.
    _selectedCharacterSlot = nullptr;
    _showModsInCharacterChiclets = false;
    CloseViews();
    UpdateModVisuals();
    UpdateEquipmentVisuals();
    const auto* features = _staticDataManager->Get<FeatureUnlockGlobalsData>();
    // The locks are set before a hero is selected, because UpdateBadges reads IsLocked to decide
    // on the training badge.
    _trainButton->Setlocked(!_accountManager->IsFeatureUnlocked(features->_trainingXP), {});
    _modsButton->Setlocked(!_accountManager->IsFeatureUnlocked(features->_mods), {});

    CharacterSlotButton* first = FillRoster();
    _unitInfoComponent->SetActive(first != nullptr);
    // Selecting the first slot draws everything else. With an empty roster there is no hero to
    // show, and ShowModel only clears the hall.
    if (first)
        OnRosterSlotPressed(first);
    else
        ShowModel();
}

/// A link may have led away from any of them.
void ManageCharactersPanel::CloseViews() {
    ShowFullScreenRoster(false);
    DeselectAbilityDetails();
    DeselectModsPanel();
    DeselectEquipmentDetails();
    TierUpPanelClose();
    _skinsSubPanel->SetActive(false);
    _trainingXP->SetActive(false);
    _trainSelected->SetActive(false);
    _featGroup->SetActive(false);
    // DeselectAbilityDetails above has cleared hide_hud, and this clears no_stats. IsViewOpen
    // needs both to be false before the roster takes taps again.
    HideHudAndStats(false);
}

// The pointer is dropped before the hall is given back. ShowModel fetches a new one only in the
// Open state, so a redraw that comes after the closing leaves the hall alone.
void ManageCharactersPanel::OnClose() {
    Panel::OnClose();
    _characterRenderer = nullptr;
    if (HomeState* home = HomeState::Current())
        home->LeaveHall(this);
}

// Takes down what is needed to come back to this state: the hero, the mod display and the open
// view. Gear is asked about first, so at most one of the gear and ability panels is recorded.
std::shared_ptr<Breadcrumb> ManageCharactersPanel::BreadCrumb() {
    auto entry = std::make_shared<BreadcrumbManageCharactersPanel>(this);
    if (const Shared<Character> character = SelectedCharacter())
        entry->SelectedCharacter = character->UnitDataID;
    entry->ModDisplayIcons = _showModsInCharacterChiclets;
    entry->ModPanelIsActive = _modBoardGroup->Active();
    if (_equipmentDeeplink->Active()) {
        entry->EquipmentPanelisActive = true;
        // The slot is read from the piece of equipment, so with no piece shown the entry keeps its
        // default slot.
        if (const EquipmentData* shown = _equipmentDeeplink->Equipment())
            entry->EquipmentSlot = shown->_equipmentSlotType;
    } else if (_abilityView->ActiveSelf()) {
        entry->AbilityPanelisActive = true;
        entry->AbilitySelected = _abilityDetailsInfoPanel->UnlockableAbility()->Ability();
    } else
        return entry;
    // Reached only with the gear or the ability view open; otherwise the entry has been returned
    // above without a sought item.
    entry->ItemDeepLink = Screens::SoughtItem();
    return entry;
}

// For views that need the soft currency in sight: its bar appears when the HUD goes and leaves
// when the HUD returns. The flag set here is separate from no_stats, so clearing one doesn't clear
// the other.
void ManageCharactersPanel::HideHud(bool hide) {
    _hudAnimator->SetBool("hide_hud", hide);
    MakeRoomForView(hide);
    _softCurrancyObject->SetActive(hide);
}

// Unlike HideHud, this puts the soft currency bar away in both directions. The stats are closed in
// both directions too, so they don't reappear when the HUD comes back.
void ManageCharactersPanel::HideHudAndStats(bool hide) {
    _hudAnimator->SetBool("no_stats", hide);
    _statParent->SetActive(false);
    _scrollChrRosterToSelected = true;
    MakeRoomForView(hide);
    _softCurrancyObject->SetActive(false);
}

// The camera follows the HUD only while there is a renderer. ShowModel makes up for a call missed
// here when it gets the renderer later.
void ManageCharactersPanel::MakeRoomForView(bool make) {
    if (_characterRenderer)
        _characterRenderer->EnableNoHudCamera(make);
    _potionCurrencyObject->SetActive(false);
}

// Asks the animator instead of a flag of its own, so there is no second copy to keep in step.
bool ManageCharactersPanel::IsViewOpen() const { return _hudAnimator->GetBool("hide_hud") || _hudAnimator->GetBool("no_stats"); }

Shared<Character> ManageCharactersPanel::SelectedCharacter() const {
    return _selectedCharacterSlot ? _selectedCharacterSlot->CurrentCharacter() : nullptr;
}

// False without a selection too, so a negative answer alone doesn't prove that the hero is owned.
// UpdateBadges therefore asks SelectedCharacter as well.
bool ManageCharactersPanel::IsUnownedSelected() const {
    return _selectedCharacterSlot && _selectedCharacterSlot->IsUnownedCharacter();
}

// Owned heroes are searched first, and the search ends at the first match. It calls
// OnRosterSlotPressed directly, so unlike a tap it works while a view is open.
void ManageCharactersPanel::SelectCharacter(const std::string& unitId) {
    for (const Slots* slots : {&_ownedCharacterSlots, &_notOwnedCharcterSlots})
        for (const Ref<CharacterSlotButton>& slot : *slots)
            if (slot->CurrentUnit()->_guid == unitId)
                return OnRosterSlotPressed(slot.Get());
}

/// The roster is still within reach while it makes room for a view, which is about the hero selected before.
void ManageCharactersPanel::OnRosterSlotTapped(CharacterSlotButton* slot) {
    if (!IsViewOpen())
        OnRosterSlotPressed(slot);
}

// The one place where the selection changes to another slot. The old slot loses its highlight
// before the new one gets it, so pressing the selected slot again leaves it highlighted. The slot
// has to be stored before the updates, since they all read it and not the argument. pressedSlot
// must not be null.
void ManageCharactersPanel::OnRosterSlotPressed(CharacterSlotButton* pressedSlot) {
    ShowFullScreenRoster(false);
    if (_selectedCharacterSlot)
        _selectedCharacterSlot->Highlight(false);
    _selectedCharacterSlot = pressedSlot;
    pressedSlot->Highlight(true);
    if (_tierUpPanelObject->ActiveSelf())
        TierUpPanelClose();
    ShowModel();

    // The argument is true for an owned hero, the reverse of what the method's name suggests.
    NotOwnedCharacterSelected(!IsUnownedSelected());
    ShowHeader();
    UpdateBadges();
    UpdatePromoteButton();
    // The gear and mod icons are not refilled for a hero who isn't owned. Abilities, stats and
    // feats are updated for him as well, from the character made up for him.
    if (!IsUnownedSelected()) {
        UpdateEquipmentVisuals();
        UpdateModVisuals();
    }
    UpdateAbilityVisuals();
    UpdateStats();
    UpdateLoyalty();
}

void ManageCharactersPanel::ShowHeader() {
    _unitInfoComponent->SetActive(true);
    // Init comes first, and the visuals for a hero who isn't owned are then laid over its result.
    _unitInfoComponent->Init(_selectedCharacterSlot->CurrentUnit());
    if (IsUnownedSelected())
        _unitInfoComponent->SetUnownedMinMaxCharacterVisuals(0, 1);
}

void ManageCharactersPanel::ShowModel() {
    // The screen stays open while the home scene is loaded anew.
    if (HomeState* home = HomeState::Current();
        !_characterRenderer && State() == PanelState::Open && home && home->ManageCharacterRenderer) {
        // What happens here stands in for TakeHall: the hall is emptied and turned on before the
        // selected hero is put in.
        _characterRenderer = home->ManageCharacterRenderer;
        _characterRenderer->ClearCharacter();
        _characterRenderer->TurnOn();
        // A view may already be open, and MakeRoomForView could do nothing without a renderer, so
        // the camera is brought in line with the animator here.
        _characterRenderer->EnableNoHudCamera(_hudAnimator->GetBool("hide_hud") || _hudAnimator->GetBool("no_stats"));
    }
    if (!_characterRenderer)
        return;
    // A hero who isn't owned has a character too, so he is shown like the others. Only a missing
    // selection empties the hall.
    if (const Shared<Character> character = SelectedCharacter())
        _characterRenderer->SetCharacter(_selectedCharacterSlot->CurrentUnit(),
                                         CharacterUtils::GetCurrentEquippedSkin(character.get()));
    else
        _characterRenderer->ClearCharacter();
}

void ManageCharactersPanel::NotOwnedCharacterSelected(bool setToOwnedVisuals) {
    for (const Ref<Object>& object : _hideForUnownedCharacters)
        object->SetActive(setToOwnedVisuals);
    _trainButton->Button()->SetInteractable(setToOwnedVisuals);
    _unlockCharacterText->SetActive(!setToOwnedVisuals);
    _previewMaxStatsButton->SetActive(!setToOwnedVisuals);
    // The preview goes back to off with each selection. It is done silently because
    // OnRosterSlotPressed calls UpdateStats afterwards, and that call passes no maximum character.
    _previewMaxStatsButton->SetIsOnSilently(false);
}

void ManageCharactersPanel::UpdateBadges() {
    // SelectedCharacter also returns something for a hero who isn't owned, so he is turned into
    // null here. The feat and lost arms checks then stop at that null before the utility is asked.
    const Shared<Character> owned = IsUnownedSelected() ? nullptr : SelectedCharacter();
    _trainingBadge->SetActive(!_trainButton->IsLocked() &&
                              ClientCharacterUtility::CanLevelUpFromTrainingXP(PlayerAccount(), owned.get()));
    _featBadge->SetActive(owned && ClientCharacterUtility::CanHeartUp(PlayerAccount(), owned.get()));
    const auto* features = _staticDataManager->Get<FeatureUnlockGlobalsData>();
    _lostArmsButton->SetActive(owned && _accountManager->IsFeatureUnlocked(features->_weaponQuests));
    _lostArmsBadge->SetActive(owned && ClientCharacterUtility::WeaponQuestAvailable(PlayerAccount(), owned.get(), true));
}

/// Once a celebration has been seen.
Task<> ManageCharactersPanel::RedrawAfter(float seconds) {
    // The player can close the screen or select someone else during the wait. RedrawHero therefore
    // checks the state afresh and draws whoever is selected by then.
    co_await Seconds(seconds);
    RedrawHero();
}

/// The player may have opened any view by now, and it stays as it is.
void ManageCharactersPanel::RedrawHero() {
    // Both can have changed since the redraw was ordered. This is no error, and there is simply
    // nothing left to draw.
    if (State() != PanelState::Open || !_selectedCharacterSlot)
        return;
    if (!IsUnownedSelected())
        _unitInfoComponent->UpdateVisuals();  // the animation of a new level goes on
    UpdateBadges();
    if (!_skinsSubPanel->Active())  // he may be trying one on
        ShowModel();
}

void ManageCharactersPanel::OnShardDeepLinkButtonPressed() {
    Screens::ItemSources(LootData(LootType::Character, 1, _selectedCharacterSlot->CurrentUnit()), nullptr, true);
}

void ManageCharactersPanel::OnLostArmsButton() {
    // A copy, taken before the panel closes, so that the next screen's hero doesn't hang on the
    // selection.
    const std::string hero = _selectedCharacterSlot->CurrentUnit()->_guid;
    Close(true);
    Screens::LostArms(hero);
}

void ManageCharactersPanel::OnTavernBookButton() {
    Close(true);
    Screens::TavernBookPage(_selectedCharacterSlot->CurrentUnit());
}
