/*
 * Fills the squads and the roster of the panel and keeps them in step with the lineup. SetUpSquads
 * prepares one element per squad along with the sorter, FillRoster puts the heroes on cards, and
 * FillSquads chooses who stands in the squads at the start. After that a tap changes only the
 * lineup, and ShowLineup carries the change to slots, cards, GO button and preset panel. Elements
 * and cards are kept and reused, so surplus ones are hidden or cleared and must be skipped.
 */
#include "account/PlayerAccount.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "battle_setup/squads/SquadSavePresetsSubPanel.h"
#include "characters/cards/CharacterFeatTooltip.h"
#include "engine/base/MemberName.h"
#include "model/account/CloneTowerInfo.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/squads/FormationData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"

// Only the first restriction counts, and null means the formation favours nobody. The sorter ranks
// by the same first restriction, so the two have to agree.
static const FactionData* FavouredFaction(const FormationData* formation) {
    return formation->_formationRestrictions.empty() ? nullptr : formation->_formationRestrictions.front()._faction.Data();
}

// Needs the lineup and the battle data. Run it before FillRoster, which sorts with the dropdown
// value and the sorter set here.
void RaidConfigPanel::SetUpSquads() {
    const std::vector<SquadMembers>& squads = _lineup->Squads();
    // Elements are only added, never removed. These two listeners are attached at creation, so an
    // element that is used again doesn't get them twice.
    while (_squadConfigs.size() < squads.size()) {
        Ref<SquadConfigElement> element = _squadConfigs.emplace_back(_squadConfigElementPrefab.Instantiate(&*_squadsContentRect));
        element->OnSlotCleared.AddListener(this, &RaidConfigPanel::OnCharacterUnslotted);
        element->OnSelected.AddListener(this, &RaidConfigPanel::SelectSquadConfigElement);
    }
    std::set<const UnitData*> recommendedUnits;
    SortMethod order = SortMethod::Default;
    for (size_t i = 0; i < _squadConfigs.size(); i++) {
        SquadConfigElement& element = *_squadConfigs[i];
        // After a battle with three squads, one with a single squad keeps elements 1 and 2 but
        // hides them.
        element.SetActive(i < squads.size());
        if (i >= squads.size())
            continue;
        // Where the battle fills the squads by itself, a tap on a slot must not take anybody out.
        element.AllowUnslot(!ForceAutoSlot());
        // Party numbers start at 1, and SelectSquadConfigElement subtracts the 1 again. Setup
        // forgets the formation, so it has to come before a locked one is selected below.
        element.Setup(int(i) + 1, int(squads[i].size()));
        for (const Ref<CharacterSlotButton>& slot : element.SlotButtons())
            slot->LoyaltyPossiblePressedSignal.AddListener(this, &RaidConfigPanel::OnLoyaltyPressed);
        // The list may be shorter than the number of squads or have empty entries; in both cases
        // the player is free to choose.
        FormationData* locked = i < _battleData->_lockedFormations.size() ? _battleData->_lockedFormations[i].Data() : nullptr;
        if (!locked)
            continue;
        element.ManuallySelectFormation(locked);
        element.LockFormationSelection(true);
        if (const FactionData* faction = FavouredFaction(locked)) {
            // The members for all squads go into one set, so a unit favoured by two formations is
            // in it once.
            const std::vector<UnitData*> members = CharacterUtils::GetFactionMembers(faction, Records());
            recommendedUnits.insert(members.begin(), members.end());
            // One locked formation with a faction is enough to open the roster sorted by faction.
            order = SortMethod::Faction;
        }
    }
    // Also takes back what was chosen for the battle before; without a favoured faction that is
    // Default.
    _sortRosterDropDown->SetValueSilently(int(order));
    _sortCharacters.emplace(_startParams, std::move(recommendedUnits));
}

// Each step adds one hidden card and returns true, or returns false once there are as many cards
// as unlocked heroes. The number is taken at the call; FillRoster copes with a roster of another
// size.
void RaidConfigPanel::MakeCardsAhead() {
    MakeAhead(2, [this, heroes = PlayerAccount().UnlockedCharacters().size()] {
        if (_slotButtons.size() >= heroes)
            return false;
        AddRow(_slotButtons)->SetActive(false);
        return true;
    });
}

