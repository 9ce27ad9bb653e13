/*
 * Shows one hero's powerstone boards beside the stones that can be set into them. Setup stores the
 * hero's id, and SelectBoard draws a board's slots, level, tabs and combined stats. Two picks
 * drive the rest: a slot on the board and an icon in the inventory list. The stones to show are
 * read from these picks, and ShowWindows decides which of the two detail windows appear. Redrawing
 * the board drops the picked slot and refilling the list drops the picked icon, so code that wants
 * to keep them must pick them again afterwards.
 */
#include "characters/powerstones/ModEquipSubPanel.h"
#include "account/PlayerAccount.h"
#include "characters/cards/ModSlot.h"
#include "characters/powerstones/ModBoardListItem.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModDetailsWindowStatRow.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/powerstones/ModsFilterSortPanel.h"
#include "characters/powerstones/ModStatLine.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatTypeUtility.h"
#include "model/units/UnitData.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/controls/QLVPurchaseButton.h"

FIELDS(ModEquipSubPanel, _closeButton, _autoSlotButton, _equipBoardButton, _inventoryButton, _sortButton, _characterNameText,
       _boardNameText, _boardLevelText, _levelRequirementText, _levelUpGroup, _maxLevelGroup, _noModsMessage, _comboStatObject,
       _comboSubStatGroup, _levelUpButton, _hardCurrencyBar, _slots, _boardTabs, _inventoryItems, _currentEquippedDetails,
       _secondModItemDetails, _comboMainStatRows, _comboSubStatRows)

void ModEquipSubPanel::OnCreated() {
    _closeButton->OnClick.AddListener(this, &ModEquipSubPanel::Close);
    _equipBoardButton->OnClick.AddListener(this, [this] { Start(TryEquipboard()); });
    _autoSlotButton->OnClick.AddListener(this, [this] { Start(TryAutoSlot()); });
    _levelUpButton->OnClick.AddListener(this, [this] { Start(TryLevelUpBoard()); });
    _inventoryButton->OnClick.AddListener(this, &ModEquipSubPanel::OnInventoryButton);
    _sortButton->OnClick.AddListener(
        this, [this] { ModsFilterSortPanel::OpenOrClose(_savedSortState, this, &ModEquipSubPanel::UpdateSortingState); });
    for (const Ref<ModSlot>& slot : _slots)
        slot->OnTapped.AddListener(this, &ModEquipSubPanel::OnModSlotSelected);
    // Both windows share these handlers, which act on the picked slot and icon and not on the
    // window that was pressed.
    for (const Ref<ModDetailsWindow>& window : {_currentEquippedDetails, _secondModItemDetails}) {
        window->EquipButtonPressed.AddListener(this, &ModEquipSubPanel::TryEquipMod);
        window->LockButtonPressed.AddListener(this, [this] { Start(TryLockItem()); });
    }
    _currentEquippedDetails->OnCloseButton.AddListener(this, &ModEquipSubPanel::OnCurrentEquippedInfoCloseButton);
    _currentEquippedDetails->OnModEnhanced.AddListener(this, &ModEquipSubPanel::OnModEnhanced);
    _currentEquippedDetails->SetRightSideStatsWindow(_secondModItemDetails.Get());
}

void ModEquipSubPanel::Setup(const Character& character, int highlightedModSlotNumber) {
    // Must come first, as everything below reads the hero and the stones through the account
    // manager.
    ServiceLocator::Populate(_accountManager);
    _accountManager->OnModsUpdate.AddListener(this, &ModEquipSubPanel::OnModsUpdated);
    if (_savedSortState)
        _savedSortState->Reset();
    if (!CharacterUtils::GetEquippedModBoard(&character)) {
        Log::Error("no mod boards defined");
        return Close();
    }
    _currentCharacterId = character.UnitDataID;
    _hardCurrencyBar->Init(Records().Globals()->_hardCurrency);
    StartAfresh();
    // Slot 3 becomes index 2, while 0 wraps to a huge number and fails the size check. StartAfresh
    // has to run before this, because OnModSlotSelected ignores taps unless the equipped board is
    // displayed.
    if (const auto slot = size_t(highlightedModSlotNumber - 1); slot < _slots.size() && !_slots[slot]->IsLocked())
        OnModSlotSelected(_slots[slot].Get());
}

void ModEquipSubPanel::Redraw(const Character& character) {
    // For the same hero only the picks are dropped; Setup would reset the sort order as well.
    if (character.UnitDataID == _currentCharacterId)
        StartAfresh();
    else
        Setup(character, 0);
}

void ModEquipSubPanel::Close() {
    SetActive(false);
    OnModPanelClosed.Invoke();
}

