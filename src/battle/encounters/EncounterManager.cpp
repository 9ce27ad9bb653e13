/*
 * Runs a battle's encounters one after another. Initialize resets the state, makes the directors,
 * queues the encounters and starts the first; Start then lets Update work. Update moves the clocks
 * and the current encounter, reports its end and starts the next until the queue is empty.
 * ForceEndCombat ends the battle early by emptying the queue, and Clear lets go of the battle.
 * Encounters talk back through the parameters, the locators and SpawnHazard.
 */
#include "battle/encounters/EncounterManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TagUtility.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Hazard.h"
#include "combat/clock/BattleTime.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/UnitManager.h"
#include "engine/content/ContentError.h"
#include "engine/device/Device.h"
#include "engine/scene/Pattern.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

static constexpr float FAR_AWAY = 1000;

EncounterManager::EncounterManager()
    : _battleType(::BattleType::Campaign) {}

// Defaulted here, where BattleEventLog is a complete type, as destroying the pointer to it
// requires.
EncounterManager::~EncounterManager() = default;

// Made on first use; later calls return the same log.
BattleEventLog& EncounterManager::BattleEventLog() {
    if (!_battleEventLog)
        _battleEventLog = std::make_unique<::BattleEventLog>(*this);
    return *_battleEventLog;
}

// The order matters: the start time and the battle data must be set before RealTimeLeft,
// CreateDirectors and EnqueueEncounter read them. Without resetBattleLog, the loot and the log of
// before are kept.
void EncounterManager::Initialize(const ::BattleData* battleData, double startTime, float battleTime, bool resetBattleLog) {
    ServiceLocator::Populate(_unitManager);
    BattleTime::Restart();
    if (resetBattleLog) {
        DroppedLoot.clear();
        BattleEventLog().ResetLog();
    }
    _battleStartRealTime = startTime;
    _forceQuit = _timeOut = false;
    _battleTime = battleTime;
    SetSlowdownState(false);
    SetNormalTimeScale(1);

    _battleData = battleData;
    _battleType = BattleUtility::GetBattleType(battleData);
    _useUnscaledTimer = battleData->_timerType == CombatTimerType::RealTimeLimit;
    // Stays empty for a battle without a time limit, and UpdateCountdown then does nothing.
    _countdownTime.reset();
    if (_useUnscaledTimer || battleData->_timerType == CombatTimerType::TimeLimit)
        _countdownTime = _useUnscaledTimer ? RealTimeLeft() : battleData->_timeLimitSeconds;

    // Before the encounters are queued, since each is given the director when it is constructed.
    CreateDirectors();
    for (const EncounterData& encounter : battleData->_encounters)
        EnqueueEncounter(&encounter, nullptr, battleData->_encounterBaseUnitLevel, {});
    // Made before the first encounter starts, as GetLocatorForEncounter falls back on them.
    SceneLocators = Object::Create("Scene Locators")->Add<LocatorSet>();
    SceneLocators->Init(false);

    if (!_remainingEncounters.empty())
        StartNextEncounter();
    else if (!battleData->_allowNoEncountersOnStart) {
        Log::Error("No encounter data found in battle data {0}", battleData->_name);
        // Reported as the last end, but with no encounter: listeners must accept null.
        OnEncounterEnded.Invoke(nullptr, true);
    }
    OnCombatStarted.Invoke();
}

// Makes one director for each side, both from the same model. Without a record or a valid model
// key there are none, and whoever uses them must test for null. A valid model that has not been
// loaded yet throws.
void EncounterManager::CreateDirectors() {
    const UnitData* record = _battleData->_encounterDirector;
    if (!record && !_battleData->_raidAbilities.empty())
        Log::Error("missing encounter director, but need it for raid abilities");
    if (!record || !AssetReferenceUtility::IsValidKey(record->_modelAsset))
        return;
    const Pattern* body = AssetReferenceUtility::LoadedTemplate(record->_modelAsset);
    if (!body)
        throw ContentError(record->_modelAsset.Path + " has not been preloaded");
    auto create = [&](const char* name) {
        Object* director = body->Instantiate(nullptr);
        director->SetPosition(Vec3(FAR_AWAY));
        director->SetName(name);
        return director->GetOrAdd<Unit>();
    };
    _encounterDirector = create("Enemy");
    _encounterDirector->InitEncounterDirector(*_battleData, false, {});
    _playerEncounterDirector = create("Player");
    // Only the player's director gets the raid abilities; the squad below lets the buttons cast
    // through it.
    _playerEncounterDirector->InitEncounterDirector(*_battleData, true,
                                                    {_battleData->_raidAbilities.begin(), _battleData->_raidAbilities.end()});
    _playerEncounterDirectorSquad = std::make_shared<EncounterDirectorSquad>(_playerEncounterDirector.Get());
}

