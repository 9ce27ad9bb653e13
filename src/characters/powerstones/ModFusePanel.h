/*
 * Declares a panel that shows one stone beside the slots for its food, the costs and, once fused,
 * the result. The stone and its data are kept as members, and the private methods share them along
 * with the slot being filled. Both the button handler and the coroutine behind it are declared
 * here, so a fusion runs across a wait.
 */
#pragma once
#include "ui/Panel.h"

// Forward declarations are enough, since the members hold these types through Ref, Shared or a
// plain pointer.
class CraftItemIcon;
class ModDetailsWindow;
class ModDetailsWindowStatRow;
class ModIcon;
class ModSlot;
struct Mod;
struct ModData;

/// A fusion in a window of its own: one stone, what it will consume, and afterwards what it has become.
class ModFusePanel : public Panel {
    OBJECT(ModFusePanel, Panel)
public:
    void Init() override;
    /// After the panel was opened, which forgets the stone.
    void Setup(Shared<Mod> mod);

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void UpdateInventory();
    void InitFuseGroup();
    void ShowStats(const ModData* nextTier);
    void SetUpConsumeSlots();
    void UpdateCraftItemCosts();

    /// Those that this fusion needs.
    std::vector<Ref<ModSlot>> ConsumeSlots() const;
    void SelectConsumeSlot(ModSlot* slot);
    void DeselectFuseConsumeSlot();
    void OnFuseModSlotTapped(ModSlot* slot);
    void UpdateFuseConsumeInventoryList();
    void UpdateHighlights();
    void OnFuseConsumeInventoryItemTapped(ModIcon* icon);
    void OnAutoSlotFuse();

    void OnFuseButton();
    // Members read after a wait in this coroutine may have changed since it started.
    Task<> FuseModAsnyc();
    void ShowFusionResults(Shared<Mod> oldMod, Shared<Mod> mod);
    void CloseFusionResults();

    std::vector<Ref<Button>> _closeButtons, _fusionResultsCloseButtons;
    Ref<Toggle> _showEquippedInConsumeMods;
    Ref<Object> _fuseConsumeSelectGroup, _fuseModsConsumeGroup, _fuseCraftingMatsGroup, _cantUpgradeGroup, _fusionResultsGroup;
    std::vector<Ref<ModIcon>> _fuseConsumeSelectInventory;
    Ref<Button> _fuseButton, _autoSlot;
    std::vector<Ref<ModSlot>> _fuseConsumeMods;
    std::vector<Ref<CraftItemIcon>> _fuseCosts;
    Ref<Text> _fuseCoinCostAmount, _fuseResultText;
    Ref<Image> _fustCoinImage, _fuseResultModIcon, _fuseResultUpgradedIcon;
    std::vector<Ref<ModDetailsWindowStatRow>> _mainStatRows, _subStatRows;
    Ref<ModDetailsWindowStatRow> _newStatRow;
    Ref<ModDetailsWindow> _fusionResultsDetails;

    Shared<Mod> _baseMod;
    // Not owning, unlike _baseMod beside it, and null until a stone's data is assigned.
    ModData* _baseModData = nullptr;
    Ref<ModSlot> _selectFusingConsumeModSlot;
};
