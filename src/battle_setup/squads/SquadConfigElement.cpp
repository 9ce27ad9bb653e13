/*
 * Shows one squad: its slots, the leader's active ability, the epic hero and, in the preset list,
 * the buttons for saved squads. Setup decides how many slots are in use and empties them; after
 * that the slots themselves hold the heroes, and leader, epic hero and squad data are read from
 * them each time. Whoever changes the slots therefore has to call UpdateSquadInfo afterwards. Taps
 * go out as OnSelected or OnSlotCleared, or to the preset panel. Many widgets are optional,
 * because the same class serves layouts that lack some of them.
 */
#include "battle_setup/squads/SquadConfigElement.h"
#include "account/PlayerAccount.h"
#include "battle_setup/squads/SquadSavePresetsSubPanel.h"
#include "model/abilities/AbilityData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/squads/FormationUtility.h"
#include "model/squads/SquadLoadout.h"
#include "model/units/UnitData.h"
#include "ui/IfThere.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(SquadConfigElement, _slotButtons, _partyNumberLabel, _mainButton, _highlight, _activeAbiltyGroup, _epicAbilityGroup,
       _collapseActiveAbilityGroup, _expandActiveAbilityGroup, _collapsEpicAbilityGroup, _expandEpicAbilityGroup,
       _activeAbilityName, _activeAbilityDescription, _epicAbilityName, _epicAbilityDescription, _epicGroupLabel,
       _activeAbilityColoredObjects, _epicAbilityColoredObjects, _activeAbilityColorNeutral, _activeAbilityColorHeal,
       _activeAbilityColorOffensive, _activeAbilityColorDefensive, _deleteSavedSquadButton, _overwriteSaveSquadButton,
       _equipSavedSquadButton, _saveTempSquadButton, _saveSquadUpArrowButton, _saveSquadDownArrowButton,
       _saveSquadMovementArrowsObject)

static constexpr int EPIC_ABILITY_TIER = 6;

// Starts folded. Only `collapse` is switched: a tap on `expand` shows it and a tap on itself hides
// it. A layout with just one of the two gets no folding.
static void HookFolding(const Ref<Button>& expand, const Ref<Button>& collapse) {
    if (!expand || !collapse)
        return;
    collapse->SetActive(false);
    expand->OnClick.AddListener([collapse] { collapse->SetActive(true); });
    collapse->OnClick.AddListener([collapse] { collapse->SetActive(false); });
}

void SquadConfigElement::OnCreated() {
    HookFolding(_expandActiveAbilityGroup, _collapseActiveAbilityGroup);
    HookFolding(_expandEpicAbilityGroup, _collapsEpicAbilityGroup);
    if (_mainButton)
        _mainButton->OnClick.AddListener(this, [this] { OnSelected.Invoke(this); });
    SquadSummary::OnCreated();
    // Hooks all the slots and not only those in use, because this runs once while Setup may enable
    // a different number later.
    for (const Ref<CharacterSlotButton>& slot : _slotButtons) {
        slot->SlotPressedSignal.AddListener(this, &SquadConfigElement::OnSlotButtonPressed);
        // A tap on an empty slot chooses the squad, like one on its main button.
        slot->EmptySlotPressedSignal.AddListener(this, [this](CharacterSlotButton*) { OnSelected.Invoke(this); });
        slot->CharacterSlottedSignal.AddListener(this, &SquadConfigElement::UpdateFormation);
    }
    HookPresetButtons();
}

void SquadConfigElement::HookPresetButtons() {
    // The panel is looked up at the tap and not here, since FillAsPreset only sets it later. It
    // must be set before one of these buttons can be tapped.
    auto hook = [this](const Ref<Button>& button, void (SquadSavePresetsSubPanel::*action)(SquadConfigElement*)) {
        if (button)
            button->OnClick.AddListener(this, [this, action] { ((*_squadSavePresetPanelReference).*action)(this); });
    };
    hook(_deleteSavedSquadButton, &SquadSavePresetsSubPanel::TryDeleteSquad);
    hook(_overwriteSaveSquadButton, &SquadSavePresetsSubPanel::OverwriteSquad);
    hook(_equipSavedSquadButton, &SquadSavePresetsSubPanel::EquipSquad);
    hook(_saveTempSquadButton, &SquadSavePresetsSubPanel::SaveSquad);
    hook(_saveSquadUpArrowButton, &SquadSavePresetsSubPanel::ReorderUpSquad);
    hook(_saveSquadDownArrowButton, &SquadSavePresetsSubPanel::ReorderDownSquad);
}