Shared<Character> ModEquipSubPanel::CurrentCharacter() const {
    // Only the id is stored and the hero is looked up on each call, so no outdated hero is kept
    // across account changes.
    return _accountManager->GetCharacterByUnitID(_currentCharacterId, true);
}

const ModBoardData* ModEquipSubPanel::GetEquippedModBoard() const {
    return CharacterUtils::GetEquippedModBoard(CurrentCharacter().get());
}

int ModEquipSubPanel::GetModBoardLevel(const ModBoardData* modBoard, std::vector<Shared<Mod>>* equippedMods) const {
    const Shared<Character> character = CurrentCharacter();
    // A board that the hero has no entry for is read as a default ModBoard, so callers needn't
    // treat it apart.
    const ModBoard untouched, *known = character->ModBoards.Find(modBoard->_guid);
    const ModBoard& board = known ? *known : untouched;
    if (equippedMods) {
        // Sized by the board's definition, not by the hero's list. With six defined slots and four
        // listed stones the last two entries stay null, and listed stones beyond the sixth would
        // be ignored.
        equippedMods->assign(modBoard->_modSlots.size(), nullptr);
        for (size_t i = 0; i < std::min(equippedMods->size(), board.EquippedMods.size()); i++)
            (*equippedMods)[i] = _accountManager->GetMod(board.EquippedMods[i]);
    }
    return board.ModBoardLevel;
}

void ModEquipSubPanel::SelectBoard(const ModBoardData* modBoard) {
    // Set before anything is drawn, because EquippedBoardDisplayed and UpdateCombinedStats below
    // read it. The picked slot is only forgotten here; the shape filter and the windows that
    // belong to it are left to the caller.
    _displayedBoard = modBoard;
    _currentSelectedSlot = nullptr;
    _boardNameText->SetText(modBoard->_boardName);
    _characterNameText->SetText(CharacterUtils::GetUnitData(CurrentCharacter().get())->_name);
    if (modBoard->_modSlots.size() > _slots.size())
        Log::Error("{0} has more slots defined than the UI can handle", modBoard->_guid);

    std::vector<Shared<Mod>> mods;
    const int level = GetModBoardLevel(modBoard, &mods);
    ModBoardListItem::ShowSlots(_slots, *modBoard, mods, level);
    ShowLevelUp(level);

    const bool isEquipped = EquippedBoardDisplayed();
    for (const Ref<ModSlot>& slot : _slots)
        slot->ShowUpgradeNotice(isEquipped);
    _autoSlotButton->SetActive(isEquipped);
    // Usable only if an empty slot lies within the board's level. At level 3 of six slots, stones
    // in the first three put the first gap at index 3, and 3 < 3 fails; a gap at index 1 passes.
    // On a full board the search ends at the size, which also fails.
    _autoSlotButton->SetInteractable(std::ranges::find(mods, nullptr) - mods.begin() < std::min(level, int(mods.size())));
    _equipBoardButton->SetInteractable(!isEquipped);
    _equipBoardButton->Owner().GetInChildren<Text>(true)->SetText(isEquipped ? "Board Equipped" : "Equip Board");
    if (isEquipped)
        UpdateBoardTabs();
    UpdateCombinedStats();
}

void ModEquipSubPanel::ShowLevelUp(int level) {
    const bool canLevelUp = ModsUtility::CanLevelUpBoard(level, Records().Get<ModGlobalsData>());
    _boardLevelText->SetText(Format("Lvl {0:N0}", level));
    _boardLevelText->SetActive(canLevelUp);
    _maxLevelGroup->SetActive(!canLevelUp);
    // Offered on the equipped board only, since TryLevelUpBoard raises that one whichever board is
    // displayed.
    _levelUpGroup->SetActive(canLevelUp && EquippedBoardDisplayed());
    // Leaving here at the top level also skips the price below, whose value() needs a price to
    // exist.
    if (!canLevelUp)
        return;
    const int required = UpgradeCosts::BoardLevelUpRequirement(level);
    const bool isHighEnough = CurrentCharacter()->CurrentLevel >= required;
    _levelUpButton->SetCost(UpgradeCosts::BoardLevelUp(level).value());
    _levelUpButton->SetInteractable(isHighEnough);
    _levelRequirementText->SetText(isHighEnough ? "" : Format("Requires level {0}", required));
}

void ModEquipSubPanel::UpdateBoardTabs() {
    const UnitData* unit = CharacterUtils::GetUnitData(CurrentCharacter().get());
    FillRows(_boardTabs, unit->_modBoards.list, [this](ModBoardListItem& tab, const ModBoardData* board) {
        std::vector<Shared<Mod>> mods;
        const int level = GetModBoardLevel(board, &mods);
        tab.Init(board, mods, level, false, board == GetEquippedModBoard());
        tab.OnSelected.AddListener(this, &ModEquipSubPanel::OnBoardTabPressed);
    });
}

