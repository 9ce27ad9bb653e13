#pragma once
#include "characters/powerstones/SavedStateSortForModInventoryClass.h"
#include "ui/UIManager.h"

struct Mod;
struct UserAccount;

/// Lets the player filter and sort a list of stones, and tells the list every change.
class ModsFilterSortPanel : public Panel {
    OBJECT(ModsFilterSortPanel, Panel)
public:
    using SortState = SavedStateSortForModInventoryClass;

    Signal<SortState> UpdateInventory;

    /// A new list, without those that are being sold. Without a state: all others, by tier and then by kind.
    static std::vector<Shared<Mod>> SortAllMods(const std::optional<SortState>& sortFilters, const UserAccount& account);

    /// What a list's sort button does. Only the list that opened the panel hears of its changes.
    template <class List>
    static void OpenOrClose(const std::optional<SortState>& state, List* list, void (List::*onChange)(SortState)) {
        auto* uiManager = ServiceLocator::Get<UIManager>();
        auto* panel = uiManager->Get<ModsFilterSortPanel>();
        if (panel->State() == PanelState::Open)
            return panel->Close(true);
        uiManager->Open(panel);
        panel->UpdateInventory = {};
        panel->SetUpPanel(state);
        panel->UpdateInventory.AddListener(list, onChange);
    }

    void Init() override;
    /// Without a state it shows the default.
    void SetUpPanel(const std::optional<SortState>& currentSavedState);

private:
    std::vector<std::pair<Toggle*, SortState::SortModMethod>> SortToggles() const;
    std::vector<std::pair<Toggle*, ModShape>> ShapeToggles() const;
    void ShowSubstats(const std::vector<StatType>& chosen);
    void Send();

    Ref<Button> _closeButton, _resetButton;
    Ref<Toggle> _tierButton, _shapeButton, _newestButton, _includeEquippedButton, _includeLockedButton;
    Ref<Toggle> _circleButton, _triangleButton, _starButton, _squareButton, _diamondButton, _pentagonButton;
    std::vector<Ref<Toggle>> _statButtonList;

    std::vector<StatType> _baseStatList;
};
