/*
 * Shows the stored squads of one tab as rows and lets the player save, overwrite, delete, reorder
 * and equip them. SetSquadList is the centre: it refills the rows from the account, then either
 * marks the preset equal to the selected squad or offers that squad in the temporary row. Saving
 * goes the other way, reading the rows back and replacing the whole tab, so the rows must mirror
 * the tab before a save. Most changes therefore end with another SetSquadList.
 */
#include "battle_setup/squads/SquadSavePresetsSubPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "engine/canvas/RichText.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/squads/FormationData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"

FIELDS(SquadSavePresetsSubPanel, _scrollView, _rowContainer, _emptyHint, _rowPrefab, _tempRow, _editTabButton, _tabDropDown)

static constexpr size_t PRESETS_PER_TAB = 15;

void SquadSavePresetsSubPanel::Init() {
    _accountManager = ServiceLocator::Get<AccountManager>();
    _tabDropDown->OnValueChanged.AddListener(this, &SquadSavePresetsSubPanel::OnTabDropDownChange);
    _editTabButton->OnClick.AddListener(this, &SquadSavePresetsSubPanel::OnTabEditButtonPressed);
}

void SquadSavePresetsSubPanel::Setup(const BattleData* battleData, ICombatConfigPanel* combatConfigPanel) {
    _battleData = battleData;
    _combatConfigPanel = combatConfigPanel;
    _selectedSquad = nullptr;
}

void SquadSavePresetsSubPanel::Open() {
    SetActive(_isOpen = true);
    UpdateTabNamesDropDown();
    SetButtonAndTabSelectionVisible(true);
}

void SquadSavePresetsSubPanel::Close() {
    SetActive(_isOpen = false);
    SetButtonAndTabSelectionVisible(false);
}

void SquadSavePresetsSubPanel::SetButtonAndTabSelectionVisible(bool turnOn) {
    _editTabButton->SetActive(turnOn);
    _tabDropDown->SetActive(turnOn);
}

void SquadSavePresetsSubPanel::UpdateTabNamesDropDown() {
    std::vector<std::string> titles = _accountManager->GetSavedSquadTabNames();
    // Only the labels are converted. SaveTabName starts from the account's names again, so the
    // converted form is never stored.
    for (std::string& title : titles)
        title = Literal(title);
    _tabDropDown->SetOptions(std::move(titles));
    _tabDropDown->SetValue(_accountManager->GetSaveSquadTabForBattle(_battleData));
}

static void MakeReadOnly(SquadConfigElement& row) {
    row.AllowUnslot(false);
    row.LockFormationSelection(true);
}

void SquadSavePresetsSubPanel::PopulateSavedSquadList() {
    const int tab = _tabDropDown->Value();
    const std::vector<SquadLoadout>* presets = _accountManager->GetSquadsInTab(tab);
    const size_t count = presets ? presets->size() : 0;
    // Rows are reused, and only the difference is created or destroyed: five rows for three
    // presets lose the last two. Afterwards row i shows preset i.
    while (_rows.size() < count)
        _rows.push_back(_rowPrefab.Instantiate(_rowContainer.Get()));
    for (; _rows.size() > count; _rows.pop_back())
        _rows.back()->Owner().Destroy();
    for (size_t i = 0; i < count; i++) {
        const SquadLoadout& preset = (*presets)[i];
        SquadMembers squad;
        // One entry is pushed for each id, whatever the lookup answers, so that the others keep
        // their stored slots.
        for (const std::string& id : preset.CharactersIds)
            squad.push_back(_accountManager->GetCharacterByUnitID(id, true));
        auto* formation = preset.FormationId.empty() ? nullptr : Records().Get<FormationData>(preset.FormationId);
        _rows[i]->SquadSetUpFromData(squad, formation, int(i), tab, this, false, true);
        MakeReadOnly(*_rows[i]);
    }
}

// Brings a row or a squad into the stored form, in which two of them can be compared by their ids.
SquadLoadout SquadSavePresetsSubPanel::LoadoutOf(const SquadConfigElement& squad) const {
    const FormationData* formation = squad.SelectedFormation();
    return _accountManager->GetSquadLoadout(squad.GetSquadData(), formation ? formation->_guid : "", {});
}

// Null keeps the squad selected before, which is how the refreshes after a change call it.
void SquadSavePresetsSubPanel::SetSquadList(SquadConfigElement* clickedSquad) {
    if (clickedSquad)
        _selectedSquad = clickedSquad;
    PopulateSavedSquadList();
    const bool hasSquad = _selectedSquad && !_selectedSquad->IsEmpty();
    _emptyHint->SetActive(!hasSquad && _rows.empty());
    _tempRow->SetActive(false);
    if (!hasSquad)
        return;
    const SquadLoadout selected = LoadoutOf(*_selectedSquad);
    for (const Ref<SquadConfigElement>& row : _rows) {
        const SquadLoadout preset = LoadoutOf(*row);
        // The order of the ids counts: the same heroes in other slots make a different preset.
        // Only the first match is marked.
        if (preset.FormationId != selected.FormationId || preset.CharactersIds != selected.CharactersIds)
            continue;
        row->SetAsEquippedElement();
        return _scrollView->ScrollToCenter(*row->Owner().Get<Widget>());
    }
    _tempRow->SetActive(true);
    _tempRow->CopySquadSetUp(*_selectedSquad, this, true, true);
    MakeReadOnly(*_tempRow);
    _scrollView->SetPosition(0);
}