void ModEquipSubPanel::OnBoardTabPressed(ModBoardListItem* board) {
    // Closing has to come before SelectBoard, which forgets the slot and would leave its shape
    // filter and window behind.
    if (_currentSelectedSlot)
        OnCurrentEquippedInfoCloseButton();
    SelectBoard(board->Data());
}

static void DisplayComboStatsSection(std::vector<Ref<ModDetailsWindowStatRow>>& rows, const std::vector<ModStatLine>& lines) {
    FillRows(rows, ModStatLine::Combined(lines), [](ModDetailsWindowStatRow& row, const StatModifier& sum) {
        row.MainStatText->SetText(
            StatTypeUtility::GetStatModifierDisplayString(&sum, Records().Globals()->_combatGlobals, false));
    });
}

void ModEquipSubPanel::UpdateCombinedStats() {
    std::vector<Shared<Mod>> mods;
    // Reads the displayed board, so a board that is merely looked at shows what its own stones add
    // up to.
    GetModBoardLevel(_displayedBoard, &mods);
    // Empty slots come back as null, and the loop below dereferences each entry.
    std::erase(mods, nullptr);
    std::vector<ModStatLine> mainStats, subStats;
    for (const Shared<Mod>& mod : mods) {
        std::ranges::copy(ModStatLine::Main(*mod), std::back_inserter(mainStats));
        std::ranges::copy(ModStatLine::Substats(*mod), std::back_inserter(subStats));
    }
    _comboStatObject->SetActive(!mainStats.empty());
    _comboSubStatGroup->SetActive(!subStats.empty());
    DisplayComboStatsSection(_comboMainStatRows, mainStats);
    DisplayComboStatsSection(_comboSubStatRows, subStats);
}

void ModEquipSubPanel::UpdateInventory() {
    // A pick is an icon, not a stone, and refilling may give that icon another stone. Letting go
    // first also removes its highlight.
    PickIcon(nullptr);
    const std::vector<Shared<Mod>> mods = ModsFilterSortPanel::SortAllMods(_savedSortState, PlayerAccount());
    ModIcons::Fill(_inventoryItems, mods, this, &ModEquipSubPanel::OnInventoryItemTapped);
    _noModsMessage->SetActive(mods.empty());
}

/// The list forgets its picked stone, so no window may go on offering it.
void ModEquipSubPanel::UpdateSortingState(SavedStateSortForModInventoryClass sortingState) {
    _savedSortState = std::move(sortingState);
    UpdateInventory();
    // The slot stays picked, so its stone remains on view. Without a slot, or with an empty one,
    // this is null and hides the window.
    ShowMainWindow(SlottedMod());
}

Shared<Mod> ModEquipSubPanel::SlottedMod() const { return _currentSelectedSlot ? _currentSelectedSlot->Slotted() : nullptr; }
Shared<Mod> ModEquipSubPanel::PickedMod() const { return _currentInventorySelected ? _currentInventorySelected->Mod() : nullptr; }

void ModEquipSubPanel::PickSlot(ModSlot* slot) {
    // The old slot is unmarked before the new one is marked, so picking the same slot twice leaves
    // it marked.
    if (_currentSelectedSlot)
        _currentSelectedSlot->SetSelected(false);
    _currentSelectedSlot = slot;
    if (slot)
        slot->SetSelected(true);
}

void ModEquipSubPanel::PickIcon(ModIcon* icon) {
    if (_currentInventorySelected)
        _currentInventorySelected->Highlight(false);
    _currentInventorySelected = icon;
    if (icon)
        icon->Highlight(true);
}

void ModEquipSubPanel::OnModSlotSelected(ModSlot* slot) {
    // Slots react on the equipped board only, because equipping always targets that board.
    if (!EquippedBoardDisplayed())
        return;
    // A second tap on the picked slot lets go of it. Code that wants to pick a slot again must
    // therefore see that it is forgotten first.
    if (slot == _currentSelectedSlot.Get())
        return OnCurrentEquippedInfoCloseButton();
    PickSlot(slot);
    if (!_savedSortState)
        _savedSortState.emplace().Reset();
    using enum ModShape;
    // All six shapes are listed and the slot's own is taken out. A Square slot leaves the five
    // others, whose stones TryEquipMod would refuse for it.
    _savedSortState->FilterModShapesList = {Triangle, Square, Pentagon, Star, Circle, Diamond};
    std::erase(_savedSortState->FilterModShapesList, slot->Shape());
    UpdateInventory();
    ShowMainWindow(slot->Slotted());
}