Unit* EncounterManager::EncounterDirector() const { return _encounterDirector.Get(); }
Unit* EncounterManager::PlayerEncounterDirector() const { return _playerEncounterDirector.Get(); }

// The null test comes first, or a null unit would equal a director that was never made.
bool EncounterManager::IsEncounterDirector(const Unit* unit) const {
    return unit && (unit == EncounterDirector() || unit == PlayerEncounterDirector());
}

// Only adds to the end of the queue; starting is left to StartNextEncounter. The queue and the
// caller share ownership of what is returned.
std::shared_ptr<Encounter> EncounterManager::EnqueueEncounter(const EncounterData* encounter, DungeonSection* section,
                                                              int difficultyLevel, std::vector<const BuffData*> additionalBuffs) {
    if (!_battleData) {
        Log::Error("No Battle Data is set, ignoring");
        return nullptr;
    }
    return _remainingEncounters.emplace_back(std::make_shared<Encounter>(*_battleData, *encounter, EncounterDirector(),
                                                                         difficultyLevel, std::move(additionalBuffs), section));
}

// The queue must not be empty. The encounter becomes the current one before it starts, so
// parameters and locators asked for during Start already find it. The local pointer keeps it alive
// should a listener clear the manager.
void EncounterManager::StartNextEncounter() {
    std::shared_ptr<Encounter> encounter = _currentEncounter = _remainingEncounters.front();
    _remainingEncounters.pop_front();
    encounter->Start();
    OnEncounterStarted.Invoke(encounter.get());
}

void EncounterManager::Start() {
    _isActive = true;
    BattleTime::Begin();
}

void EncounterManager::Update() {
    if (!_isActive)
        return;
    // Ticked even while a story is open, unlike the clocks below.
    if (_playerEncounterDirector)
        _playerEncounterDirector->UpdateTick();
    if (!Encounter::IsStoryOpen()) {
        _battleTime += BattleTime::Delta();
        UpdateCountdown();
    }

    std::shared_ptr<Encounter> encounter = _currentEncounter;  // whoever hears of its end may clear everything
    if (encounter) {
        UpdateBonusTimer();
        encounter->Update();
        if (encounter->State != EncounterState::Ended)
            return;
    }
    // Also reached without an encounter, when a battle that has none is forced to end. With two
    // encounters, the first end reports false and the second true.
    if (encounter || _forceQuit || _timeOut) {
        OnEncounterEnded.Invoke(encounter.get(), _remainingEncounters.empty());
        // Asked again after the signal, since a listener may have changed the queue.
        if (_remainingEncounters.empty())
            _isActive = false;
    }
    // Also takes up an encounter that was queued after a battle began with none.
    if (!_remainingEncounters.empty())
        StartNextEncounter();
}

// A limit of 300 seconds, 120 seconds after the start, leaves 180; later it goes below zero. The
// times are subtracted before narrowing, as a float is too coarse for a Unix time in seconds.
float EncounterManager::RealTimeLeft() const {
    return _battleData->_timeLimitSeconds - float(UnixTimeUtility::Now() - _battleStartRealTime);
}

void EncounterManager::UpdateCountdown() {
    if (!_countdownTime)
        return;
    // Real time is worked out anew from the start time, so extra calls do not make it run faster;
    // the other kind loses the battle's delta on each call.
    _countdownTime = _useUnscaledTimer ? RealTimeLeft() : *_countdownTime - BattleTime::Delta();
    if (*_countdownTime > 0)
        return;
    // Set to exactly zero, so that no overshoot is left to read: 0.01 less a delta of 0.02 would
    // be -0.01.
    _countdownTime = 0;
    ForceEndCombat(false, true);
}

void EncounterManager::FollowWallClock() {
    if (_isActive && _useUnscaledTimer)
        UpdateCountdown();
}

// Needs a current encounter. The bonus time runs only while some enemy is wounded but alive:
// health of 0.4 counts, while 1 and 0 do not.
void EncounterManager::UpdateBonusTimer() {
    float& left = _currentEncounter->BonusTimerCountdown;
    auto isWoundedEnemy = [](Unit* unit) {
        return !unit->PlayerControlled && unit->NormalizedHealthRemaining() > 0 && unit->NormalizedHealthRemaining() < 1;
    };
    if (left > 0 && std::ranges::any_of(_unitManager->Units(), isWoundedEnemy))
        left = std::max(0.f, left - BattleTime::Delta());
}

// Does not report the end itself: the next Update does, as long as the manager is active. The
// pause is lifted so that time runs again.
void EncounterManager::ForceEndCombat(bool, bool timeout) {
    _forceQuit = !timeout;
    _timeOut = timeout;
    SetPauseState(false);
    // Emptied before the encounter ends, so that its end is reported as the last and no other
    // starts.
    _remainingEncounters.clear();
    if (std::shared_ptr<Encounter> encounter = _currentEncounter)
        encounter->EndEncounter();
}

