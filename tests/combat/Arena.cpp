/*
 * Runs a real battle by hand, one frame at a time. The constructor starts the services, Begin
 * loads a battle with its scene and starts the encounters, and only then can a squad be brought
 * in, because its places are looked up in the loaded scene. Records are preloaded before they are
 * used, and that waiting is done in frames of zero length. After that time passes only through
 * Step, on which Run and RunUntil are built.
 */
#include "tests/combat/Arena.h"
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleClock.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/SquadSpawnLocators.h"
#include "engine/scene/Pattern.h"
#include "model/battle/BattleData.h"
#include "model/battle/RandomManager.h"
#include "model/characters/Character.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "services/SceneLoadingManager.h"
#include "tests/start/EndClient.h"
#include "tools/fight/Fight.h"

// Begin looks this record up by its key "sparring" when no other battle is named, so the two must
// change together.
static constexpr std::string_view SPARRING =
    R"([{"BattleData": "sparring", "_name": "Sparring", "_scene": "world/scenes/FenArena",
    "_squadSizes": [5], "_encounterDirector": "director", "_encounters": [[{"_triggerType": "OnEventComplete"}]]}])";

/// Loading takes none of the game's time.
static void Finish(Task<> job) {
    // There is no limit of frames, so the job must be able to end on empty frames alone.
    while (!job.IsDone())
        Frame::Run(0);
    // Nobody awaits the job, so the last part of an await is done by hand.
    job.await_resume();
}

// A coroutine of its own gives Finish the Task<> that it takes.
static Task<> LoadScene(AssetReference scene) { co_await ServiceLocator::Get<SceneLoadingManager>()->LoadScene(scene); }

Arena::Arena(std::string_view moreRecords) {
    // The services must be started before Populate can fill the three pointers, on which Get,
    // Preload and all the spawning rest.
    Fight::StartServices({SPARRING, moreRecords});
    ServiceLocator::Populate(Records, Units, Encounters);
}

Arena::~Arena() {
    BattleTime::Restart();  // nobody fights on while the client ends
    EndClient();
    Content::Shutdown();
    // Comes last, so that the provider is still set while the client and the content end.
    CommonServiceProvider::Provider = nullptr;
}

// Gathers the assets of the record and of those it leads to in one set, and returns only when that
// set is loaded.
void Arena::Preload(const IPreloadable* record) {
    AssetSet assets;
    for (const IPreloadable* needed : AssetReferenceUtility::GatherPreloadables({record}))
        needed->PopulateAssets(assets);
    Finish(ServiceLocator::Get<AssetManager>()->PreloadAsync(assets, AssetManager::TAG_BATTLE));
}

void Arena::Begin(std::string_view battleId, int seed) {
    const BattleData* battle = Get<BattleData>(battleId);
    Preload(battle);
    Preload(Records->Globals()->_combatGlobals.Data());
    Finish(LoadScene(battle->_scene));
    // Set after the loading, so that each fight begins at the same moment, however long the
    // loading took.
    Time::SetNow(100);
    // Chance is drawn from two sources, and both need the seed for a fight to repeat.
    Random::Default() = Random(seed);
    ServiceLocator::Get<RandomManager>()->Initialize(seed);
    Encounters->Initialize(battle, UnixTimeUtility::Now(), 0, true);
    Encounters->Start();
}

static UnitManager::SpawnUnitParams Member(std::string_view id, int level, int tier) {
    auto character = std::make_shared<Character>();
    character->UnitDataID = id;
    character->CurrentLevel = level;
    character->CurrentTier = tier;
    return {.Character = character};
}

std::vector<Unit*> Arena::HeroSquad(const std::vector<std::string>& ids, int level, int tier, int squadIndex) {
    std::vector<UnitManager::SpawnUnitParams> members;
    for (const std::string& id : ids) {
        Preload(Get<UnitData>(id));
        members.push_back(Member(id, level, tier));
    }
    // Must be asked before the spawning, while the count is still that of the earlier squads: only
    // the first squad brings a main tank. An empty list of ids throws here.
    members.at(0).isMainTank = Units->PlayerUnits().Count() == 0;
    const SquadSpawnLocators* places = nullptr;
    // Looks only at the scene loaded last. If several places fit, the last one counts; if none
    // does, SpawnUnits gets null.
    for (Object* root : Scenes::Loaded().back()->Roots())
        for (const SquadSpawnLocators* side : root->GetAllInChildren<SquadSpawnLocators>())
            if (side->LocatorType() == SquadSpawnLocatorType::PlayerSquad)
                places = side;
    // The answer may hold more slots than there are ids, so only the first ids.size() are used and
    // returned.
    auto slots = Units->SpawnUnits(members, places, squadIndex, true, nullptr);
    for (Unit* unit : std::span(slots).first(ids.size()))
        unit->StateMachine->ChangeToSearching();
    return {slots.begin(), slots.begin() + ptrdiff_t(ids.size())};
}

Unit* Arena::Hero(std::string_view id, Vec3 at, int level, int tier) {
    Unit* hero = HeroSquad({std::string(id)}, level, tier).front();
    // Sets the ground position and the object's own position together, so that the two agree.
    hero->Owner().SetPosition(hero->GroundPosition = at);
    return hero;
}

Unit* Arena::Enemy(std::string_view id, Vec3 at, int level) { return Spawn(id, at, level, false); }

Unit* Arena::Spawn(std::string_view id, Vec3 at, int level, bool playerControlled) {
    UnitData* record = Get<UnitData>(id);
    Preload(record);
    std::vector<UnitWrapperData> entries;
    entries.emplace_back(record, level, 1, std::vector<BuffData*>());
    return Units->SpawnUnits(entries, at, Quat(1, 0, 0, 0), 0, false, {}, nullptr, true, playerControlled, nullptr).at(0);
}

// Hands the same unit back, so that it can be wrapped around the call that spawns it.
Unit* Arena::Passive(Unit* unit) {
    unit->StrategyDriver->ManualControlEnabled = true;
    return unit;
}

void Arena::Step(float seconds) {
    // The battle's clock and the engine's frame must go forward by the same length.
    ServiceLocator::Get<BattleClock>()->StepLength = seconds;
    Frame::Run(seconds);
}

void Arena::Run(float seconds, float step) {
    RunUntil([] { return false; }, seconds, step);
}

bool Arena::RunUntil(const std::function<bool()>& isThere, float seconds, float step) {
    // Counts whole steps, so that no rounding adds up: 30 seconds at 1/30 are 900 steps. The
    // condition is asked before each step and once more after the last, so with 0 seconds it is
    // asked once and nothing moves.
    for (int left = RoundToInt(seconds / step); !isThere(); left--) {
        if (left == 0)
            return false;
        Step(step);
    }
    return true;
}
