#pragma once
#include "characters/powerstones/SavedStateSortForModInventoryClass.h"
#include "engine/canvas/Controls.h"

class AccountManager;
class CurrencyBar;
class ModBoardListItem;
class ModDetailsWindow;
class ModDetailsWindowStatRow;
class ModIcon;
class ModSlot;
class QLVPurchaseButton;
struct Character;
struct Mod;
struct ModBoardData;

/// The powerstone view of the heroes' screen: one hero's boards, the stones to set into them, and what they give together.
class ModEquipSubPanel : public Component {
    OBJECT(ModEquipSubPanel, Component)
public:
    Signal<> OnModPanelClosed, OnBoardLevelledUp;

    /// `highlightedModSlotNumber` counts from 1; 0 picks no slot.
    void Setup(const Character& character, int highlightedModSlotNumber);
    /// After a change. The stones' order stays, unless it is another hero.
    void Redraw(const Character& character);
    void Close();

    void SelectBoard(const ModBoardData* modBoard);
    const ModBoardData* GetEquippedModBoard() const;
    bool EquippedBoardDisplayed() const { return _displayedBoard == GetEquippedModBoard(); }
    /// `equippedMods` gets an entry for each of the board's slots.
    int GetModBoardLevel(const ModBoardData* modBoard, std::vector<Shared<Mod>>* equippedMods = nullptr) const;

    void UpdateInventory();
    void UpdateCombinedStats();
    void UpdateBoardTabs();
    void UpdateSortingState(SavedStateSortForModInventoryClass sortingState);

protected:
    void OnCreated() override;

private:
    Shared<Character> CurrentCharacter() const;
    void ShowLevelUp(int level);
    void OnBoardTabPressed(ModBoardListItem* board);

    Shared<Mod> SlottedMod() const;
    Shared<Mod> PickedMod() const;
    void PickSlot(ModSlot* slot);
    void PickIcon(ModIcon* icon);
    void OnModSlotSelected(ModSlot* slot);
    void OnInventoryItemTapped(ModIcon* inventoryItem);
    void ShowWindows();
    void ShowMainWindow(const Shared<Mod>& mod);
    void ShowMainButtons();
    void OnCurrentEquippedInfoCloseButton();
    void StartAfresh();
    void OnInventoryButton();
    void OnModsUpdated();
    void OnModEnhanced();

    void TryEquipMod();
    Task<> EquipModAsnyc(Shared<Mod> mod, Ref<ModSlot> slot);
    Task<> TryLockItem();
    Task<> TryAutoSlot();
    Task<> TryLevelUpBoard();
    Task<> TryEquipboard();

    Ref<Button> _closeButton, _autoSlotButton, _equipBoardButton, _inventoryButton, _sortButton;
    Ref<Text> _characterNameText, _boardNameText, _boardLevelText, _levelRequirementText;
    Ref<Object> _levelUpGroup, _maxLevelGroup, _noModsMessage, _comboStatObject, _comboSubStatGroup;
    Ref<QLVPurchaseButton> _levelUpButton;
    Ref<CurrencyBar> _hardCurrencyBar;  // enhancing spends gems unasked, and the top bar is away
    std::vector<Ref<ModSlot>> _slots;
    std::vector<Ref<ModBoardListItem>> _boardTabs;
    std::vector<Ref<ModIcon>> _inventoryItems;
    Ref<ModDetailsWindow> _currentEquippedDetails, _secondModItemDetails;
    std::vector<Ref<ModDetailsWindowStatRow>> _comboMainStatRows, _comboSubStatRows;

    AccountManager* _accountManager = nullptr;
    std::string _currentCharacterId;
    const ModBoardData* _displayedBoard = nullptr;
    Ref<ModSlot> _currentSelectedSlot;
    Ref<ModIcon> _currentInventorySelected;
    std::optional<SavedStateSortForModInventoryClass> _savedSortState;
};
