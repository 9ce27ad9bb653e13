/*
 * Puts the fighters on the field: Spawn resets the encounters, places the battle's initial units,
 * adds the clone tower's or the arena's enemy squads, and ends with the player's. Squads are built
 * as lists of requests, one per character with its buffs, mods and AI, and handed to the unit
 * manager together with the squad's index. Health left over from earlier fights is applied to the
 * units after they have spawned. Arena opponents are prepared beforehand by GetPvpOpponentData,
 * whose list must be in _pvpOpponentdata before Spawn runs.
 */
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattleState.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/ai/Squad.h"
#include "combat/units/SquadSpawnLocators.h"
#include "combat/units/UnitManager.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserAccount.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/squads/FormationData.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

using Requests = std::vector<UnitManager::SpawnUnitParams>;

/// Those that there are.
template <class Buffs> static void Append(Buffs& buffs, const std::vector<BuffDataReference>& more) {
    for (BuffData* buff : more)
        if (buff)
            buffs.push_back(buff);
}

static void AppendFormation(Unit::BuffList& buffs, const FormationData* formation) {
    // Takes the first entry of the list, whatever the level of the formation or its owner, and
    // adds nothing if there is no formation or no entry.
    if (formation && !formation->_buffsPerLevel.empty())
        Append(buffs, formation->_buffsPerLevel.front().list);
}

/// An empty one beyond the end.
template <class T> static T At(const std::vector<T>& list, size_t index) { return index < list.size() ? list[index] : T(); }

/// Who has none left falls in the first frame.
static void CarryHealth(Unit& unit, int health) { unit.HitPointsStat()->SetCurrent(std::max(0, health)); }

// Slots may be null where nobody stands, so the first unit present leads to the squad that they
// share. A squad with nobody in it is left alone.
static void SetUpSquad(std::span<Unit* const> slots, const FormationData* formation, bool isInArena) {
    const auto first = std::ranges::find_if(slots, std::identity());
    if (first == slots.end())
        return;
    Squad& squad = *(*first)->Squad();
    squad.FormationData = formation;
    // Outside the arena no globals are looked up and the squad's mana stays as it was.
    if (const auto* arena = isInArena ? Records().Get<PvPGlobalsData>() : nullptr)
        squad.InitMana(arena->_maxSquadManaPool, arena->_startingSquadMana, arena->_squadManaRegenPerSecond);
}

// Gives 0 for a character without upgrades.
static int HighestAbilityLevel(const Character& character) {
    int highest = 0;
    for (const auto& [ability, level] : character.AbilityUpgrades)
        highest = std::max(highest, level);
    return highest;
}

// Picks a random unit that isn't for debugging and whose class is a character class, which leaves
// out units of other kinds. Level, tier, equipment floor and highest ability level come from the
// recorded character, so the strength stays comparable while the hero changes.
static Shared<Character> AnybodyAsStrongAs(const Character& recorded) {
    std::vector<UnitData*> heroes = AllRecords<UnitData>();
    std::erase_if(heroes, [](const UnitData* unit) {
        return unit->_isDebugCharacter || !dynamic_cast<CharacterClassData*>(unit->_class.Data());
    });
    const UnitWrapperData wrapper(ListUtility::GetRandom(heroes), recorded.CurrentLevel, recorded.CurrentTier,
                                  CharacterUtils::EquipmentFloor(&recorded), HighestAbilityLevel(recorded), {}, nullptr, 1,
                                  nullptr);
    auto character = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&wrapper);
    character->IsNPC = true;
    return character;
}

