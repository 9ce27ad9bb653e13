/*
 * Brings units into the world, as groups round a point, as squads slot by slot or as single
 * characters at a locator. Whichever way is taken, SpawnUnitInternal makes the figure from a
 * template that must already be loaded, Init then turns it into a certain unit, and a squad takes
 * it in. Spawn abilities run last, when the whole group exists and has its squad. Where a locator
 * or template key is missing, an error is logged and the spawn is skipped or falls back to the
 * origin, but a template that isn't loaded throws.
 */
#include "assets/AssetReferenceUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "combat/ai/Squad.h"
#include "combat/movement/NavMeshUtility.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/SquadSpawnLocators.h"
#include "combat/units/UnitManager.h"
#include "engine/navigation/NavMesh.h"
#include "engine/render/Locator.h"
#include "engine/scene/Pattern.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/stats/StatCurveData.h"
#include "model/units/ClassData.h"
#include "model/units/UnitData.h"
#include "model/units/UnitDataList.h"
#include "services/VisualDebugger.h"

// How far from the wished place SpawnUnitInternal looks for the navigation mesh.
static constexpr float GROUND_REACH = 10;  // metres
// Steps of 360 / 36 = 10 degrees.
static constexpr int RING_PLACES = 36;

Unit* UnitManager::Instantiate(const AssetReference& model, Vec3 position, Quat rotation) {
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(model);
    if (!pattern)
        throw std::runtime_error(model.Path + " asset has no been preloaded!");
    Object* figure = pattern->Instantiate(nullptr);
    figure->SetPosition(position);
    figure->SetRotation(rotation);
    // A model that brings no Unit component gets one here.
    return figure->GetOrAdd<Unit>();
}

Unit* UnitManager::SpawnUnitInternal(const UnitData& record, const SkinData* skin, Vec3 position, Quat rotation) {
    const AssetReference& model = skin ? skin->_skinAsset : record._modelAsset;
    // Instantiate checks this too, but knows just the path; here the message can name the record
    // and the skin.
    if (!AssetReferenceUtility::LoadedTemplate(model))
        throw std::runtime_error(record._guid + " asset has no been preloaded! (skin data = " + (skin ? skin->_guid : "") + ")");
    // A unit whose class gives it speed is set onto the navigation mesh, since it has to walk from
    // there. One that can't move keeps the exact place, and so does a mover with no mesh in reach.
    if (const ClassData* kind = record._class; kind && kind->_moveSpeed.Data() && kind->_moveSpeed->Evaluate(0) > 0)
        position = NavMesh::SamplePosition(position, GROUND_REACH).value_or(position);

    Unit* unit = Instantiate(model, position, rotation);
    // The count before this spawn becomes the suffix: the first of a record has the plain name,
    // the second gets " 1", the third " 2". Clear resets it.
    const int before = _spawnCounts[&record]++;
    unit->Owner().SetName((record._name.empty() ? record._guid : record._name) + (before ? " " + std::to_string(before) : ""));
    return unit;
}

std::vector<Unit*> UnitManager::SpawnUnits(const std::vector<UnitWrapperData>& units, const std::string& mapLocator,
                                           const std::shared_ptr<Squad>& squad, bool readyForCombat, bool playerControlled) {
    if (units.empty()) {
        Log::Error("Attempting to spawn units with 0 count");
        return {};
    }
    const Locator* locator = Encounters().GetLocatorForEncounter(mapLocator);
    if (!locator) {
        Log::Error("Failed to find locator " + mapLocator + " can't spawn units");
        return {};
    }
    // A radius of 0 without skipCenter puts the first unit on the locator itself and the others
    // round it.
    return SpawnUnits(units, locator->Position(), locator->Rotation(), 0, false, {}, squad, readyForCombat, playerControlled,
                      nullptr);
}

