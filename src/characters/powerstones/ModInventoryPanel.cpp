/*
 * Shows the player's stones as a filtered, sorted list and lets him inspect, lock or unequip the
 * one selected. A tap on an icon picks food, marks a stone for sale or selects it, depending on
 * the mode the panel is in. UpdateInventory refills the icons, and since an icon may then show
 * another stone, the selection has to be dropped or found again by id. Redraw finds it again after
 * replies and account updates, while opening, sorting and fusing drop it.
 */
#include "characters/powerstones/ModInventoryPanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModFusion.h"
#include "characters/powerstones/ModIcons.h"
#include "characters/powerstones/ModPayments.h"
#include "characters/powerstones/ModsFilterSortPanel.h"
#include "model/characters/Character.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/Breadcrumb.h"
#include "ui/CloseBy.h"
#include "ui/controls/QLVPurchaseButton.h"

FIELDS(ModInventoryPanel, _closeButtons, _topBar, _inventoryItems, _scrollRect, _inventoryCountText, _noModsMessage,
       _inventorySortButton, _selectedModDetails, _batchSellGroup, _batchSellChangeStateButton, _batchSellButton,
       _batchSellCancelButton, _batchSellAddAllButton, _batchSellCountText, _maxBatchSellCount, _batchFuseGroup,
       _fuseNoMaterialsParent, _fuseCostsParent, _batchFuseButton, _maxFuseButton, _addFuseButton, _subtractFuseButton,
       _closeBatchFuseBtn, _closeBackgroundBatchFuseBtn, _fuseTier2Toggle, _fuseTier3Toggle, _fuseTier4Toggle, _fuseTier5Toggle,
       _possibleFuseSlider, _fuseQuantityAmountTxt, _maxFuseQuantityAmountTxt, _fuseErrorTxt, _totalTier1FusesParent,
       _totalTier2FusesParent, _totalTier3FusesParent, _totalTier4FusesParent, _totalTier1FusesTxt, _totalTier2FusesTxt,
       _totalTier3FusesTxt, _totalTier4FusesTxt, _craftIcons, _confirmBatchFuseBtn, _fuseAutoslot, _fuseConfirm, _fuseCancel,
       _fuseSlotOne, _fuseSlotTwo)

void ModInventoryPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _topBar->Init(_accountManager, _staticDataManager);
    _inventorySortButton->OnClick.AddListener(
        this, [this] { ModsFilterSortPanel::OpenOrClose(_savedSortState, this, &ModInventoryPanel::UpdateSortingState); });
    _selectedModDetails->EquipButtonPressed.AddListener(this, &ModInventoryPanel::OnUnequipButton);
    _selectedModDetails->LockButtonPressed.AddListener(this, [this] { Start(ToggleLock()); });
    _selectedModDetails->OnCloseButton.AddListener(this, &ModInventoryPanel::DeselectCurrent);
    _selectedModDetails->OnModEnhanced.AddListener(this, &ModInventoryPanel::RedrawAndSelect);
    _accountManager->OnModsUpdate.AddListener(this, &ModInventoryPanel::OnModsUpdated);
    InitSelling();
    InitBatchFuse();
    InitPicking();
}

std::shared_ptr<Breadcrumb> ModInventoryPanel::BreadCrumb() {
    const Shared<Mod> selected = SelectedMod();
    // The id is captured instead of the stone, so going back looks it up in the account as it is
    // then. SetSelected ignores a stone that is no longer found.
    return std::make_shared<BreadcrumbPanel>(
        this, [this, id = selected ? selected->ModId : 0] { SetSelected(_accountManager->GetMod(id)); });
}

void ModInventoryPanel::MakeIconsAhead() {
    // The number of stones is taken once, at the call. Each step adds one inactive icon and
    // answers whether it did: with 20 stones and 18 icons, two steps add one each and the third
    // answers false.
    MakeAhead(8, [this, stones = PlayerAccount().Mods->AllMods.size()] {
        if (_inventoryItems.size() >= stones)
            return false;
        AddRow(_inventoryItems)->SetActive(false);
        return true;
    });
}

void ModInventoryPanel::OnOpen() {
    Panel::OnOpen();
    _topBar->RedrawAll();
    ShowBatchSell(false);
    _batchFuseGroup->SetActive(false);
    // The arrow calls the sort state's own Reset, so the optional still holds a state afterwards.
    if (_savedSortState)
        _savedSortState->Reset();
    UpdateInventory(true);
}

void ModInventoryPanel::OnClose() {
    _batchSellMods.clear();
    EndPicking();
    Panel::OnClose();
}