// Works on a deep copy, so the recorded opponent stays unchanged. Who the opponent is stays too;
// how strong it is comes from the player's character.
static Shared<Character> WithStatsOf(const Character& opponent, const Character& own) {
    auto character = CharacterUtils::DeepCopy(&opponent);
    character->CurrentLevel = own.CurrentLevel;
    character->CurrentTier = own.CurrentTier;
    // Ability levels are levelled out: if the player's character has abilities at 3 and 7, the
    // opponent gets 7 for each unlockable one, including those it had not upgraded.
    for (const IUnlockableAbility* ability : CharacterUtils::GetAllUnlockableAbilities(&opponent))
        character->AbilityUpgrades[ability->Ability()->_guid] = HighestAbilityLevel(own);
    // The kind of equipment follows the opponent, its tier the player's character.
    character->Equipment = CharacterUtils::GetEquipmentForGivenTier(&opponent, CharacterUtils::EquipmentFloor(&own));
    return character;
}

/// `own` stands opposite, if anybody does.
static Shared<Character> WithDebugSwitches(Shared<Character> opponent, const Character* own) {
    // A mirror match wins over a random one, but with nobody opposite it falls through to the
    // random match if that is on too. Matching stats are applied last, on top of whichever
    // opponent came out.
    if (DebugUtility::Pvp_MirrorMatch && own)
        opponent = CharacterUtils::DeepCopy(own);
    else if (DebugUtility::Pvp_RandomMatch)
        opponent = AnybodyAsStrongAs(*opponent);
    return DebugUtility::Pvp_EnemyMatchStats && own ? WithStatsOf(*opponent, *own) : opponent;
}

// Null means either that the place doesn't exist, which is logged, or that it is empty, which
// isn't. WithDebugSwitches accepts both.
static const Character* PlayerCharacterAt(const BattleStartParameters& params, size_t squad, size_t slot) {
    if (squad >= params.PlayerComp.size())
        Log::Error("failed to find player squad index {0}", squad);
    else if (slot >= params.PlayerComp[squad].size())
        Log::Error("failed to get player index {0}_{1}", squad, slot);
    else
        return params.PlayerComp[squad][slot].get();
    return nullptr;
}

// Needs the match and its recorded result. The results are one flat list, cut up by the squad
// sizes: with sizes 3 and 2, results 0 to 2 face the player's first squad, and 3 and 4 the second.
auto BattleLoadSubState::GetPvpOpponentData(const BattleStartParameters& params) -> std::vector<PvpOpponentCharacter> {
    const std::vector<CharacterBattleResult>& results = params.PvPMatchInfo->BattleResult->CharacterResults;
    const auto& sizes = params.BattleData->_squadSizes;
    std::vector<PvpOpponentCharacter> opponents;
    size_t next = 0;
    for (size_t squad = 0; squad < sizes.size(); squad++)
        for (int slot = 0; slot < sizes[squad] && next < results.size(); slot++)
            if (const CharacterBattleResult& recorded = results[next++]; recorded.Character)
                opponents.push_back({WithDebugSwitches(recorded.Character, PlayerCharacterAt(params, squad, size_t(slot))),
                                     recorded.EquippedMods.value_or(Unit::ModList())});
    return opponents;
}

// Encounters come first, as setting them up clears hazards and projectiles and starts the
// encounter manager on this battle. The initial units are placed in every type of battle, also
// beside the squads of the tower or the arena.
void BattleLoadSubState::Spawn(const BattleStartParameters& params, bool resetBattleLog) {
    InitializeEncounters(*params.BattleData, resetBattleLog);
    LoadInitialEnemyUnits(params, params.BattleData->_initialUnits);
    if (_battleState->BattleType() == BattleType::CloneTower)
        LoadCloneTowerEnemySquads(params, _enemyLocators.Get());
    else if (_battleState->BattleType() == BattleType::PvPArena)
        LoadPvPEnemySquads(params, _enemyLocators.Get());
    LoadPlayerSquads(params, _playerLocators.Get());
}