// Puts the heroes on the cards in the order of the roster and then sorts. Because the sort
// rearranges the cards, the next call may give a card a different hero.
void RaidConfigPanel::FillRoster() {
    FillRows(_slotButtons, _lineup->Roster(), [this](CharacterSlotButton& button, const Shared<Character>& hero) {
        button.SlotUnit(hero, false, {}, {}, false, ShouldShowLoyaltyHeart(hero.get()));
        button.ShowDamageTypeIcons(true);
        button.ShowExpedition(true);
        button.SlotPressedSignal.AddListener(this, &RaidConfigPanel::OnRosterSlotPressed);
        button.LoyaltyPossiblePressedSignal.AddListener(this, &RaidConfigPanel::OnLoyaltyPressed);
    });
    // Left over from a longer roster or made ahead. They are emptied so that the tests of
    // IsSlotted pass over them and the sort puts them last.
    for (size_t i = _lineup->Roster().size(); i < _slotButtons.size(); i++)
        _slotButtons[i]->Clear();
    SortRoster();
}

void RaidConfigPanel::SortRoster() { _sortCharacters->SortRoster(SortMethod(_sortRosterDropDown->Value()), _slotButtons); }

/// "A tier 3 Brannoc", "A Moorfolk OR Hearth character".
static std::string Described(const CharacterRequirementData& requirement) {
    std::string who, what = "character";
    for (const FactionData* faction : requirement._factionRestrictions)
        if (faction)
            who += (who.empty() ? "A " : " OR ") + faction->_name;
    // The tier is named only if no faction is.
    if (who.empty() && requirement._tierRestriction >= 1)
        who = "A tier " + std::to_string(requirement._tierRestriction);

    // One thing only is named: the role goes before the category, and the category before the
    // class. If the class leads to no unit, the word "character" stays.
    if (requirement._roleRestriction != ClassRoleType::Any)
        what = "Role - " + std::string(MemberName(requirement._roleRestriction));
    else if (requirement._categoryRestriction != ClassCategoryType::Any)
        what = ClientCharacterUtility::GetDisplayString(requirement._categoryRestriction);
    else if (const CharacterClassData* heroClass = requirement._classRestriction)
        if (const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(heroClass))
            what = unit->_name;
    return who + " " + what;
}

/// With whom the battle demands, or else with those who went last. False if somebody is missing.
bool RaidConfigPanel::FillSquads() {
    const CharacterRequirementData* unmet = nullptr;
    // Required characters come first, then the battle's own choice, then the last used squads.
    // Only the first way can leave a requirement unmet. The last way goes up to the smaller count:
    // three saved squads in a battle for two apply the first two.
    if (_lineup->PreslotsRequiredCharacters())
        unmet = _lineup->PreslotRequiredCharacters();
    else if (ForceAutoSlot())
        _lineup->AutoslotCharacters();
    else if (const std::vector<SquadLoadout>* comp = _accountManager->LastUsedComp(_battleData))
        for (size_t i = 0; i < std::min(comp->size(), _lineup->Squads().size()); i++)
            ApplyLoadout(int(i), (*comp)[i]);
    if (!unmet)
        return true;
    MessageBoxPanel::ShowMessageBoxWithAction(
        "Character Restriction",
        "<color=yellow>" + Described(*unmet) +
            "</color> is required for this battle but they are not available in your roster, or does not meet the requirements.",
        [self = Ref(this)] { self->Back(); });
    // The message's action leads back out of the panel, so the caller shouldn't go on with this
    // battle.
    return false;
}

void RaidConfigPanel::ApplyLoadout(int squadIndex, const SquadLoadout& loadout) {
    // The lineup takes the heroes; the element only gets the formation, since its slots are filled
    // from the lineup by ShowLineup.
    _lineup->ApplySquadLoadout(squadIndex, loadout);
    SquadConfigElement& element = *_squadConfigs[size_t(squadIndex)];
    // A formation locked by the battle beats the one in the loadout. An empty id leaves the
    // present choice alone.
    if (loadout.FormationId.empty() || element.IsFormationLocked())
        return;
    // An id that the records don't know leaves the formation as it was.
    if (auto* formation = Records().Get<FormationData>(loadout.FormationId))
        element.ManuallySelectFormation(formation);
}

// For a loadout that the player picks while the panel is showing, so the element has to match it
// completely and at once.
void RaidConfigPanel::ApplySquadLoadout(int squadIndex, const SquadLoadout& loadout) {
    ApplyLoadout(squadIndex, loadout);
    SquadConfigElement& element = *_squadConfigs[size_t(squadIndex)];
    // ApplyLoadout skips an empty id, and the formation of the squad before would stay on the new
    // one.
    if (loadout.FormationId.empty() && !element.IsFormationLocked())
        element.ManuallySelectFormation(nullptr);
    ShowLineup();
}