// Listeners of OnCombatEnded are called while the directors, the battle data and the current
// encounter are still in place.
void EncounterManager::Clear() {
    SetSlowdownState(false);
    OnCombatEnded.Invoke();
    for (const Ref<Unit>& director : {_encounterDirector, _playerEncounterDirector})
        if (director)
            director->Destroy();
    _encounterDirector = _playerEncounterDirector = nullptr;
    if (SceneLocators)
        SceneLocators->Destroy();
    // Others may still share ownership of the encounter, so letting go of the pointer would not be
    // enough to stop it listening.
    if (_currentEncounter)
        _currentEncounter->CleanUp();
    _battleData = nullptr;
    _battleType = ::BattleType::Campaign;
    _parameters = {};
    _remainingEncounters.clear();
    _isActive = false;
    _currentEncounter = nullptr;
    // These two signals lose their listeners, who must subscribe again for the next battle; the
    // other signals keep theirs here.
    OnEncounterStarted = {};
    OnEncounterEnded = {};
}

// Pause goes before slowdown, and slowdown before the normal scale. Each is stored on its own, so
// a pause lifted during a slowdown returns to the slowdown.
void EncounterManager::ApplyTimeScale() const {
    Time::SetScale(_isPaused ? 0 : _timeState == TimeScaleState::Slowdown ? SLOW_DOWN_TIME_SCALE : _normalTimeScale);
}

void EncounterManager::SetPauseState(bool doPause) {
    _isPaused = doPause;
    Device::SetKeepAwake(!doPause);
    ApplyTimeScale();
}

void EncounterManager::SetSlowdownState(bool doSlowDown) {
    TimeScaleState state = doSlowDown ? TimeScaleState::Slowdown : TimeScaleState::Normal;
    if (std::exchange(_timeState, state) != state)
        ApplyTimeScale();
}

void EncounterManager::SetNormalTimeScale(float scale) {
    _normalTimeScale = scale;
    ApplyTimeScale();
}

// Names are compared in lower case. Setting the value already held tells nobody, which also stops
// events that set the same value over and over; a first value is always reported, even 0. It is
// stored before anyone is told, so they read the new one.
void EncounterManager::UpdateParameter(const std::string& parameterName, int value) {
    const std::string name = TagUtility::Lowered(parameterName);
    if (const int* before = _parameters.Find(name); before && *before == value)
        return;
    _parameters[name] = value;
    if (_currentEncounter)
        _currentEncounter->OnUpdateParameter();
    OnParameterChanged.Invoke(name, value);
}

// Zero without a current encounter, even if the parameter has been set.
int EncounterManager::GetCurrentEncounterParameter(const std::string& parameterName) const {
    return _currentEncounter ? _parameters.Get(TagUtility::Lowered(parameterName)) : 0;
}

// A room's locators replace those of the scene: a tag missing in the room is not looked up in the
// scene. Callers must expect null.
Locator* EncounterManager::GetLocatorForEncounter(const std::string& locatorTag) const {
    LocatorSet* ofRoom = _currentEncounter ? _currentEncounter->DungeonSectionLocators() : nullptr;
    LocatorSet* locators = ofRoom ? ofRoom : SceneLocators.Get();
    Locator* found = nullptr;
    if (locators)
        locators->TryGetRandomLocator(locatorTag, 0, found);
    return found;
}

// An encounter's additional buffs are returned alone, not joined with the battle's; the base buffs
// come only when it has none.
std::vector<const BuffData*> EncounterManager::EnemyBuffs() const {
    if (_currentEncounter && !_currentEncounter->AdditionalBuffs.empty())
        return _currentEncounter->AdditionalBuffs;
    if (!_battleData)
        return {};
    return {_battleData->_encounterBaseBuffs.list.begin(), _battleData->_encounterBaseBuffs.list.end()};
}

// The director is the hazard's source, so there must be one. A tag without a locator spawns
// nothing and logs nothing here.
void EncounterManager::SpawnHazard(const std::string& locatorTag, const HazardData* hazardData) {
    if (!_encounterDirector)
        return Log::Error(
            "can't spawn hazard from encounter manager because encounter director is not created (check EncounterData)");
    if (Locator* locator = GetLocatorForEncounter(locatorTag))
        std::make_shared<Hazard>()->Initialize({.Source = _encounterDirector, .MapLocatorTag = locatorTag}, hazardData,
                                               locator->Position(), nullptr);
}

// Recorded before the signals, so listeners already find it in DroppedLoot.
void EncounterManager::LootDrop(const LootBoxData* loot, Vec3 worldPos) {
    DroppedLoot.push_back(loot);
    OnLootDropped.Invoke(loot);
    OnShowLootDrop.Invoke(loot, worldPos);
}