void ModEquipSubPanel::OnInventoryItemTapped(ModIcon* inventoryItem) {
    // Tapping the picked icon again unpicks it.
    PickIcon(inventoryItem == _currentInventorySelected.Get() ? nullptr : inventoryItem);
    ShowWindows();
}

void ModEquipSubPanel::ShowWindows() {
    const Shared<Mod> picked = PickedMod(), slotted = SlottedMod();
    // The slotted stone takes the main window, and a picked one gets it only when no stone is
    // slotted. With both, the picked stone appears in the second window, compared with the slotted
    // one.
    ShowMainWindow(slotted ? slotted : picked);
    if (!picked || !slotted)
        return;
    _secondModItemDetails->SetActive(true);
    _secondModItemDetails->Init(picked, slotted, false);
    _secondModItemDetails->SetEquipButtonVisibility(true, true, false);
    // Must follow ShowMainWindow, which sets up the main window's buttons. While two stones are
    // compared, the second window offers the actions.
    _currentEquippedDetails->SetButtonVisibility(false);
}

/// Alone. Without a stone it is hidden.
void ModEquipSubPanel::ShowMainWindow(const Shared<Mod>& mod) {
    _secondModItemDetails->SetActive(false);
    _currentEquippedDetails->SetActive(mod != nullptr);
    if (!mod)
        return;
    _currentEquippedDetails->Init(mod, nullptr, false);
    ShowMainButtons();
}

void ModEquipSubPanel::ShowMainButtons() {
    const bool showsSlotted = SlottedMod() != nullptr;
    // TryLockItem works on the picked stone, so locking isn't offered for a slotted one. Without a
    // picked slot the equip button is shown but can't be used, as there is no target.
    _currentEquippedDetails->EnableLockButton(!showsSlotted);
    _currentEquippedDetails->SetEquipButtonVisibility(true, bool(_currentSelectedSlot), showsSlotted);
}

void ModEquipSubPanel::OnCurrentEquippedInfoCloseButton() {
    // A picked slot implies a saved sort state, because OnModSlotSelected creates it. Without a
    // slot, a shape filter that the player set stays in force.
    if (_currentSelectedSlot)
        _savedSortState->FilterModShapesList.clear();
    PickSlot(nullptr);
    ShowMainWindow(nullptr);
    UpdateInventory();
}

void ModEquipSubPanel::StartAfresh() {
    // The order matters: closing checks for a picked slot to decide about the shape filter, and
    // SelectBoard forgets that slot.
    OnCurrentEquippedInfoCloseButton();
    SelectBoard(GetEquippedModBoard());
}

void ModEquipSubPanel::OnInventoryButton() {
    auto* inventory = ServiceLocator::Get<UIManager>()->Open<ModInventoryPanel>();
    inventory->SetSelected(PickedMod());
    // Stones may have changed while the inventory was open, so the board and the list are drawn
    // again once it closes.
    inventory->OnPanelClose.AddListenerOneShot(this, &ModEquipSubPanel::StartAfresh);
}

// No stone counts as id 0. Comparing ids lets the same stone match even if it arrives as a new
// object.
static int IdOf(const Shared<Mod>& mod) { return mod ? mod->ModId : 0; }

/// Also when the account catches up with what was given up because its answer was lost. The windows stay open as long as there
/// are their stones, so the slot and the icon that their buttons act on stay picked.
void ModEquipSubPanel::OnModsUpdated() {
    // Close merely hides the panel and leaves the listener in place, so updates can still arrive
    // while it is inactive.
    if (!Active())
        return;
    // Slot and stones are noted before the redraw, since SelectBoard forgets the slot and
    // UpdateInventory the icon.
    ModSlot* slot = _currentSelectedSlot.Get();
    const Shared<Mod> slotted = SlottedMod(), picked = PickedMod();
    SelectBoard(_displayedBoard);
    UpdateInventory();
    PickSlot(slot);
    // Looked up by id, because the stone may now sit in another icon or be gone from the list.
    PickIcon(picked ? ModIcons::Find(_inventoryItems, picked->ModId) : nullptr);
    // If the slot held stone 7 and still does, its window is left as it is, along with any mode
    // open in it. If 7 has become 0 or 9, the windows are drawn again.
    if (IdOf(slotted) != IdOf(SlottedMod()) || IdOf(picked) != IdOf(PickedMod()))
        ShowWindows();
}

/// Its window has been drawn anew, alone.
void ModEquipSubPanel::OnModEnhanced() {
    // With a slotted stone, that is the one in the main window, so a picked stone no longer on
    // view must not stay the target of the buttons. Otherwise the picked stone is the enhanced one
    // and stays picked.
    if (SlottedMod())
        PickIcon(nullptr);
    ShowMainButtons();
}
