#pragma once
#include "battle_setup/squads/ICombatConfigPanel.h"
#include "engine/canvas/Dropdown.h"
#include "model/squads/SquadLoadout.h"

class AccountManager;
class SquadConfigElement;
struct BattleData;

/// The squads that the player keeps on this device, tab by tab: saves the selected squad among them, and puts one in its place.
class SquadSavePresetsSubPanel : public Component {
    OBJECT(SquadSavePresetsSubPanel, Component)
public:
    /// With the tab's index.
    Signal<int> EditButtonSelected;
    /// A preset would take these heroes out of other squads. ActionOnEquipSquad goes on with it.
    Signal<const std::vector<std::string>&> SwapNeedsConfirmation;

    void Init();
    void Setup(const BattleData* battleData, ICombatConfigPanel* combatConfigPanel);
    bool IsOpen() const { return _isOpen; }
    void Open();
    void Close();
    /// Shows the tab as it is stored, beside this squad of the screen, or else the one from before.
    void SetSquadList(SquadConfigElement* clickedSquad);
    void SaveTabName(std::string inputString);

    // The buttons of its rows.
    void SaveSquad(SquadConfigElement* row);
    void OverwriteSquad(SquadConfigElement* row);
    void EquipSquad(SquadConfigElement* row);
    void TryDeleteSquad(SquadConfigElement* row);
    void ReorderUpSquad(SquadConfigElement* row) { Move(row, -1); }
    void ReorderDownSquad(SquadConfigElement* row) { Move(row, 1); }

    void ActionOnEquipSquad();
    void DeleteSquad(SquadConfigElement* toDelete);

private:
    void SetButtonAndTabSelectionVisible(bool turnOn);
    void UpdateTabNamesDropDown();
    void OnTabDropDownChange() { SetSquadList(_selectedSquad.Get()); }
    void OnTabEditButtonPressed() { EditButtonSelected.Invoke(_tabDropDown->Value()); }
    void PopulateSavedSquadList();
    bool RefuseIfFull() const;
    void Move(SquadConfigElement* row, int step);
    SquadLoadout LoadoutOf(const SquadConfigElement& squad) const;
    std::vector<SquadLoadout> ShownPresets() const;
    void SaveCurrentTab(bool includeTemp);

    Ref<Scroll> _scrollView;
    Ref<Object> _rowContainer, _emptyHint;
    TemplateOf<SquadConfigElement> _rowPrefab;
    Ref<SquadConfigElement> _tempRow;
    Ref<Button> _editTabButton;
    Ref<Dropdown> _tabDropDown;

    Ref<SquadConfigElement> _selectedSquad;
    std::vector<Ref<SquadConfigElement>> _rows;
    std::optional<SquadLoadout> _waitingLoadout;
    const BattleData* _battleData = nullptr;
    ICombatConfigPanel* _combatConfigPanel = nullptr;
    AccountManager* _accountManager = nullptr;
    bool _isOpen = false;
};