std::vector<FormationData*> RaidConfigPanel::GetSquadFormations() const {
    std::vector<FormationData*> formations;
    // Counts the lineup's squads and not the elements, because hidden elements may still hold
    // something from another battle.
    for (size_t i = 0; i < _lineup->Squads().size(); i++)
        formations.push_back(_squadConfigs[i]->CurrentValidFormation());
    return formations;
}

/// Whoever comes back from elsewhere may have recruited or geared up somebody.
void RaidConfigPanel::ShowHeroesOfNow() {
    // The new lineup is built from the old one before it takes its place.
    _lineup = SquadLineup(_startParams, *_lineup);
    FillRoster();
    // The units in the slots may be the same while their level or gear is not, so ShowSlot must
    // not skip them.
    ShowLineup(true);
}

// Has to follow each change of the lineup, since slots and cards don't watch it themselves. It
// only reads the lineup, so calling it once too often costs time and nothing else.
void RaidConfigPanel::ShowLineup(bool haveHeroesChanged) {
    const Shared<Character> mainTank = GetMainTank();
    const int squads = int(_lineup->Squads().size());
    for (int squad = 0; squad < squads; squad++) {
        SquadConfigElement& element = *_squadConfigs[size_t(squad)];
        // The slot's index is used directly in the lineup's squad, so it must be smaller than that
        // squad's size.
        for (const Ref<CharacterSlotButton>& slot : element.SlotButtons())
            ShowSlot(*slot, {squad, slot->SlotIndex()}, haveHeroesChanged);
        // Leader and epic hero are read from the slots, so these must be filled first.
        element.UpdateSquadInfo();
        element.UpdateFormation();
        element.UpdateMainTankIndicator(mainTank);
        // With a single squad there is nothing to choose between, so it isn't highlighted.
        element.SetHighlight(squads > 1 && squad == _lineup->SelectedSquad);
    }
    // Empty cards are passed over because UpdateRosterSlot uses the hero without a test.
    for (const Ref<CharacterSlotButton>& button : _slotButtons)
        if (button->IsSlotted())
            UpdateRosterSlot(*button);
    _goBtn->SetInteractable(_lineup->IsReady());
    RedrawReccomendedPowerText();
    // The open preset panel works on the selected squad, which the last tap may have changed.
    if (_savePresetPanel->IsOpen())
        _savePresetPanel->SetSquadList(_squadConfigs[size_t(_lineup->SelectedSquad)].Get());
}

void RaidConfigPanel::ShowSlot(CharacterSlotButton& slot, SquadLineup::Place place, bool hasHeroChanged) {
    const Shared<Character>& hero = _lineup->Squads()[size_t(place.Squad)][size_t(place.Slot)];
    const bool isFixed = _lineup->IsFixed(place);
    // A fixed place can't be tapped. In a battle that fills itself the other slots look locked
    // too, but there it is AllowUnslot that stops the tap.
    slot.TapAllowed(!isFixed);
    slot.ShowLocked(isFixed || ForceAutoSlot());
    if (!hero)
        return slot.Clear();
    // Compares units, not records. If one hero of five is exchanged, one slot is filled again and
    // four are left as they are.
    if (!hasHeroChanged && slot.CurrentUnit() == CharacterUtils::GetUnitData(hero.get()))
        return;
    // NPCs have no loyalty heart, and below they count as unhurt, because the tower health is
    // looked up in the player's account.
    slot.SlotUnit(hero, hero->IsNPC, {}, {}, false, !hero->IsNPC && ShouldShowLoyaltyHeart(hero.get()));
    slot.SetRecommendedDamageTypes(true);
    ShowTowerHealth(slot, hero->IsNPC ? nullptr : hero.get());
}

// The card must hold a hero.
void RaidConfigPanel::UpdateRosterSlot(CharacterSlotButton& button) {
    const Shared<Character> hero = button.CurrentCharacter();
    const BattleEligibility& rules = _lineup->Eligibility();
    const std::optional<SquadLineup::Place> place = _lineup->PlaceOf(hero->UnitDataID);
    // Squads count from 0 in the lineup and from 1 on the screen: a hero in squad 0 reads "Squad
    // 1".
    button.SetCharacterAvailable(!place, place ? "Squad " + std::to_string(place->Squad + 1) : "");
    // A hero who already stands in a squad can still be tapped, since that is how he is taken out.
    button.TapAllowed(!ForceAutoSlot());
    button.ShowGearTooLow(!rules.EquipmentCheck(hero.get()));
    button.ShowLocked(!rules.AllianceRaidCheck(hero.get()));
    std::string error;
    // If the requirements are meant only for the automatic choice, the check is skipped and the
    // error text stays empty.
    const bool isMet = _battleData->_forceAutoSlotRequirementsOnly || rules.MeetsCommonRequirement(hero.get(), &error);
    button.ShowNotMet(!isMet, error);
    ShowTowerHealth(button, hero.get());
}

