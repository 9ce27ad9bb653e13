#pragma once
#include "engine/base/Common.h"
#include "engine/base/OrderedMap.h"
#include <deque>

class BattleEventLog;
class Encounter;
class EncounterDirectorSquad;
class DungeonSection;
class Locator;
class LocatorSet;
class Unit;
class UnitManager;
enum class BattleType : int;
struct BattleData;
struct BuffData;
struct EncounterData;
struct HazardData;
struct LootBoxData;

/// Runs what is scripted in a battle: its encounters one after another, its clock and speed, its named numbers, its loot and log.
/// Lives as long as the client; between battles it has no battle record.
class EncounterManager {
public:
    static constexpr float SLOW_DOWN_TIME_SCALE = 0.2f;
    enum class TimeScaleState { Normal, Slowdown };

    EncounterManager();
    ~EncounterManager();

    Signal<> OnCombatStarted, OnCombatEnded;
    // These two forget their listeners after each battle and phase.
    Signal<Encounter*> OnEncounterStarted;
    Signal<Encounter*, bool> OnEncounterEnded;  // perhaps none; whether it was the last
    Signal<const LootBoxData*> OnLootDropped;
    Signal<const LootBoxData*, Vec3> OnShowLootDrop;
    Signal<const std::string&, int> OnParameterChanged;  // its name in lower case

    Ref<LocatorSet> SceneLocators;
    std::vector<const LootBoxData*> DroppedLoot;

    /// For a battle, or for a further phase of one. `startTime` is by the server's clock. Starts the first encounter.
    void Initialize(const ::BattleData* battleData, double startTime, float battleTime, bool resetBattleLog);
    /// For a dungeon's room. Nothing without a battle.
    std::shared_ptr<Encounter> EnqueueEncounter(const EncounterData* encounter, DungeonSection* section, int difficultyLevel,
                                                std::vector<const BuffData*> additionalBuffs);
    void Start();
    void Update();
    /// In a pause: a limit of real time runs on.
    void FollowWallClock();
    /// Without `timeout` it is a quit, whatever `forceWin` says.
    void ForceEndCombat(bool forceWin, bool timeout);
    /// Keeps what the result is made from: clock, loot, log, and how it ended.
    void Clear();

    const ::BattleData* BattleData() const { return _battleData; }
    /// A campaign's while there is no battle.
    ::BattleType BattleType() const { return _battleType; }
    Encounter* CurrentEncounter() const { return _currentEncounter.get(); }
    const std::deque<std::shared_ptr<Encounter>>& RemainingEncounters() const { return _remainingEncounters; }
    bool ForceQuit() const { return _forceQuit; }
    bool TimeOut() const { return _timeOut; }
    float BattleTime() const { return _battleTime; }
    std::optional<float> CountdownBattleTime() const { return _countdownTime; }
    bool UseUnscaledTimer() const { return _useUnscaledTimer; }
    ::BattleEventLog& BattleEventLog();

    Unit* EncounterDirector() const;
    Unit* PlayerEncounterDirector() const;
    const std::shared_ptr<EncounterDirectorSquad>& PlayerEncounterDirectorSquad() const { return _playerEncounterDirectorSquad; }
    bool IsEncounterDirector(const Unit* unit) const;

    bool IsPaused() const { return _isPaused; }
    void SetPauseState(bool doPause);
    TimeScaleState TimeState() const { return _timeState; }
    void SetSlowdownState(bool doSlowDown);
    float NormalTimeScale() const { return _normalTimeScale; }
    void SetNormalTimeScale(float scale);

    /// Upper and lower case are the same in names.
    void UpdateParameter(const std::string& parameterName, int value);
    /// 0 for one that was never set, and while no encounter runs.
    int GetCurrentEncounterParameter(const std::string& parameterName) const;
    const OrderedMap<std::string, int>& Parameters() const { return _parameters; }

    /// In the current room, or else in the scene. Always the same one of a tag.
    Locator* GetLocatorForEncounter(const std::string& locatorTag) const;
    /// What those get whom an enemy summons: the current room's buffs, or else the battle's.
    std::vector<const BuffData*> EnemyBuffs() const;
    void SpawnHazard(const std::string& locatorTag, const HazardData* hazardData);
    void LootDrop(const LootBoxData* loot, Vec3 worldPos);

private:
    void CreateDirectors();
    void StartNextEncounter();
    float RealTimeLeft() const;
    void UpdateCountdown();
    void UpdateBonusTimer();
    void ApplyTimeScale() const;

    UnitManager* _unitManager = nullptr;
    const ::BattleData* _battleData = nullptr;
    ::BattleType _battleType;
    std::deque<std::shared_ptr<Encounter>> _remainingEncounters;
    std::shared_ptr<Encounter> _currentEncounter;
    Ref<Unit> _encounterDirector, _playerEncounterDirector;
    std::shared_ptr<EncounterDirectorSquad> _playerEncounterDirectorSquad;
    OrderedMap<std::string, int> _parameters;
    std::unique_ptr<::BattleEventLog> _battleEventLog;
    double _battleStartRealTime = 0;
    float _battleTime = 0, _normalTimeScale = 1;
    std::optional<float> _countdownTime;
    TimeScaleState _timeState = TimeScaleState::Normal;
    bool _isActive = false, _isPaused = false, _useUnscaledTimer = false, _forceQuit = false, _timeOut = false;
};
