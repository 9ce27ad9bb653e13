/*
 * Collects the names of mechanisms a battle could use, strikes out those met in the game's records
 * and compares the rest with a list of reasons for leaving them unused. `Expect` fills the shared
 * set `_unused`, `ForEach` walks the records and `Use` erases what it is given, so each `Expect`
 * has to come before the matching `Use`, or it would put the name back. Listener classes are
 * looked up in the text of the world scenes instead.
 */
#include "battle/dungeons/TriggerVolumeEncounterEvent.h"
#include "battle/dungeons/TriggerVolumeWaitForSquadZone.h"
#include "battle/listeners/EncounterParameterListener.h"
#include "engine/base/MemberName.h"
#include "engine/base/Visit.h"
#include "engine/content/Content.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/GodAbilityData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/battle/BattleData.h"
#include "model/units/AIStrategyData.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"
#include "tools/world-page/LeftUnused.h"
#include <set>

/// Whatever a battle can do is done in some battle of the game, so that players meet it and other tests run it.
struct MachineryTest : testing::Test {
    // `records` is already built when this runs and was given its folder directly; the scene
    // search at the end of the test asks `Content` for its paths.
    MachineryTest() { Content::UseFolder(Content::FolderBesideProgram()); }
    ~MachineryTest() override { Content::Shutdown(); }

    /// Calls `use` with each record or part of one that is a T.
    template <class T, class Use> void ForEach(Use use) {
        std::vector<StaticData*> all;
        records->GetAll(all);
        for (const StaticData* record : all) {
            // A record can itself be a T and also contain others, so its parts are visited in
            // either case.
            if (auto* whole = dynamic_cast<const T*>(record))
                use(*whole);
            VisitValues(record->ClassOf(), record, [&](const Type& type, const void* value, const ValuePlace&) {
                // A part held by value matches only if its type is exactly T; those derived from T
                // are found through the pointer branch below.
                if (&type == typeOf<T>)
                    use(*static_cast<const T*>(value));
                else if (type.classOf) {
                    // The callback captures nothing and gets its context through a void pointer,
                    // so `type` and `use` travel in a pair of references. The pair lives on this
                    // stack frame and is used only while `each` runs.
                    std::pair<const Type&, Use&> pointer{type, use};
                    type.each(value, &pointer, [](void* data, const void*, void* element) {
                        auto& [type, use] = *static_cast<std::pair<const Type&, Use&>*>(data);
                        // Here the class of the element itself counts, so a pointer to a base
                        // finds the derived T too. It also means that T needs a `_classTable`,
                        // even where it is only held by value.
                        if (type.classOf(element).Is(T::_classTable))
                            use(*static_cast<const T*>(element));
                    });
                }
            });
        }
    }
    /// Each kind of it, and each name, is expected to be used somewhere.
    template <class Kind> void Expect() {
        for (const auto& [name, value] : NamesOf(Kind{}).Entries)
            _unused.insert(Text(Kind(value)));
    }
    void Expect(std::initializer_list<const char*> names) { _unused.insert(names.begin(), names.end()); }

    template <class Kind>
        requires std::is_enum_v<Kind>
    void Use(Kind kind) {
        _unused.erase(Text(kind));
    }
    /// The name says for what the list is.
    template <class T> void Use(const char* name, const std::vector<T>& list) {
        // An empty list leaves the name in the set, as a mechanism that no record fills.
        if (!list.empty())
            _unused.erase(name);
    }
    // The class name in front keeps members of the same name in two enums apart, since all share
    // one set.
    template <class Kind> static std::string Text(Kind kind) { return std::string(ClassName<Kind>()) + " " + MemberName(kind); }

    GameRecords records;
    std::set<std::string> _unused;
};