void BattleLoadSubState::InitializeEncounters(const BattleData& data, bool resetBattleLog) {
    _hazardManager->Clear();
    ServiceLocator::Get<ProjectileManager>()->Clear();
    // A following phase continues from the time already fought; a first phase starts at 0.
    const float battleTime = IsFollowingPhase() ? float(_battleState->BattleResult->TimeToCompletion) : 0;
    _encounterManager->Initialize(&data, _battleState->BattleStartTime, battleTime, resetBattleLog);
    if (_battleState->BattleType() != BattleType::AllianceRaid)
        return;
    // The parameter gets the opposite of the modifier's state: an active modifier sets it to
    // false, an inactive one to true.
    for (const auto& modifier : AllianceRaidUtility::GetAllianceRaidNodeFromBattle(&data)->_encounterModifiers)
        _encounterManager->UpdateParameter(modifier._encounterParameter, !AllianceRaidUtility::IsEncounterModifierActive(
                                                                             modifier, _accountManager->AllianceRaid()));
}

void BattleLoadSubState::LoadInitialEnemyUnits(const BattleStartParameters& params,
                                               const std::vector<UnitDataLocatorPair>& units) {
    std::vector<BuffData*> buffs;
    Append(buffs, params.BattleData->_encounterBaseBuffs.list);
    for (const UnitDataLocatorPair& placed : units) {
        std::vector<UnitWrapperData> one;
        // The level is a sum: a base level of 20 and a placed level of 3 give 23. Each unit goes
        // in a list of its own because each has its own locator.
        one.emplace_back(placed._unit, params.BattleData->_encounterBaseUnitLevel + placed._level, 1, 1, 0, buffs, nullptr, 1,
                         nullptr);
        for (Unit* unit : _unitManager->SpawnUnits(one, placed._mapLocator, nullptr, false, false)) {
            if (!params.AllianceRaidNodeInfo)
                continue;
            const std::vector<EnemyResult>& wounded = params.AllianceRaidNodeInfo->EnemyState;
            // Matched by the unit's record and not by its place, so units of the same kind get the
            // same health. One without an entry keeps the health it spawned with.
            if (auto it = std::ranges::find(wounded, unit->UnitData->_guid, &EnemyResult::EnemyUnitDataId); it != wounded.end())
                CarryHealth(*unit, it->FinalHealth);
        }
    }
}

// The first result for the same unit decides and ends the search; without one the clone keeps the
// health it spawned with.
static void CarryCloneHealth(Unit& clone, const BattleResult& earlier) {
    for (const CharacterBattleResult& result : earlier.EnemyCharacterResults)
        if (result.Character && result.Character->UnitDataID == clone.Character->UnitDataID)
            return CarryHealth(clone, result.FinalHealth);
}

void BattleLoadSubState::LoadCloneTowerEnemySquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators) {
    const CloneTowerBattleInfo& floor = *params.CloneTowerBattleInfo;
    const auto* tower = _staticDataManager->Get<EvilCloneTowerGlobalsData>();
    Unit::BuffList buffs;
    Append(buffs, tower->_baseEnemyBuffs);
    // Floor numbers start at 1 and the list at 0, so floor 1 reads entry 0. A number outside the
    // list makes at() throw.
    Append(buffs, tower->_floorData.at(size_t(floor.FloorNumber) - 1)->_additionalEnemyBuffs);
    for (size_t i = 0; i < floor.EnemySquads.size(); i++) {
        Requests requests;
        for (const UnitWrapperData& clone : floor.EnemySquads[i]._unitList)
            requests.push_back({.Character = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&clone),
                                .Buffs = buffs,
                                .OverrideAI = params.BattleData->_enemyAIOverride});
        // The squad's index selects its place among the locators. Without an earlier result for
        // the floor, the clones keep the health they spawned with.
        for (Unit* unit : _unitManager->SpawnUnits(requests, spawnLocators, int(i), false, nullptr))
            if (unit && floor.BattleResult)
                CarryCloneHealth(*unit, *floor.BattleResult);
    }
}