std::vector<Shared<Mod>> ModInventoryPanel::ListedMods() const {
    std::vector<Shared<Mod>> mods = ModsFilterSortPanel::SortAllMods(_savedSortState, PlayerAccount());
    // While food is picked, the list leaves out what the target can't consume, the target itself
    // included. The sorted order of the rest is kept.
    if (_targetFuseMod)
        std::erase_if(mods, [this](const Shared<Mod>& mod) { return ModFusion::WhyNotFood(*mod, *_targetFuseMod) != nullptr; });
    return mods;
}

void ModInventoryPanel::UpdateInventory(bool withDeselecting) {
    // Has to come before the refill: afterwards the selected icon might hold a different stone.
    if (withDeselecting)
        DeselectCurrent();
    const std::vector<Shared<Mod>> listed = ListedMods();
    ModIcons::Fill(_inventoryItems, listed, this, &ModInventoryPanel::OnInventoryItemTapped);
    _noModsMessage->SetActive(listed.empty());
    UpdateHighlights();

    const int count = int(PlayerAccount().Mods->AllMods.size()), limit = Records().Get<ModGlobalsData>()->_maxTotalMods;
    // Reaching the limit already counts as full: with a limit of 200, 199 stones are shown plainly
    // and 200 in red.
    _inventoryCountText->SetText(Format(count < limit ? "{0}/{1}" : "<color=\"red\">{0}/{1}</color>", count, limit));
}

void ModInventoryPanel::UpdateHighlights() {
    // Outside picking the slots are not consulted, so a stone left in one of them lights no icon.
    const std::vector<Ref<ModSlot>> food = _targetFuseMod ? FoodSlots() : std::vector<Ref<ModSlot>>();
    for (const Ref<ModIcon>& icon : _inventoryItems)
        if (const Mod* mod = icon->Mod().get())
            icon->Highlight(icon == _selectedInventoryItem || IsForSale(mod->ModId) || ModFusion::SlotHolding(food, mod->ModId));
}

Shared<Mod> ModInventoryPanel::SelectedMod() const { return _selectedInventoryItem ? _selectedInventoryItem->Mod() : nullptr; }

void ModInventoryPanel::OnInventoryItemTapped(ModIcon* icon) {
    // Tested first, so a tap means food as long as there is a target, even if the sell group is
    // active.
    if (_targetFuseMod)
        PickFood(icon->Mod());
    else if (_batchSellGroup->ActiveSelf()) {
        AddItemToSellList(icon->Mod(), true);
        UpdateBatchSell();
    } else if (icon == _selectedInventoryItem.Get())
        DeselectCurrent();
    else
        Select(*icon);
}

// The icon must hold a stone, because ShowButtons reads the selected one without a check. The old
// highlight goes out first, which leaves one selected icon lit.
void ModInventoryPanel::Select(ModIcon& icon) {
    if (_selectedInventoryItem)
        _selectedInventoryItem->Highlight(false);
    _selectedInventoryItem = &icon;
    icon.Highlight(true);
    _selectedModDetails->SetActive(true);
    _selectedModDetails->Init(icon.Mod(), nullptr, false);
    ShowButtons();
}

// Needs a selection; Select and Redraw call it once they have one. Redraw calls it to bring the
// buttons in line with a stone whose lock or wearer has changed.
void ModInventoryPanel::ShowButtons() {
    const Mod& mod = *SelectedMod();
    const bool isWorn = !mod.CharacterEquipped.empty();
    _selectedModDetails->EnableSaleButton(ModFusion::IsFree(mod));
    _selectedModDetails->EnableLockButton(true);
    _selectedModDetails->SetEquipButtonVisibility(true, isWorn, isWorn);
}

void ModInventoryPanel::SetSelected(const Shared<Mod>& mod) {
    // During picking a tap would mean food, so nothing is selected from outside either.
    if (!mod || _targetFuseMod)
        return;
    if (_batchSellGroup->ActiveSelf())
        ShowBatchSell(false);
    ModIcon* icon = ModIcons::Find(_inventoryItems, mod->ModId);
    // Unlike a second tap, asking for the stone that is already selected keeps it selected,
    // without scrolling.
    if (!icon || icon == _selectedInventoryItem.Get())
        return;
    Select(*icon);
    _scrollRect->ScrollToCenter(*icon->Owner().Get<Widget>());
}

// May be called with nothing selected; it then just hides the details.
void ModInventoryPanel::DeselectCurrent() {
    if (_selectedInventoryItem)
        _selectedInventoryItem->Highlight(false);
    _selectedInventoryItem = nullptr;
    _selectedModDetails->SetActive(false);
}

