#pragma once
#include "combat/units/Unit.h"
#include "model/abilities/TargetingFilter.h"
#include "model/data/Dictionaries.h"
#include "model/net/BattleResult.h"
#include <array>

class SquadSpawnLocators;
enum class EnemyTargetingPriority : int;
struct SkinData;
struct TacticsData;
struct Transform;
struct UnitWrapperData;

/// Knows all units and squads that there are: brings them into the world, lets each take its turn in every step, and answers
/// what is asked about them together.
class UnitManager : public Component {
    OBJECT(UnitManager, Component)
public:
    static constexpr int SQUAD_SLOTS = 5;

    /// One character of a squad.
    struct SpawnUnitParams {
        std::shared_ptr<const ::Character> Character;  // none for an empty slot
        Unit::ModList Mods;
        bool isMainTank = false;
        Unit::BuffList Buffs;
        const AIStrategyData* OverrideAI = nullptr;
    };

    Signal<Unit*> OnUnitAdded, OnUnitRemoved, OnUnitDeath;
    Signal<Unit*, std::shared_ptr<AbilityCommand>> OnAbilityCastStarted;
    Signal<std::shared_ptr<Squad>> OnSquadAdded, OnSquadRemoved, OnSquadMemberAdded;
    Signal<> OnClearAll;

    bool AnyEnemyHasThreat = false, AnyEnemiesAlive = false;
    std::vector<EnemyResult> DefeatedBosses;
    static inline bool Debug_DisableIsOccupied = false;

    /// In the order in which they came. The dead are among them, and the destroyed until the next tick.
    FilterableScope<Unit*> Units() const;
    FilterableScope<Unit*> PlayerUnits() const;
    FilterableScope<std::shared_ptr<Squad>> Squads() const { return _squads; }
    /// How many of each kind have died, by the record's id.
    StringIntDictionary DeathTracker() const;

    /// Twice is as good as once, with all four.
    void RegisterUnit(Unit* unit);
    void DeregisterUnit(Unit* unit);
    void RegisterSquad(std::shared_ptr<Squad> squad);
    void DeregisterSquad(std::shared_ptr<Squad> squad);
    /// Destroys all units, and tells nobody of the single ones.
    void Clear(bool clearTracker);

    /// Lets each squad and each unit have its turn.
    void Tick();
    /// Those of whom a body is left, for whoever asks often. The others stay registered, since the result numbers them.
    const std::vector<std::shared_ptr<Squad>>& SquadsInField() const { return _squadsInField; }

    /// Without a squad, those of one kind form one.
    std::vector<Unit*> SpawnUnits(const std::vector<UnitWrapperData>& units, const std::string& mapLocator,
                                  const std::shared_ptr<Squad>& squad, bool readyForCombat, bool playerControlled);
    /// The first stands at the position, unless `skipCenter`; the others round it.
    std::vector<Unit*> SpawnUnits(const std::vector<UnitWrapperData>& units, Vec3 position, Quat rotation, float lastUnitRadius,
                                  bool skipCenter, std::optional<int> overrideLevel, const std::shared_ptr<Squad>& squad,
                                  bool readyForCombat, bool playerControlled, Unit* summoner);
    /// One squad, slot by slot. They wait without a state until the battle begins.
    std::array<Unit*, SQUAD_SLOTS> SpawnUnits(const std::vector<SpawnUnitParams>& characters,
                                              const SquadSpawnLocators* spawnLocators, int squadIndex, bool isPlayerControlled,
                                              const TacticsData* tactics);
    /// A squad of one.
    Unit* SpawnUnitCharacter(std::shared_ptr<const Character> character, const std::string& locatorName,
                             const AIStrategyData* overrideAI, Unit::BuffList buffs, float scale, bool isPlayerControlled);

    /// A figure that isn't anybody yet. Throws if its template isn't loaded.
    static Unit* Instantiate(const AssetReference& model, Vec3 position, Quat rotation);

    /// Whether somebody stands or walks there whom that side keeps clear of: its own, and for the player's side all characters.
    bool IsOccupied(Vec3 point, bool isPlayerControlled, const Unit* exclude, float pointRadius) const;
    bool IsOccupied(Vec3 point, const Unit* source) const { return IsOccupied(point, source->PlayerControlled, source, 0); }
    /// Whether its whole body would be clear there of all others, its opponents too.
    bool HasRoomFor(const Unit& unit, Vec3 point) const;

    void OnSquadSelectedModeEnabled(const Squad* selectedSquad, bool enable);

    /// Whether the target passes all filters.
    static bool ValidTargetForUnitAbility(const Unit& target, const ICaster& caster, const std::vector<TargetingFilter>& filters);
    static bool ValidTargetForUnitAbilityInRange(const Unit& target, Vec3 originPos, const ICaster& caster, float requiredRange,
                                                 const std::vector<TargetingFilter>& filters);
    /// A charmed caster has changed sides.
    static bool MatchesAffiliation(const Unit& target, const Unit& caster, TargetAffiliation affiliation);
    /// Both answer below 0 when `x` goes first.
    static int SortByRole(const Unit& x, const Unit& y, ClassRoleType role);
    static int SortByNearestPreferedTargets(const Unit& self, const Unit& x, const Unit& y,
                                            const std::vector<Ref<Unit>>& preferedTargets, std::optional<bool> preferBosses);
    /// Nothing if it is all the same.
    static std::optional<bool> PrefersBosses(EnemyTargetingPriority priority);

private:
    EncounterManager& Encounters();
    void RankThreat();
    void CacheOccupants();
    void HandleUnitDeath(Unit* unit);
    void PassOnMainTank();
    void ForwardCastStarted(Unit* unit, std::shared_ptr<AbilityCommand> command);
    void ForwardSquadMemberAdded(std::shared_ptr<Squad> squad);

    Unit* SpawnUnitInternal(const UnitData& record, const SkinData* skin, Vec3 position, Quat rotation);
    Vec3 FindPlaceOnRing(Vec3 center, float ringRadius, float unitRadius, bool playerControlled, float& angle) const;
    Unit* SpawnCharacter(const SpawnUnitParams& entry, const Transform& place, bool isPlayerControlled, float scale);
    Unit::BuffList GetSummonedBuffs(const Unit& summoner, bool playerControlled);
    void FormSquads(const std::vector<Unit*>& units);

    std::vector<Ref<Unit>> _units, _playerUnits;
    std::vector<std::shared_ptr<Squad>> _squads, _squadsInField;
    std::vector<Ref<Unit>> _cachedPlayerUnitForOccupiedCheck, _cachedEnemyUnitForOccupiedCheck;
    OrderedMap<const UnitData*, int> _spawnCounts, _deathTracker;
    EncounterManager* _encounterManager = nullptr;
};
