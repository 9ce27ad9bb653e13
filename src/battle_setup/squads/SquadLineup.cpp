/*
 * Holds the squads of one battle as a grid of heroes, in which an empty slot is null, and changes
 * it within the limits of locked places, eligibility and one epic to a squad. Building it sets the
 * lent heroes in the grid, records their places as fixed and takes the player's own copies of them
 * off the roster. Slot and AutoslotCharacters ask GetNextOpenSquadSlot where to go, and
 * SelectedSquad steers that answer. Automatic filling and preslotting both choose through
 * GetBestUnslotedCharacter, but only preslotted places become fixed. A Place indexes the grid
 * unchecked, so it must fit this battle's squad sizes.
 */
#include "battle_setup/squads/SquadLineup.h"
#include "account/PlayerAccount.h"
#include "battle_setup/squads/SortingCharChicletUtil.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/squads/SquadLoadout.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"

// ApplySquadLoadout needs this test too, because it looks heroes up in the account and not in the
// roster, which is filtered already.
static bool HasRecord(const Shared<Character>& hero) { return Records().Get<UnitData>(hero->UnitDataID, true); }

std::vector<Shared<Character>> SquadLineup::AllHeroes() {
    std::vector<Shared<Character>> heroes = PlayerAccount().UnlockedCharacters();
    std::erase_if(heroes, std::not_fn(HasRecord));
    return heroes;
}

SquadLineup::SquadLineup(const BattleStartParameters& startParams)
    : _eligibility(startParams)
    , _battleData(startParams.BattleData)
    , _roster(SortingCharChicletUtil(startParams).Sorted(SortMethod::Default, AllHeroes()))
    , _squads(LentSquads(*_battleData)) {
    for (int squad = 0; squad < int(_squads.size()); squad++)
        for (int slot = 0; slot < int(_squads[size_t(squad)].size()); slot++)
            if (const Shared<Character>& lent = At({squad, slot})) {
                // Fixing the place keeps Put, Unslot, Clear and stored squads away from it.
                // Without the erasure below, automatic filling could consider the player's own
                // copy of a hero who is already lent.
                _fixed.push_back({squad, slot});
                std::erase_if(_roster, [&](const Shared<Character>& own) { return own->UnitDataID == lent->UnitDataID; });
            }
}

SquadLineup::SquadLineup(const BattleStartParameters& startParams, const SquadLineup& before)
    : SquadLineup(startParams) {
    SelectedSquad = before.SelectedSquad;
    // Taken over whole, so that places fixed by PreslotRequiredCharacters stay fixed as well. Lent
    // heroes are not on the roster and were set by the other constructor; a hero who has left the
    // roster leaves his slot empty.
    _fixed = before._fixed;
    for (const Shared<Character>& hero : _roster)
        if (const std::optional<Place> place = before.PlaceOf(hero->UnitDataID))
            At(*place) = hero;
}

std::vector<SquadMembers> SquadLineup::LentSquads(const BattleData& battle) {
    std::vector<SquadMembers> squads;
    for (int size : battle._squadSizes)
        squads.emplace_back(size_t(std::max(size, 0)));
    // Both bounds take the smaller count, so units beyond the battle's squads or slots are
    // dropped.
    for (size_t squad = 0; squad < std::min(battle._npcCharacters.size(), squads.size()); squad++) {
        const std::vector<UnitWrapperData>& units = battle._npcCharacters[squad]._unitList;
        for (size_t slot = 0; slot < std::min(units.size(), squads[squad].size()); slot++) {
            if (!units[slot]._unit.Data())
                continue;
            std::shared_ptr<Character> lent = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&units[slot]);
            lent->IsNPC = true;
            squads[squad][slot] = std::move(lent);
        }
    }
    return squads;
}

std::vector<Shared<Character>> SquadLineup::Characters() const {
    std::vector<Shared<Character>> all;
    for (const SquadMembers& squad : _squads)
        all.insert(all.end(), squad.begin(), squad.end());
    std::erase(all, nullptr);
    return all;
}

Shared<Character> SquadLineup::GetMainTank() const {
    const std::vector<Shared<Character>> all = Characters();
    return all.empty() ? nullptr : ClientCharacterUtility::GetMainTank(all);
}