void BattleLoadSubState::LoadPvPEnemySquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators) {
    const BattleData& data = *params.BattleData;
    const BattleResult* recorded = params.PvPMatchInfo->BattleResult.get();
    // Runs on across the squads, because _pvpOpponentdata is one flat list: what one squad takes,
    // the next doesn't see again. Without a recorded result no squad is spawned.
    size_t next = 0;
    for (size_t i = 0; recorded && i < data._squadSizes.size(); i++) {
        const FormationData* formation = At(recorded->Formations, i);
        Unit::BuffList buffs;
        Append(buffs, data._encounterBaseBuffs.list);
        AppendFormation(buffs, formation);

        Requests requests;
        for (int slot = 0; slot < data._squadSizes[i] && next < _pvpOpponentdata.size(); slot++) {
            const auto& [character, mods] = _pvpOpponentdata[next++];
            auto isSame = [&](const auto& other) { return other.Character->UnitDataID == character->UnitDataID; };
            // Compares within the squad being built, so the same unit may still appear in another
            // squad. A duplicate is used up from the list without a replacement, and the squad is
            // one smaller.
            if (std::ranges::any_of(requests, isSame))
                Log::Error("PVP enemy comp contains duplicate characters. skipping");
            else
                requests.push_back({CharacterUtils::DeepCopy(character.get()), mods, false, buffs, data._enemyAIOverride});
        }
        const TacticsData* tactic = At(recorded->Tactics, i);
        // A squad recorded without a tactic fights with the first of the options; at() throws if
        // there are none.
        if (!tactic)
            tactic = _staticDataManager->Get<PvPGlobalsData>()->_tacticsOptions.at(0);
        SetUpSquad(_unitManager->SpawnUnits(requests, spawnLocators, int(i), false, tactic), formation, true);
    }
}

void BattleLoadSubState::LoadPlayerSquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators) {
    const UserAccount& account = *_accountManager->UserAccount();
    const bool isInTower = _battleState->BattleType() == BattleType::CloneTower;
    Unit::BuffList baseBuffs;
    Append(baseBuffs, params.BattleData->_playerBaseBuffs.list);
    // These are the tower's buffs for the player's side; the clones get _baseEnemyBuffs and those
    // of their floor instead.
    if (isInTower)
        Append(baseBuffs, _staticDataManager->Get<EvilCloneTowerGlobalsData>()->_baseBuffs);

    auto requestFor = [&](const Shared<Character>& character, const FormationData* formation) {
        // Copied for each character, because the restricted buffs below depend on who it is and
        // must not reach the others.
        Unit::BuffList buffs = baseBuffs;
        for (const BattleBuffWrapper* buff : RestrictedBuffs())
            if (CharacterUtils::IsMatch(character.get(), buff->Restriction))
                Append(buffs, {buff->BattleBuff._buffDataReference});
        AppendFormation(buffs, formation);
        // The main tank is recognised by its unit and not by the object, so another copy of the
        // same character is found as well.
        return UnitManager::SpawnUnitParams{character, CharacterUtils::GetEquippedMods(character.get(), *account.Mods),
                                            params.MainTank && params.MainTank->UnitDataID == character->UnitDataID,
                                            std::move(buffs), params.BattleData->_playerAIOverride};
    };
    for (size_t i = 0; i < params.PlayerComp.size(); i++) {
        const FormationData* formation = At(params.SquadFormations, i);
        Requests requests;
        // An empty slot still gets a blank request, so that the others keep their places: with A,
        // nobody and B, there are three requests and B stays third. That is why the units returned
        // are tested for null below.
        for (const Shared<Character>& character : params.PlayerComp[i])
            requests.push_back(character ? requestFor(character, formation) : UnitManager::SpawnUnitParams());
        const auto slots = _unitManager->SpawnUnits(requests, spawnLocators, int(i), true, At(params.SquadTactics, i));
        // Characters carry their health from floor to floor in the tower, looked up by unit in the
        // account. One that isn't tracked keeps the health it spawned with.
        for (Unit* unit : slots)
            if (unit && isInTower)
                if (const auto* tracked = account.CloneTowerInfo->TrackedCharacters.Find(unit->UnitData->_guid))
                    CarryHealth(*unit, tracked->Health);
        SetUpSquad(slots, formation, _battleState->BattleType() == BattleType::PvPArena);
    }
}