TEST_F(MachineryTest, IsUsedWholeOrLeftUnusedForAReason) {
    Expect<EffectType>();
    Expect<CalculationType>();
    ForEach<EffectData>([&](const EffectData& effect) {
        Use(effect._effectType);
        // The calculation type is counted only for stat effects; a value set on another kind of
        // effect doesn't make it used.
        if (effect._effectType == EffectType::Stat)
            Use(effect._calculationType);
    });

    Expect<TargetingType>();
    Expect<TargetingShape>();
    Expect<TellType>();
    ForEach<AbilityPayload>([&](const AbilityPayload& payload) {
        // Targeting counts only where a payload has both of its parts; with either missing, its
        // target type, shape and tell are ignored.
        if (!payload._additionalTargeting || !payload._abilityTargeting)
            return;
        Use(payload._abilityTargeting->_targetType);
        Use(payload._abilityTargeting->_shape);
        Use(payload._abilityTargeting->_tellRenderType);
    });
    Expect<TargetFilter>();
    ForEach<TargetingFilter>([&](const TargetingFilter& filter) { Use(filter._type); });
    Expect<ActiveAbilityAimType>();
    ForEach<ActiveAbilityDataEntry>([&](const ActiveAbilityDataEntry& ability) {
        if (ability.Ability())
            Use(ability._aimType);
    });

    // These names must be spelled the same in `Use` below, or they would stay in the set although
    // the lists are filled.
    Expect({"precast payloads", "start payloads", "tick payloads", "end payloads"});
    ForEach<AbilityData>([&](const AbilityData& ability) {
        Use("precast payloads", ability._abilityPrecastPayloads);
        Use("start payloads", ability._abilityStartPayloads);
        Use("tick payloads", ability._abilityTickPayloads);
        Use("end payloads", ability._abilityEndPayloads);
    });
    Expect<ProjectileTickType>();
    ForEach<ProjectileData>([&](const ProjectileData& projectile) { Use(projectile._tickType); });
    Expect({"a hazard's start", "a hazard's ticks", "a hazard's end", "entering a hazard", "leaving a hazard"});
    ForEach<HazardData>([&](const HazardData& hazard) {
        Use("a hazard's start", hazard._startEffects);
        Use("a hazard's ticks", hazard._tickEffects);
        Use("a hazard's end", hazard._endEffects);
        Use("entering a hazard", hazard._enterEffects);
        Use("leaving a hazard", hazard._exitEffects);
    });

    Expect({"a buff's start", "a buff's ticks", "a buff's end"});
    Expect<TriggerType>();
    Expect<ImmunityType>();
    Expect<UnitCapability>();
    ForEach<BuffData>([&](const BuffData& buff) {
        Use("a buff's start", buff._startEffects);
        Use("a buff's ticks", buff._tickEffects);
        Use("a buff's end", buff._endEffects);
        Use(buff._triggerType);
        for (const ImmunityData& immunity : buff._immunities)
            Use(immunity._immunityType);
        for (UnitCapability capability : buff._preventUnitCapabilities)
            Use(capability);
    });

    Expect<AIStrategy>();
    ForEach<AIStrategyEntry>([&](const AIStrategyEntry& entry) { Use(entry._action); });
    Expect<AbilityUsageConditionType>();
    ForEach<AbilityUsageCondition>([&](const AbilityUsageCondition& condition) { Use(condition._conditionType); });

    Expect<EncounterEventTriggerType>();
    ForEach<EncounterEventData>([&](const EncounterEventData& event) { Use(event._triggerType); });
    Expect<EncounterActionType>();
    Expect<ActionLocatorType>();
    ForEach<EncounterEventAction>([&](const EncounterEventAction& action) {
        Use(action._actionType);
        Use(action._locatorType);
    });

    std::string scenes;
    // The files are joined into one text, and a class counts as used once its name is found in it.
    for (const std::string& path : Content::Paths("world/"))
        scenes += Content::Read(path);
    // Asked for are the listeners that have a `create`, without their base class, and the two
    // trigger volumes, which are compared by address and need no `create` to be included.
    for (const Class* kind : Class::All())
        if ((kind->Is(EncounterParameterListener::_classTable) && kind->create) ||
            kind == &TriggerVolumeEncounterEvent::_classTable || kind == &TriggerVolumeWaitForSquadZone::_classTable)
            if (kind != &EncounterParameterListener::_classTable && scenes.find(kind->name) == std::string::npos)
                _unused.insert(std::string(kind->name));

    for (const std::string& mechanism : _unused)
        EXPECT_TRUE(LEFT_UNUSED.contains(mechanism)) << "no battle uses this: " << mechanism;
    // The other direction keeps the list of reasons current: once a record uses a listed
    // mechanism, `Use` has erased it from the set and this fails until the entry is taken out. A
    // listed name that was never expected fails in the same way.
    for (const auto& [mechanism, reason] : LEFT_UNUSED)
        EXPECT_TRUE(_unused.contains(mechanism)) << "by now a battle uses this: " << mechanism;
}