/// Without a character he is whole.
void RaidConfigPanel::ShowTowerHealth(CharacterSlotButton& button, const Character* character) const {
    // In other battles the first argument is false and no health is looked up.
    if (Type() != BattleType::CloneTower || !character)
        return button.ShowPersistentHealthDeath(Type() == BattleType::CloneTower, 1, true);
    // Floor 0 stands in where the parameters have no tower info.
    const int floor = _startParams.CloneTowerBattleInfo ? _startParams.CloneTowerBattleInfo->FloorNumber : 0;
    const float health = ClientCharacterUtility::GetCloneTowerHealthPercent(floor, Records(), PlayerAccount(), character);
    button.ShowPersistentHealthDeath(true, health, _lineup->Eligibility().CloneTowerCheck(character));
}

bool RaidConfigPanel::ShouldShowLoyaltyHeart(const Character* character) const {
    return _accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_achievements) &&
           ClientCharacterUtility::LoyaltyPossible(character, PlayerAccount(), _battleData);
}

// Asks again at the tap, because the call that tells whether loyalty is possible also delivers the
// feat for the tooltip.
void RaidConfigPanel::OnLoyaltyPressed(CharacterSlotButton* button) {
    AchievementData* feat = nullptr;
    if (!ClientCharacterUtility::LoyaltyPossible(button->CurrentCharacter().get(), PlayerAccount(), _battleData, &feat))
        return;
    _loyaltyToolTip->Init(feat);
    _loyaltyToolTip->ShowOver(*button->Owner().Get<Widget>());
}

// Goes by the unit's id and not by the pointer, so an older record of the same hero still finds
// his card.
CharacterSlotButton* RaidConfigPanel::GetSlotForCharacter(const Character* character) const {
    for (const Ref<CharacterSlotButton>& button : _slotButtons)
        if (character && button->IsSlotted() && button->CurrentUnit()->_guid == character->UnitDataID)
            return button.Get();
    return nullptr;
}

// Like the tap, it takes out a hero who already stands in a squad. Without a card for him nothing
// happens.
void RaidConfigPanel::SelectCharacter(const Character* character) {
    if (CharacterSlotButton* button = GetSlotForCharacter(character))
        OnRosterSlotPressed(button);
}

// A tap toggles: a hero in any squad leaves it, and another goes where the lineup puts him. The
// card must hold a hero.
void RaidConfigPanel::OnRosterSlotPressed(CharacterSlotButton* rosterButton) {
    const Shared<Character> hero = rosterButton->CurrentCharacter();
    // Remembered beforehand because the lineup may select another squad while it slots the hero.
    const int selected = _lineup->SelectedSquad;
    if (const std::optional<SquadLineup::Place> place = _lineup->PlaceOf(hero->UnitDataID))
        _lineup->Unslot(*place);
    else if (_lineup->Slot(hero) == SquadLineup::Slotting::SecondEpic)
        return ErrorStingerPanel::Show("Cannot slot more than one epic character per squad");
    ShowLineup();
    // Scrolls only if the selection has moved, so that the list stays still under ordinary taps.
    if (_lineup->SelectedSquad != selected)
        _squadsScroll->ScrollToCenter(*_squadConfigs[size_t(_lineup->SelectedSquad)]->Owner().Get<Widget>());
}

void RaidConfigPanel::OnCharacterUnslotted(Shared<Character> character, SquadConfigElement*) {
    // The hero must be in the lineup, or value() throws. He is found by his unit, so the element
    // isn't needed. The element has already emptied its slot when it reports this.
    _lineup->Unslot(_lineup->PlaceOf(character->UnitDataID).value());
    ShowLineup();
}

void RaidConfigPanel::SelectSquadConfigElement(SquadConfigElement* element) {
    // Redraws only if another squad was selected before. Party number 2 selects index 1; a second
    // tap on it finds index 1 and does nothing.
    if (std::exchange(_lineup->SelectedSquad, element->PartyNumber() - 1) != element->PartyNumber() - 1)
        ShowLineup();
}

void RaidConfigPanel::AutoslotCharacters() {
    // Such a battle has had its squads chosen by FillSquads.
    if (ForceAutoSlot())
        return;
    _lineup->AutoslotCharacters();
    ShowLineup();
}

void RaidConfigPanel::Clear() {
    _lineup->Clear();
    // Saves an empty comp for this battle as well, since FillSquads starts from the last used one.
    _accountManager->SaveComp({}, _battleData, {}, {});
    ShowLineup();
}
