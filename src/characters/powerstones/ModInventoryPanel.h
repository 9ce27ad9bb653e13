/*
 * Declares one panel that browses, sells, batch fuses and picks food over a single list of icons.
 * _targetFuseMod and the active state of _batchSellGroup decide what a tap on that list does.
 * Batch fusing passes its state along a chain: PlanBatchFuse finds the possible fusions,
 * UpdateChosenFusions makes a plan from the number chosen, and RunBatchFuse sends it. Methods
 * returning a Task go on after a reply, when the selection or the mode may have changed.
 */
#pragma once
#include "characters/powerstones/BatchFusePlan.h"
#include "characters/powerstones/SavedStateSortForModInventoryClass.h"
#include "ui/Panel.h"

class CraftItemIcon;
class ModDetailsWindow;
class ModIcon;
class ModSlot;
class QLVPurchaseButton;
class TopBarHUD;
struct LootData;
struct Mod;

/// All the player's powerstones. Selling many, fusing many and picking a fusion's food have a file each.
class ModInventoryPanel : public Panel {
    OBJECT(ModInventoryPanel, Panel)
public:
    /// The food that was picked; either may be none. Its listeners end with the picking.
    Signal<Shared<Mod>, Shared<Mod>> OnFusionSelectionDone;

    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void MakeIconsAhead();
    void UpdateInventory(bool withDeselecting);
    /// As if it were tapped, and brings it into view. A stone that isn't listed stays unselected.
    void SetSelected(const Shared<Mod>& mod);
    void DeselectCurrent();
    /// Starts picking. Unless it `comesFromInventoryScreen`, the panel closes when that ends.
    void InitFuseOptions(Shared<Mod> baseFuseMod, Shared<Mod> OneEquipped, Shared<Mod> TwoEquipped,
                         bool comesFromInventoryScreen);

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    std::vector<Shared<Mod>> ListedMods() const;
    // Null when nothing is selected.
    Shared<Mod> SelectedMod() const;
    void UpdateHighlights();
    void OnInventoryItemTapped(ModIcon* icon);
    void Select(ModIcon& icon);
    void ShowButtons();
    void Redraw();
    void OnModsUpdated();
    void UpdateSortingState(SavedStateSortForModInventoryClass sortingState);
    void RedrawAndSelect(int modId);
    Task<> ToggleLock();
    void OnUnequipButton();
    Task<> Unequip(Shared<Mod> mod);

    void InitSelling();
    void OnSellButton();
    void ShowBatchSell(bool show);
    bool IsForSale(int modId) const;
    void AddItemToSellList(const Shared<Mod>& mod, bool removeIfAlreadyThere);
    void UpdateBatchSell();
    void OnBatchSellAddAll();
    void OnBatchSellButton();
    // Both arguments come by value, so the coroutine keeps the stones and the pending sale in its
    // own frame while it waits.
    Task<> FinishSale(std::vector<Shared<Mod>> sold, Task<std::optional<std::vector<LootData>>> sale);
    void ShowRewards(const std::vector<LootData>& rewards);

    void InitBatchFuse();
    int HighestFuseTier() const;
    void PlanBatchFuse();
    void UpdateChosenFusions();
    Task<> RunBatchFuse();

    void InitPicking();
    // A new vector around the same two widgets on each call: a stone put into a slot through it
    // shows in the panel.
    std::vector<Ref<ModSlot>> FoodSlots() const { return {_fuseSlotOne, _fuseSlotTwo}; }
    void UpdateFuseControls();
    void PickFood(const Shared<Mod>& mod);
    void OnFuseSlotTapped(ModSlot* slot);
    void OnFuseAutoslot();
    void OnFuseConfirm();
    void LeavePicking();
    void EndPicking();

    std::vector<Ref<Button>> _closeButtons;
    Ref<TopBarHUD> _topBar;
    // May be longer than the list. The surplus icons are cleared and not removed, so check for a
    // stone before using one.
    std::vector<Ref<ModIcon>> _inventoryItems;
    Ref<Scroll> _scrollRect;
    Ref<Text> _inventoryCountText, _noModsMessage;
    Ref<Button> _inventorySortButton;
    Ref<ModDetailsWindow> _selectedModDetails;

    Ref<Object> _batchSellGroup;
    Ref<Button> _batchSellChangeStateButton, _batchSellButton, _batchSellCancelButton, _batchSellAddAllButton;
    Ref<Text> _batchSellCountText;
    int _maxBatchSellCount = 0;

    Ref<Object> _batchFuseGroup, _fuseNoMaterialsParent, _fuseCostsParent;
    Ref<Button> _batchFuseButton, _maxFuseButton, _addFuseButton, _subtractFuseButton;
    Ref<Button> _closeBatchFuseBtn, _closeBackgroundBatchFuseBtn;
    Ref<Toggle> _fuseTier2Toggle, _fuseTier3Toggle, _fuseTier4Toggle, _fuseTier5Toggle;
    Ref<Slider> _possibleFuseSlider;
    Ref<Text> _fuseQuantityAmountTxt, _maxFuseQuantityAmountTxt, _fuseErrorTxt;
    Ref<Object> _totalTier1FusesParent, _totalTier2FusesParent, _totalTier3FusesParent, _totalTier4FusesParent;
    Ref<Text> _totalTier1FusesTxt, _totalTier2FusesTxt, _totalTier3FusesTxt, _totalTier4FusesTxt;
    std::vector<Ref<CraftItemIcon>> _craftIcons;
    Ref<QLVPurchaseButton> _confirmBatchFuseBtn;

    Ref<Button> _fuseAutoslot, _fuseConfirm, _fuseCancel;
    Ref<ModSlot> _fuseSlotOne, _fuseSlotTwo;

    // From here on the members hold running state and are not named in FIELDS, as the widgets
    // above are. This one is an icon, not a stone, and goes stale whenever the list is refilled.
    Ref<ModIcon> _selectedInventoryItem;
    // Empty until a sorting is first chosen; the listing is handed the optional as it is.
    std::optional<SavedStateSortForModInventoryClass> _savedSortState;
    std::vector<Shared<Mod>> _batchSellMods;
    // Keyed by the stone that grows, with the ids it consumes. It is kept so that moving the
    // slider can make a new plan without searching again.
    IntIntListDictionary _allPossibleBatchFuseConsumedMods;
    // What the window currently shows and the confirm button will send. RunBatchFuse empties it on
    // sending, so one plan isn't sent twice.
    BatchFusePlan _finalBatchFuseMods;
    Shared<Mod> _targetFuseMod;  // only while its food is picked
    bool _stayInInventoryScreen = false;
};