// Starts the element afresh for a squad of this size: formation, folded groups and heroes of the
// last use all go. Select a formation or slot heroes only after it.
void SquadConfigElement::Setup(int partyNumber, int partySize) {
    ForgetFormation();
    _partyNumber = partyNumber;
    IfThere::SetText(_partyNumberLabel, "Squad " + std::to_string(partyNumber));
    IfThere::Show(_collapseActiveAbilityGroup, false);
    IfThere::Show(_collapsEpicAbilityGroup, false);
    // Logs and goes on with what there is: for a party of six and five buttons, five slots are
    // enabled and GetSquadData returns five entries.
    if (int(_slotButtons.size()) < partySize)
        Log::Error("UI doesn't support party size {0}, only have {1} buttons", partySize, int(_slotButtons.size()));
    _enabledSlots.clear();
    // With five buttons and a party of three, slots 0 to 2 are enabled and 3 and 4 hidden. The
    // index is given to the hidden ones as well.
    for (int i = 0; const Ref<CharacterSlotButton>& slot : _slotButtons) {
        const bool enabled = i < partySize;
        slot->SetEnabled(enabled);
        slot->SetActive(enabled);
        slot->SetSlotIndex(i++);
        if (enabled)
            _enabledSlots.push_back(slot);
    }
    // Comes last because the refresh inside it looks for leader and epic hero in the enabled
    // slots, which have only now been collected.
    Clear(false);
}

// With `ignoreLocked` a slot that is both filled and locked keeps its hero; without it every slot
// is emptied.
void SquadConfigElement::Clear(bool ignoreLocked) {
    for (const Ref<CharacterSlotButton>& slot : _slotButtons)
        if (!ignoreLocked || !slot->IsSlotted() || !slot->IsLocked())
            slot->Clear();
    UpdateSquadInfo();
    UpdateFormation();
}

// Empty slots give null entries, so position i is always slot i and the size is the number of
// enabled slots.
SquadMembers SquadConfigElement::GetSquadData() const {
    SquadMembers squad;
    for (const Ref<CharacterSlotButton>& slot : _enabledSlots)
        squad.push_back(slot->CurrentCharacter());
    return squad;
}

// The lowest matching slot, or null. The pointer isn't owned and belongs to the element.
template <class Test> static CharacterSlotButton* FirstSlot(const std::vector<Ref<CharacterSlotButton>>& slots, Test test) {
    auto found = std::ranges::find_if(slots, [&](const Ref<CharacterSlotButton>& slot) { return test(*slot); });
    return found == slots.end() ? nullptr : found->Get();
}

// Null for an empty slot and also for a unit whose class is of another kind, so callers have to
// test it.
static const CharacterClassData* ClassIn(const CharacterSlotButton& slot) {
    return slot.IsSlotted() ? dynamic_cast<const CharacterClassData*>(slot.CurrentUnit()->_class.Data()) : nullptr;
}

// Null if the squad is full.
CharacterSlotButton* SquadConfigElement::GetNextOpenSlot() const {
    return FirstSlot(_enabledSlots, [](const CharacterSlotButton& slot) { return !slot.IsSlotted(); });
}

// The first filled slot leads. If the hero in slot 0 is taken out, the one in slot 1 becomes
// leader without moving.
CharacterSlotButton* SquadConfigElement::GetLeader() const {
    return FirstSlot(_enabledSlots, [](const CharacterSlotButton& slot) { return slot.IsSlotted(); });
}

CharacterSlotButton* SquadConfigElement::GetEpicUnit() const {
    return FirstSlot(_enabledSlots, [](const CharacterSlotButton& slot) {
        const CharacterClassData* heroClass = ClassIn(slot);
        return heroClass && heroClass->_characterRarity == CharacterRarity::Epic;
    });
}

// NPCs and heroes not yet unlocked don't count, so a squad of NPCs alone is empty.
bool SquadConfigElement::IsEmpty() const {
    return std::ranges::none_of(GetSquadData(),
                                [](const Shared<Character>& hero) { return hero && hero->IsUnlocked && !hero->IsNPC; });
}