// Compares ids and not pointers, so a hero is found even if the account now holds him as another
// object.
std::optional<SquadLineup::Place> SquadLineup::PlaceOf(const std::string& unitId) const {
    for (size_t squad = 0; squad < _squads.size(); squad++)
        for (size_t slot = 0; slot < _squads[squad].size(); slot++)
            if (const Shared<Character>& hero = _squads[squad][slot]; hero && hero->UnitDataID == unitId)
                return Place{int(squad), int(slot)};
    return {};
}

/// The selected squad fills first, then those that are empty, then those with gaps.
std::optional<SquadLineup::Place> SquadLineup::GetNextOpenSquadSlot() const {
    // Each keeps the first place of its kind. With squad 0 selected and full, a gap in squad 1 and
    // nobody in squad 2, the answer is slot 0 of squad 2.
    std::optional<Place> inEmptySquad, inGap;
    for (int index = 0; index < int(_squads.size()); index++) {
        const SquadMembers& squad = _squads[size_t(index)];
        auto open = std::ranges::find(squad, Shared<Character>());
        if (open == squad.end())
            continue;
        const Place place{index, int(open - squad.begin())};
        if (index == SelectedSquad)
            return place;
        const bool isEmpty = std::ranges::all_of(squad, std::logical_not());
        if (std::optional<Place>& first = isEmpty ? inEmptySquad : inGap; !first)
            first = place;
    }
    return inEmptySquad ? inEmptySquad : inGap;
}

bool SquadLineup::ForceAutoSlot() const {
    return _battleData->_forceAutoSlotCharacters && !CampaignUtility::IsBattleComplete(PlayerAccount(), _battleData);
}

bool SquadLineup::IsReady() const {
    if (DebugUtility::IgnoreMinSquadCountRequirements)
        return true;
    // Lent heroes count too: where undersized squads are allowed, one of them is enough.
    return _battleData->_allowUndersizedSquads ? !Characters().empty() : !GetNextOpenSquadSlot();
}

// Counts whoever stands in the squad now, the character himself included. Put therefore empties
// both places before it asks.
bool SquadLineup::WouldBeSecondEpic(const Character* character, int squadIndex) const {
    return ClientCharacterUtility::IsEpic(character) &&
           std::ranges::any_of(_squads[size_t(squadIndex)],
                               [](const Shared<Character>& hero) { return ClientCharacterUtility::IsEpic(hero.get()); });
}

SquadLineup::Slotting SquadLineup::Slot(const Shared<Character>& character) {
    const std::optional<Place> place = GetNextOpenSquadSlot();
    if (!place)
        return Slotting::NoRoom;
    if (!_eligibility.CanGo(character.get()) || !_eligibility.MeetsCommonRequirement(character.get()))
        return Slotting::Refused;
    if (WouldBeSecondEpic(character.get(), place->Squad))
        return Slotting::SecondEpic;
    SelectedSquad = place->Squad;
    At(*place) = character;
    return Slotting::Done;
}

SquadLineup::Slotting SquadLineup::Put(const Shared<Character>& character, Place place) {
    const std::optional<Place> former = PlaceOf(character->UnitDataID);
    if (IsLocked(place) || (former && IsLocked(*former)) || !_eligibility.CanGo(character.get()) ||
        !_eligibility.MeetsCommonRequirement(character.get()))
        return Slotting::Refused;
    // Both heroes step out before the epic test, so two epics can trade squads. If epic A goes to
    // squad 1 in exchange for epic B, it works unless another epic remains in either squad; then
    // both return to where they stood. Without a former place, the replaced hero simply leaves the
    // squads.
    const Shared<Character> replaced = std::exchange(At(place), nullptr);
    if (former)
        At(*former) = nullptr;
    const bool isSecondEpic = WouldBeSecondEpic(character.get(), place.Squad) ||
                              (former && replaced && WouldBeSecondEpic(replaced.get(), former->Squad));
    At(place) = isSecondEpic ? replaced : character;
    if (former)
        At(*former) = isSecondEpic ? character : replaced;
    return isSecondEpic ? Slotting::SecondEpic : Slotting::Done;
}

void SquadLineup::Unslot(Place place) {
    if (IsLocked(place))
        return;
    At(place) = nullptr;
    // The gap just made is now in the squad that fills first, so the next Slot goes there.
    SelectedSquad = place.Squad;
}

void SquadLineup::Clear() {
    for (int squad = 0; squad < int(_squads.size()); squad++)
        for (int slot = 0; slot < int(_squads[size_t(squad)].size()); slot++)
            if (!IsLocked({squad, slot}))
                At({squad, slot}) = nullptr;
}