std::vector<Unit*> UnitManager::SpawnUnits(const std::vector<UnitWrapperData>& units, Vec3 position, Quat rotation,
                                           float lastUnitRadius, bool skipCenter, std::optional<int> overrideLevel,
                                           const std::shared_ptr<Squad>& squad, bool readyForCombat, bool playerControlled,
                                           Unit* summoner) {
    std::vector<Unit*> spawned;
    // Shared by all entries, so the search for each unit goes on where the one before ended.
    float angle = 0;
    for (const UnitWrapperData& entry : units) {
        const UnitData* record = entry._unit;
        if (!record)
            continue;
        if (!AssetReferenceUtility::IsValidKey(record->_modelAsset)) {
            Log::Error("can't create spawn for unit " + record->_name + ", its model template is missing");
            continue;
        }
        // A scale of 0 or less counts as 1. With a record radius of 0.5 and a record scale of 2,
        // the radius is then 1.
        const float scale = entry._scale > 0 ? entry._scale : 1, radius = scale * (record->_radius * record->_scale);
        // While lastUnitRadius is 0 there is nothing to stand round. So if the first entry is
        // skipped for lack of a record, the next usable one takes the centre.
        const bool onRing = skipCenter || (&entry != &units.front() && lastUnitRadius > 0);
        const Vec3 place =
            onRing ? FindPlaceOnRing(position, lastUnitRadius + radius, record->_radius, playerControlled, angle) : position;

        Unit* unit = SpawnUnitInternal(*record, nullptr, place, rotation);
        Unit::BuffList buffs(entry._buffs.begin(), entry._buffs.end());
        // The summoner's buffs must be added before Init, which takes the list away.
        if (summoner) {
            unit->SummonedBy = summoner;
            std::ranges::copy(GetSummonedBuffs(*summoner, playerControlled), std::back_inserter(buffs));
        }
        unit->Init(record, playerControlled, overrideLevel.value_or(entry._level), scale, nullptr, std::move(buffs));
        unit->LootDrop = entry._lootBox;
        // A summoned unit's stats are baked with the character and mods of its summoner, others
        // with none.
        unit->BakeStatsWithEquipBaseBuffs(summoner ? summoner->Character.get() : nullptr,
                                          summoner ? summoner->Mods : Unit::ModList());
        if (readyForCombat)
            unit->StateMachine->ChangeToSearching();
        spawned.push_back(unit);
        // Set once, by the first unit, and then kept: the ring is measured from the one in the
        // middle. If that has radius 1, a unit of radius 0.5 stands 1.5 from the centre.
        if (lastUnitRadius <= 0)
            lastUnitRadius = radius;
    }

    // Squads are formed before any spawn ability runs, so an ability finds its caster's squad
    // complete.
    if (squad)
        for (Unit* unit : spawned)
            squad->AddNewUnit(unit);
    else
        FormSquads(spawned);
    for (Unit* unit : spawned)
        unit->ExecuteSpawnAbilities();
    return spawned;
}

/// Twice round: first with room for the whole unit, then for its middle.
Vec3 UnitManager::FindPlaceOnRing(Vec3 center, float ringRadius, float unitRadius, bool playerControlled, float& angle) const {
    // If all 72 tries fail, the last place tried is the answer, even though it is occupied. A unit
    // is thus always placed.
    Vec3 place = center;
    for (int i = 0; i < 2 * RING_PLACES; i++) {
        const auto point = NavMeshUtility::GetClampedPointOnCircle(center, ringRadius, angle, 0);
        // Moves on even when this place is taken, so the next unit starts 10 degrees further
        // instead of testing the same spot again.
        angle += 360.f / RING_PLACES;
        // Where the ring has no valid point, the centre stands in, but the search goes on.
        place = point.Success ? point.Position : center;
        VisualDebugger::AddSphere({1, 1, 0, 1}, place, 0.1f, 1);
        // Nobody is excluded, as the unit to be placed doesn't exist yet. From the 37th try on,
        // its own radius counts as 0.
        if (point.Success && !IsOccupied(place, playerControlled, nullptr, i < RING_PLACES ? unitRadius : 0))
            break;
    }
    return place;
}

Unit::BuffList UnitManager::GetSummonedBuffs(const Unit& summoner, bool playerControlled) {
    // A summoner without a character passes on the encounter's enemy buffs, or nothing on the
    // player's side. One with a character passes on that character's tier buffs.
    if (!summoner.Character)
        return playerControlled ? Unit::BuffList() : Encounters().EnemyBuffs();
    const std::vector<BuffData*> tierBuffs = CharacterStats::GetTierBuffs(summoner.Character.get(), Records());
    return {tierBuffs.begin(), tierBuffs.end()};
}

