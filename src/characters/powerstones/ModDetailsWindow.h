#pragma once
#include "engine/canvas/Controls.h"

class CraftItemIcon;
class ModDetailsWindowStatRow;
class ModIcon;
class ModSlot;
class QLVPurchaseButton;
struct CostCollection;
struct Mod;
struct ModData;
struct ModStatLine;
struct StatModifier;

/// One powerstone in full. Its host answers its buttons; enhancing and fusing it does itself, in a mode that takes their place.
class ModDetailsWindow : public Component {
    OBJECT(ModDetailsWindow, Component)
public:
    Signal<> OnCloseButton, EquipButtonPressed, LockButtonPressed, SellButtonPressed;
    /// After each attempt to enhance or fuse the stone.
    Signal<int> OnModEnhanced;

    /// Leaves any mode. `showNewSubstats`: a substat that the other stone lacks is new, not just better.
    void Init(Shared<::Mod> mod, Shared<::Mod> compareWithOther, bool showNewSubstats);
    void EnableLockButton(bool visible);
    void EnableSaleButton(bool enable);
    void SetEquipButtonVisibility(bool isVisible, bool isInteractable, bool isEquipped);
    void SetButtonVisibility(bool turnOn);
    /// A neighbour that gives way when a mode opens, and closes with this one.
    void SetRightSideStatsWindow(ModDetailsWindow* window) { _rightSideStatsWindow = window; }
    /// In a mode it only leaves that.
    void Close();

    const Shared<::Mod>& Mod() const { return _mod; }
    /// Nothing if the two are equal, or can't be compared.
    static std::optional<bool> IsBetter(const StatModifier& subStat, const StatModifier& otherSubStat);

protected:
    void OnCreated() override;

private:
    void ShowWearer();
    void ShowMainStat(const ::Mod* other);
    void ShowSubstats(const ::Mod* other, bool showNewSubstats);
    void SetupLine(ModDetailsWindowStatRow& row, const ModStatLine& line, bool isNew, std::optional<bool> isBetter);

    void OpenMode(bool isFusion);
    void CloseMode();
    bool IsInMode() const { return _costDetailsWindow->ActiveSelf(); }
    bool IsFusing() const { return IsInMode() && _modsForFusionParent->ActiveSelf(); }
    void OnAccountUpdated();
    void OnEnhancePurchaseButton();
    void ShowAgain(int modId);
    void Celebrate();

    void OnEnhanceButton();
    void EnableStatSelection(bool enable);
    void OnStatSelected(int subStatSelected);
    bool CanEnhanceAny() const;
    void UpdateCostVisuals();
    void ShowEnhanceCosts(const CostCollection& costs);
    Task<> EnhanceStatAsync();

    std::vector<Ref<ModSlot>> FoodSlots() const { return {_fusionFoodModSlotOne, _fusionFoodModSlotTwo}; }
    void OnFuseButton();
    void UpdateFusionVisuals();
    void OnModFoodSlotTapped();
    void EquipInventorySelectedMods(Shared<::Mod> one, Shared<::Mod> two);
    void OnFuseNowButton();
    Task<> FuseModAsnyc();

    Ref<ModIcon> _modIcon;
    Ref<Text> _modName, _equippedByName;
    Ref<Object> _mainStatHeader, _subStatHeader, _equippedByGroup, _sparks;
    std::vector<Ref<ModDetailsWindowStatRow>> _mainStatLines, _subStatLines;
    Color _increaseColor, _decreaseColor, _neutralColor, _newColor;
    AssetReference _grownAudio;
    Optional<Button> _fuseButton, _enhanceStatButton, _sellButton, _lockButton, _equipButton, _closeButton;
    Ref<Object> _buttonContainer, _costDetailsWindow, _modsForFusionParent, _subStatTextParent;
    Ref<QLVPurchaseButton> _costPurchaseButton;
    Ref<Text> _costButtonCTAText, _costWarningText, _substatTextChooseStat, _substatTextEnhancingStat;
    std::vector<Ref<CraftItemIcon>> _craftIcons;
    Ref<ModSlot> _fusionFoodModSlotOne, _fusionFoodModSlotTwo;

    Ref<ModDetailsWindow> _rightSideStatsWindow;
    Shared<::Mod> _mod, _compared;
    ModData* _data = nullptr;
    int _selectedsubStat = -1;
    bool _useLockButton = false;
};