std::vector<SquadLoadout> SquadSavePresetsSubPanel::ShownPresets() const {
    std::vector<SquadLoadout> presets;
    for (const Ref<SquadConfigElement>& row : _rows)
        presets.push_back(LoadoutOf(*row));
    return presets;
}

void SquadSavePresetsSubPanel::SaveCurrentTab(bool includeTemp) {
    std::vector<SquadLoadout> presets = ShownPresets();
    // A newly saved squad goes to the front and becomes the first row.
    if (includeTemp)
        presets.insert(presets.begin(), LoadoutOf(*_tempRow));
    _accountManager->SaveSquadTab(std::move(presets), _tabDropDown->Value(), _battleData);
}

void SquadSavePresetsSubPanel::SaveTabName(std::string inputString) {
    std::vector<std::string> titles = _accountManager->GetSavedSquadTabNames();
    titles.at(size_t(_tabDropDown->Value())) = std::move(inputString);
    _accountManager->SaveSavedSquadTabNames(titles);
    // Must precede the update below, which sets the drop-down's value anew, while SaveCurrentTab
    // reads from it which tab to write.
    SaveCurrentTab(false);
    UpdateTabNamesDropDown();
}

bool SquadSavePresetsSubPanel::RefuseIfFull() const {
    if (_rows.size() < PRESETS_PER_TAB)
        return false;
    MessageBoxPanel::ShowMessageBox(
        "Max Saved Squads",
        "You have reached the max allowed number of saved squads for this tab. Please delete before trying again.");
    return true;
}

void SquadSavePresetsSubPanel::SaveSquad(SquadConfigElement* row) {
    if (RefuseIfFull())
        return;
    if (row == _tempRow.Get())
        SaveCurrentTab(true);
    SetSquadList(_selectedSquad.Get());
}

void SquadSavePresetsSubPanel::OverwriteSquad(SquadConfigElement* row) {
    if (RefuseIfFull())
        return;
    // The temporary row is active only while the selected squad matches no preset; otherwise there
    // is nothing to write over the row.
    if (_tempRow->Owner().ActiveSelf() && !_tempRow->IsEmpty()) {
        row->CopySquadSetUp(*_tempRow, nullptr, false, true);
        SaveCurrentTab(false);
    }
    SetSquadList(_selectedSquad.Get());
}

void SquadSavePresetsSubPanel::TryDeleteSquad(SquadConfigElement* row) {
    ConfirmYesNoPanel::ShowConfirmPanel("Delete Saved Squad Warning", "Are you sure you want to Delete this saved squad?",
                                        [self = Ref(this), row = Ref(row)] { self->DeleteSquad(row.Get()); });
}

void SquadSavePresetsSubPanel::DeleteSquad(SquadConfigElement* toDelete) {
    // The player answers the question later, and the row may have left the list by then; in that
    // case nothing happens. The erasure comes before the save, which stores whatever rows remain.
    if (!std::erase_if(_rows, [&](const Ref<SquadConfigElement>& row) { return row.Get() == toDelete; }))
        return;
    toDelete->Owner().Destroy();
    SaveCurrentTab(false);
    SetSquadList(_selectedSquad.Get());
}

void SquadSavePresetsSubPanel::Move(SquadConfigElement* row, int step) {
    const size_t from = size_t(std::ranges::find(_rows, row, &Ref<SquadConfigElement>::Get) - _rows.begin());
    // A step of -1 wraps around as an unsigned number: from 2 it gives 1, from 0 a huge value that
    // the check below rejects. A row that isn't found gives from equal to the size and is rejected
    // too.
    const size_t to = from + size_t(step);
    if (from >= _rows.size() || to >= _rows.size())
        return;
    std::vector<SquadLoadout> presets = ShownPresets();
    std::swap(presets[from], presets[to]);
    _accountManager->SaveSquadTab(std::move(presets), _tabDropDown->Value(), _battleData);
    SetSquadList(_selectedSquad.Get());
}

void SquadSavePresetsSubPanel::EquipSquad(SquadConfigElement* row) {
    _waitingLoadout = LoadoutOf(*row);
    std::vector<SquadMembers> others = _combatConfigPanel->GetSquads();
    // Party numbers start at 1, so squad 2 is entry 1. It is left out because only heroes taken
    // from the other squads call for a confirmation.
    others.erase(others.begin() + _selectedSquad->PartyNumber() - 1);
    std::vector<std::string> names;
    for (const std::string& id : _waitingLoadout->CharactersIds) {
        auto isHim = [&](const Shared<Character>& hero) { return hero && hero->UnitDataID == id; };
        if (std::ranges::any_of(others, [&](const SquadMembers& squad) { return std::ranges::any_of(squad, isHim); }))
            names.push_back(Records().Get<UnitData>(id)->_name);
    }
    // The loadout waits in _waitingLoadout until ActionOnEquipSquad is called, at once here or
    // after the listeners of the signal have had their answer.
    if (names.empty() || !_accountManager->UserPrefs()->ConfirmSquadUnequip)
        ActionOnEquipSquad();
    else
        SwapNeedsConfirmation.Invoke(names);
}

void SquadSavePresetsSubPanel::ActionOnEquipSquad() {
    // Taking the loadout out means that a second call without a new EquipSquad does nothing.
    const std::optional<SquadLoadout> loadout = std::exchange(_waitingLoadout, {});
    if (!loadout)
        return;
    _combatConfigPanel->ApplySquadLoadout(_selectedSquad->PartyNumber() - 1, *loadout);
    SetSquadList(_selectedSquad.Get());
    SaveCurrentTab(false);
}