void SquadConfigElement::UpdateSquadInfo() {
    ShowLeader();
    SquadSummary::UpdateSquadInfo();
    // The search for an epic hero is spared in layouts that have no place to show one.
    if (_epicAbilityGroup)
        ShowEpic();
}

// Any other role, and a unit without a known class, gets the defensive colour.
Color SquadConfigElement::RoleColor(const CharacterSlotButton& slot) const {
    const CharacterClassData* heroClass = ClassIn(slot);
    switch (heroClass ? heroClass->_role : ClassRoleType::Any) {
    case ClassRoleType::Support: return _activeAbilityColorHeal;
    case ClassRoleType::Damage: return _activeAbilityColorOffensive;
    default: return _activeAbilityColorDefensive;
    }
}

void SquadConfigElement::ShowLeader() {
    const CharacterSlotButton* leader = GetLeader();
    IfThere::Show(_activeAbiltyGroup, leader != nullptr);
    // Without a leader the unfolded part is closed too, as it would describe an ability nobody
    // has.
    if (!leader)
        return IfThere::Show(_collapseActiveAbilityGroup, false);
    // Stay empty if the leader has no active ability, and are still written below so that the last
    // leader's texts disappear.
    std::string name, description;
    const CharacterClassData* heroClass = ClassIn(*leader);
    if (const AbilityData* ability = heroClass ? heroClass->_activeAbility.Ability() : nullptr) {
        const Shared<Character> hero = leader->CurrentCharacter();
        // A slot may hold a unit without a character record; the ability is then shown at level 0.
        const int level = hero ? CharacterUtils::AbilityUpgradeLevel(hero.get(), ability->_guid) : 0;
        name = ability->_displayName.empty() ? ability->_guid : ability->_displayName;
        description = CharacterUtils::GetAbilityAtLevel(&heroClass->_activeAbility, level)->_displayDescription;
    }
    for (const Ref<Text>& text : _activeAbilityName)
        text->SetText(name);
    for (const Ref<Text>& text : _activeAbilityDescription)
        text->SetText(description);
    for (const Ref<Widget>& widget : _activeAbilityColoredObjects)
        widget->SetColor(RoleColor(*leader));
}

// Three cases: no epic hero, one below the needed tier, and one whose ability is open.
void SquadConfigElement::ShowEpic() {
    const CharacterSlotButton* epic = GetEpicUnit();
    const Shared<Character> hero = epic ? epic->CurrentCharacter() : nullptr;
    // The class needs no test here, because GetEpicUnit returns only slots that have one.
    const AbilityData* ability =
        hero && hero->CurrentTier >= EPIC_ABILITY_TIER ? ClassIn(*epic)->_epicAbility.Ability() : nullptr;
    IfThere::SetText(_epicGroupLabel, epic ? "Epic Character : 1 / 1" : "Epic Character : 0 / 1");
    // At tier 5 the name is "--" and the text tells what is missing; from tier 6 on both come from
    // the ability. Without an epic hero the name is empty and the text states the limit.
    IfThere::SetText(_epicAbilityName, ability ? ability->_displayName : epic ? "--" : "");
    IfThere::SetText(_epicAbilityDescription, ability ? ability->_displayDescription
                                              : epic  ? "Reach star tier 6 to unlock the epic ability."
                                                      : "A maxmium of one epic character is allowed per squad.");
    for (const Ref<Widget>& widget : _epicAbilityColoredObjects)
        widget->SetColor(epic ? RoleColor(*epic) : _activeAbilityColorNeutral);
}

// The flag stops the tap in OnSlotButtonPressed, and the lock only shows it. Hidden slots are
// marked too.
void SquadConfigElement::AllowUnslot(bool allow) {
    _allowUnslot = allow;
    for (const Ref<CharacterSlotButton>& slot : _slotButtons)
        slot->ShowLocked(!allow);
}

void SquadConfigElement::SetHighlight(bool on) { IfThere::Show(_highlight, on); }