static bool IsHealer(const Shared<Character>& hero) {
    const CharacterClassData* heroClass = hero ? CharacterUtils::GetCharacterClass(hero.get()) : nullptr;
    return heroClass && heroClass->_role == ClassRoleType::Support;
}

/// A second healer goes only if nobody else can. With `forceCharacterRestriction` only a requirement is filled, and only one that
/// nobody in the squads serves yet.
Shared<Character> SquadLineup::GetBestUnslotedCharacter(Place place, bool forceCharacterRestriction) const {
    const bool requiredOnly = forceCharacterRestriction && _battleData->_useCharacterRestrictions;
    if (requiredOnly) {
        bool isLeader = false;
        ClientCharacterUtility::FirstCharacterRequirement(_battleData, &isLeader);
        if (!ClientCharacterUtility::GetCharacterRequirementForSquadSlot(_battleData, place.Squad, place.Slot) ||
            (isLeader && place.Slot != 0))
            return nullptr;
    }
    const bool hasHealer = std::ranges::any_of(_squads[size_t(place.Squad)], IsHealer);
    Shared<Character> best, secondHealer;
    for (const Shared<Character>& hero : _roster) {
        if (!_eligibility.CanGo(hero.get()) || WouldBeSecondEpic(hero.get(), place.Squad) ||
            !_eligibility.MeetsSlotRequirement(hero.get(), place.Squad, place.Slot))
            continue;
        // With requiredOnly, a suitable hero who already has a place means that the requirement is
        // served. He may come late in the roster, so the loop must not stop at its first choice.
        const bool isTaken = PlaceOf(hero->UnitDataID).has_value();
        if (isTaken && requiredOnly)
            return nullptr;
        // The roster is sorted best first, so the first free hero of each kind is kept. If the
        // squad has a healer and the roster runs healer, warrior, the warrior is chosen.
        Shared<Character>& choice = hasHealer && IsHealer(hero) ? secondHealer : best;
        if (!isTaken && !choice)
            choice = hero;
    }
    return best ? best : secondHealer;
}

void SquadLineup::AutoslotCharacters() {
    // The assignment is also the test. A null answer leaves the slot open, and without the return
    // the same slot would come up again forever.
    while (const std::optional<Place> place = GetNextOpenSquadSlot())
        if (!(At(*place) = GetBestUnslotedCharacter(*place, ForceAutoSlot())))
            return;
}

void SquadLineup::ApplySquadLoadout(int squadIndex, const SquadLoadout& comp) {
    const int slots = int(std::min(comp.CharactersIds.size(), _squads.at(size_t(squadIndex)).size()));
    for (Place place{squadIndex, 0}; place.Slot < slots; place.Slot++) {
        if (IsLocked(place))
            continue;
        const std::string& id = comp.CharactersIds[size_t(place.Slot)];
        if (id.empty()) {
            At(place) = nullptr;
            continue;
        }
        const Shared<Character> hero = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(id, true);
        const std::optional<Place> former = PlaceOf(id);
        if (!hero || !HasRecord(hero) || (former && IsLocked(*former)))
            continue;
        // Nobody may stand twice, so he leaves his old place first. Loading A, B over a squad of
        // B, A moves A to slot 0 and empties slot 1, where B, by now without a place, is then put.
        if (former)
            At(*former) = nullptr;
        if (_eligibility.MeetsSlotRequirement(hero.get(), place.Squad, place.Slot) && _eligibility.CanGo(hero.get()))
            At(place) = hero;
    }
}

bool SquadLineup::PreslotsRequiredCharacters() const {
    bool isLeader = false;
    // Called only for what it writes to isLeader.
    ClientCharacterUtility::FirstCharacterRequirement(_battleData, &isLeader);
    return _battleData->_useCharacterRestrictions && (isLeader || _battleData->_forceAutoSlotRequirementsOnly);
}

const CharacterRequirementData* SquadLineup::PreslotRequiredCharacters() {
    for (int squad = 0; squad < int(_squads.size()); squad++)
        for (Place place{squad, 0}; place.Slot < int(_squads[size_t(squad)].size()); place.Slot++) {
            const auto* requirement = ClientCharacterUtility::GetCharacterRequirementForSquadSlot(_battleData, squad, place.Slot);
            if (!requirement || At(place))
                continue;
            // On failure the slots filled earlier stay filled and fixed, and the caller learns
            // which requirement stopped the work.
            if (!(At(place) = GetBestUnslotedCharacter(place, true)))
                return requirement;
            _fixed.push_back(place);
        }
    return nullptr;
}