void ModInventoryPanel::UpdateSortingState(SavedStateSortForModInventoryClass sortingState) {
    _savedSortState = std::move(sortingState);
    UpdateInventory(true);
}

/// After a reply, which may come late: the player goes on with what he has selected or begun by then.
void ModInventoryPanel::Redraw() {
    // The stone is remembered before the refill, and the icon is forgotten so that
    // UpdateHighlights doesn't light it for whatever it shows next. If stone 7 was in icon 4 and
    // one before it has gone, 7 is found again in icon 3.
    const Shared<Mod> selected = SelectedMod();
    _selectedInventoryItem = nullptr;
    UpdateInventory(false);
    _selectedInventoryItem = selected ? ModIcons::Find(_inventoryItems, selected->ModId) : nullptr;
    // The stone has left the list, so its details are closed as well.
    if (!_selectedInventoryItem)
        return DeselectCurrent();
    // UpdateInventory ran while nothing was selected and therefore left this icon unlit.
    _selectedInventoryItem->Highlight(true);
    ShowButtons();
}

/// Also when the account catches up with what was given up because its answer was lost.
void ModInventoryPanel::OnModsUpdated() {
    // The listener is added in Init, not on opening, so updates can arrive while the panel is
    // closed. OnOpen builds the list afresh, so they can be passed over here.
    if (State() != PanelState::Open)
        return;
    // Comes before Redraw, whose highlights depend on what is for sale.
    std::erase_if(_batchSellMods, [this](const Shared<Mod>& mod) { return !_accountManager->GetMod(mod->ModId); });
    UpdateBatchSell();
    Redraw();
}

/// The whole list, since a fusion takes stones out of it.
void ModInventoryPanel::RedrawAndSelect(int modId) {
    UpdateInventory(true);
    // The redraw has just deselected everything, so SetSelected can't take the stone for already
    // selected, and its details are set up again with the new values.
    SetSelected(_accountManager->GetMod(modId));
}

Task<> ModInventoryPanel::ToggleLock() {
    const Shared<Mod> mod = SelectedMod();
    if (!mod)
        co_return;
    co_await _accountManager->LockMod(mod, !mod->Locked);
}

void ModInventoryPanel::OnUnequipButton() {
    const Shared<Mod> mod = SelectedMod();
    // The stone itself is captured, so confirming later unequips the one that was asked about,
    // even if the selection has moved on.
    if (mod && !mod->CharacterEquipped.empty() && _selectedInventoryItem->Data())
        ModPayments::ConfirmUnequip(*_selectedInventoryItem->Data(), [this, mod] { Start(Unequip(mod)); });
}

namespace {

struct PlaceOnBoard {
    const ModBoardData* Board = nullptr;
    int SlotIndex = 0;
};

}  // namespace

/// Without a board if it isn't found.
static PlaceOnBoard FindOnBoards(const Character& wearer, int modId) {
    // Points at a key inside the wearer's boards and is valid only as long as those are.
    const std::string* boardId = nullptr;
    int slotIndex = 0;
    for (auto& [id, board] : wearer.ModBoards)
        if (auto slot = std::ranges::find(board.EquippedMods, modId); slot != board.EquippedMods.end()) {
            boardId = &id;
            // The slot is the position in the board's list: with 12, 0, 7 equipped, stone 7 is in
            // slot 2.
            slotIndex = int(slot - board.EquippedMods.begin());
        }
    const ModBoardData* board = boardId ? Records().Get<ModBoardData>(*boardId, true) : nullptr;
    // The two failures are logged apart, a stone on none of the boards and a board without a
    // record, but both return a null board.
    if (!boardId)
        Log::Error("can't find mod id {0} in character boards {1}", modId, wearer.UnitDataID);
    else if (!board)
        Log::Error("missing board data for {0}", *boardId);
    return {board, slotIndex};
}

// Takes the stone by value, so the coroutine holds its own share of it while it waits.
Task<> ModInventoryPanel::Unequip(Shared<Mod> mod) {
    const Shared<Character> wearer = _accountManager->GetCharacterByUnitID(mod->CharacterEquipped, true);
    if (!wearer) {
        Log::Error("character not found {0}", mod->CharacterEquipped);
        co_return;
    }
    const PlaceOnBoard place = FindOnBoards(*wearer, mod->ModId);
    if (!place.Board)
        co_return;
    _selectedModDetails->SetEquipButtonVisibility(true, false, true);  // no overlay takes a second tap here
    co_await _accountManager->UnequipMod(wearer, place.Board, place.SlotIndex);
    // Runs whatever the outcome. If the selected stone is still worn, ShowButtons enables the
    // button that was disabled before the wait.
    Redraw();
}