/// The player's own heroes are known by their unit: each reply of the server may replace their records.
void SquadConfigElement::UpdateMainTankIndicator(const Shared<Character>& mt) {
    for (const Ref<CharacterSlotButton>& slot : _slotButtons) {
        const Shared<Character> hero = slot->CurrentCharacter();
        // Another player's hero may be of the same unit as one of the player's own, so for him
        // only the very same record counts.
        slot->ShowMTGroup(mt && hero && (slot->AnotherPlayerCharacter() ? hero == mt : hero->UnitDataID == mt->UnitDataID));
    }
}

void SquadConfigElement::OnSlotButtonPressed(CharacterSlotButton* slot) {
    if (!_allowUnslot)
        return;
    // Held here because the slot is emptied before the listeners are told who has left.
    const Shared<Character> character = slot->CurrentCharacter();
    if (!character)
        return OnSelected.Invoke(this);
    slot->Clear();
    // The slot is already empty at this point, so a listener that reads the squad sees it without
    // the hero.
    OnSlotCleared.Invoke(character, this);
    UpdateSquadInfo();
    UpdateFormation();
}

void SquadConfigElement::SquadSetUpFromData(const SquadMembers& squad, FormationData* formation, int saveSquadIndex,
                                            int saveSquadTab, SquadSavePresetsSubPanel* panel, bool isTempSquad, bool overWrite) {
    // Without `overWrite` the slots aren't emptied first: a gap in the new squad leaves the hero
    // who stood there. Party number 0 marks it as none of the battle's squads, which count from 1.
    if (overWrite)
        Setup(0, int(squad.size()));
    FillAsPreset(squad, formation, panel, isTempSquad);
    const std::vector<SquadLoadout>* presets = ServiceLocator::Get<AccountManager>()->GetSquadsInTab(saveSquadTab);
    // The first preset can't go up and the last can't go down: of three, index 2 fails the test 2
    // + 1 < 3. If the tab has no list, the down arrow is hidden.
    IfThere::Show(_saveSquadUpArrowButton, saveSquadIndex > 0);
    IfThere::Show(_saveSquadDownArrowButton, presets && saveSquadIndex + 1 < int(presets->size()));
}

void SquadConfigElement::CopySquadSetUp(const SquadConfigElement& originalSquad, SquadSavePresetsSubPanel* panel,
                                        bool isTempSquad, bool overWrite) {
    SquadMembers squad = originalSquad.GetSquadData();
    // NPCs belong to the battle and not to the player. They become gaps, so the others keep their
    // places.
    for (Shared<Character>& hero : squad)
        if (hero && hero->IsNPC)
            hero = nullptr;
    if (overWrite)
        Setup(originalSquad.PartyNumber(), int(squad.size()));
    FillAsPreset(squad, originalSquad.SelectedFormation(), panel, isTempSquad);
}

void SquadConfigElement::FillAsPreset(const SquadMembers& squad, FormationData* formation, SquadSavePresetsSubPanel* panel,
                                      bool isTempSquad) {
    // Goes up to the smaller count: a saved squad of five in an element with three slots shows its
    // first three. Gaps are skipped and not cleared.
    for (size_t i = 0; i < std::min(squad.size(), _enabledSlots.size()); i++)
        if (squad[i])
            _enabledSlots[i]->SlotUnit(squad[i], false, {}, {}, true);
    ManuallySelectFormation(formation);
    SetAsTempSaveElement(isTempSquad);
    // A null panel keeps the one set before, so the buttons go on working.
    if (panel)
        _squadSavePresetPanelReference = panel;
    // Comes after the slots are filled, as leader and epic hero are read from them.
    UpdateSquadInfo();
}

// A squad not yet saved offers only saving; a saved one can be deleted, overwritten, equipped and
// moved.
void SquadConfigElement::SetAsTempSaveElement(bool isTemp) {
    IfThere::Show(_deleteSavedSquadButton, !isTemp);
    IfThere::Show(_overwriteSaveSquadButton, !isTemp);
    IfThere::Show(_equipSavedSquadButton, !isTemp);
    IfThere::Show(_saveSquadMovementArrowsObject, !isTemp);
    IfThere::Show(_saveTempSquadButton, isTemp);
}

// Of the four preset buttons only deleting remains.
void SquadConfigElement::SetAsEquippedElement() {
    IfThere::Show(_deleteSavedSquadButton, true);
    IfThere::Show(_overwriteSaveSquadButton, false);
    IfThere::Show(_equipSavedSquadButton, false);
    IfThere::Show(_saveTempSquadButton, false);
}