void UnitManager::FormSquads(const std::vector<Unit*>& units) {
    // Two units of one record and one of another give two squads, of two and of one. An empty list
    // gives none.
    OrderedMap<const UnitData*, std::vector<Unit*>> kinds;
    for (Unit* unit : units)
        kinds[unit->UnitData].push_back(unit);
    for (const auto& [record, members] : kinds)
        RegisterSquad(Squad::Create(members));
}

static Transform PlaceInSquad(const SquadSpawnLocators* locators, int squadIndex, int slot, const TacticsData* tactics,
                              float radius) {
    if (!locators) {
        Log::Error("attempting to spawn units without locators, will spawn as (0, 0, 0)");
        return {};
    }
    // Tactics come first: the slot is set off from the locator of slot 0, along its forward
    // direction, and takes its rotation. Without tactics, that locator or an offset, the slot's
    // own locator decides.
    if (const Object* first = tactics ? locators->TryGetLocator(squadIndex, 0) : nullptr)
        if (const auto offset = EncounterUtility::TryGetTacticsLocalOffset(tactics, first->Forward(), radius, slot))
            return {first->Position() + *offset, first->Rotation()};
    if (const Object* own = locators->TryGetLocator(squadIndex, slot))
        return {own->Position(), own->Rotation()};
    Log::Error("Failed to find locator for squad {0} unit {1}", squadIndex, slot);
    return {};
}

Unit* UnitManager::SpawnCharacter(const SpawnUnitParams& entry, const Transform& place, bool isPlayerControlled, float scale) {
    const Character* character = entry.Character.get();
    const UnitData* record = CharacterUtils::GetUnitData(character);
    Unit* unit = SpawnUnitInternal(*record, CharacterUtils::GetCurrentEquippedSkin(character), place.Position, place.Rotation);
    unit->IsMainTank = entry.isMainTank;
    unit->Init(record, entry.Character, entry.Mods, entry.OverrideAI, entry.Buffs, isPlayerControlled, scale);
    return unit;
}

std::array<Unit*, UnitManager::SQUAD_SLOTS> UnitManager::SpawnUnits(const std::vector<SpawnUnitParams>& characters,
                                                                    const SquadSpawnLocators* spawnLocators, int squadIndex,
                                                                    bool isPlayerControlled, const TacticsData* tactics) {
    // Results keep the index of their character: entries of A, none and B give A, null, B, null,
    // null. Characters beyond the fifth are ignored.
    std::array<Unit*, SQUAD_SLOTS> slots{};
    for (size_t i = 0; i < std::min(characters.size(), slots.size()); i++) {
        const SpawnUnitParams& entry = characters[i];
        if (const UnitData* record = entry.Character ? CharacterUtils::GetUnitData(entry.Character.get()) : nullptr)
            slots[i] = SpawnCharacter(entry, PlaceInSquad(spawnLocators, squadIndex, int(i), tactics, record->_radius),
                                      isPlayerControlled, 1);
    }
    // With nobody spawned there is no squad to register.
    if (std::ranges::count(slots, nullptr) == SQUAD_SLOTS)
        return slots;
    // The empty slots are handed over as nulls too, so the squad sees the same numbering.
    RegisterSquad(Squad::Create({slots.begin(), slots.end()}));
    for (Unit* unit : slots)
        if (unit)
            unit->ExecuteSpawnAbilities();
    return slots;
}

Unit* UnitManager::SpawnUnitCharacter(std::shared_ptr<const Character> character, const std::string& locatorName,
                                      const AIStrategyData* overrideAI, Unit::BuffList buffs, float scale,
                                      bool isPlayerControlled) {
    if (!character)
        return nullptr;
    const Locator* locator = Encounters().GetLocatorForEncounter(locatorName);
    if (!locator) {
        Log::Error("Failed to find locator " + locatorName);
        return nullptr;
    }
    // isMainTank keeps its default, so a character spawned alone doesn't start as main tank.
    Unit* unit = SpawnCharacter({.Character = std::move(character), .Buffs = std::move(buffs), .OverrideAI = overrideAI},
                                {locator->Position(), locator->Rotation()}, isPlayerControlled, scale);
    RegisterSquad(Squad::Create({unit}));
    // Unlike a squad spawned by slots, this one starts searching at once.
    unit->StateMachine->ChangeToSearching();
    unit->ExecuteSpawnAbilities();
    return unit;
}
