/*
 * Plays abilities on a practice ground and holds what happened against their records. An ability's
 * payloads are flattened into promises, a stage of watched units is set around its owner, and
 * after the use the battle is stepped until it is quiet. Each promise is then checked on the
 * witnesses who should have got it, and the bystanders are checked for having been spared. The
 * stage must be set before the use, because a witness notes places and stats when it is made, and
 * cleared before the next one. Other tests let units fight on their own judgement, or look at
 * leaps and bursts alone.
 */
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/abilities/TellUtility.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/effects/StatEffect.h"
#include "combat/movement/UnitCommand.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/LocatorSet.h"
#include "combat/visuals/CombatFeedback.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/base/Visit.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/GodAbilityData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/PushpullAnimationData.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/abilities/PracticeGround.h"
#include <map>
#include <numeric>
#include <set>

namespace {

// Posts start at half of HEALTH, 50000, so that there is room both for healing and for harm.
constexpr int LEVEL = 10, HEALTH = 100000;

/// One entry of what docs/world.md says that an ability does.
struct Promise {
    bool IsForSquad() const {
        return Targeting && std::ranges::count(Targeting->_targetRequirements, TargetAffiliation::SquadmateAlly,
                                               &TargetingFilter::_targetAffiliation);
    }

    bool IsAtFixedPlace() const { return Targeting && Targeting->_targetType == TargetingType::GroundPosWorldSpace; }

    // Points into the record itself, since Witness files amounts under the address of the effect.
    const EffectData* Effect;
    // Null when the payload has none of its own; WhoShouldGet then expects the effect on Target
    // alone.
    const AbilityTargeting* Targeting;
    int Least = 1, Most = 1;  // times
};

// A projectile makes no promise itself: what it carries and sheds is collected in its place. The
// carried payloads count as delivered once, whatever least and most came in with the projectile.
void Collect(const AbilityPayload& payload, std::vector<Promise>& promises, int least = 1, int most = 1) {
    if (payload._abilityEffect->_effectType != EffectType::Projectile)
        return promises.push_back({payload._abilityEffect.get(), AbilityUtils::OwnTargeting(payload), least, most});
    for (const ProjectileData* projectile : payload._abilityEffect->_projectiles.list) {
        // Without this test, a projectile that carries its own effect would be collected without
        // end.
        for (const AbilityPayload& carried : projectile->_payloads)
            if (carried._abilityEffect != payload._abilityEffect)  // a leap is like the one before
                Collect(carried, promises);
        for (const AbilityPayload& shed : projectile->_tickPayloads)  // as often as it flies by
            Collect(shed, promises, 1, 4);
    }
}

/// How often a cast delivers that one.
int TimesOf(const AbilityPayload& payload, const AbilityData& data) {
    // The payload is known by its address, so it must be the record's own and not a copy. A tick
    // payload of an ability that lasts 3 seconds at a rate of 0.5 comes 6 times; a payload that
    // isn't a tick comes once.
    const bool isTick = std::ranges::any_of(data._abilityTickPayloads, [&](auto& tick) { return &tick == &payload; });
    return isTick ? int(data._abilityDuration / data._tickRate) : 1;
}

/// All that befell one unit.
struct Witness : Referable {
    // Notes the place and the highest value of each stat at once, so it must be made after the
    // unit has been put in its place and before anything is done to it.
    explicit Witness(Unit* unit)
        : Who(unit)
        , StoodAt(unit->Position()) {
        for (const auto& [type, stat] : unit->Stats.Stats())
            StatsBefore[type] = stat->Max();
        unit->OnRecieveHpStatEffect.AddListener(this, &Witness::OnHitPoints);
        unit->Buffs->OnBuffAdded.AddListener(this, &Witness::OnBuff);
    }
    // One entry for each hit, so the length of the list is the number of times the effect arrived.
    void OnHitPoints(const StatEffect& effect, float amount) { Amounts[&effect.EffectData].push_back(amount); }
    void OnBuff(std::shared_ptr<Buff> buff) { Buffs.insert(buff->Data()); }
    // Must be called once in each step of Arena::STEP, because it adds that much time for each
    // buff it finds. Two buffs of the same record at once would count double. The stats are read
    // while the buff is on, since they are back to normal by the time of the checks.
    void Look() {
        if (!Who)
            return;
        for (const auto& buff : Who->Buffs->Buffs()) {
            Seconds[buff->Data()] += Arena::STEP;
            for (const StatModifier& modifier : buff->Data()->_statModifiers)
                StatsBuffed[modifier.StatType] = Who->Stats.Max(modifier.StatType);
        }
    }

    // The unit may be gone before the checks, as after a despawn, so this is tested before it is
    // used.
    Ref<Unit> Who;
    Vec3 StoodAt;
    std::map<const EffectData*, std::vector<float>> Amounts;
    std::set<const BuffData*> Buffs;
    std::map<const BuffData*, float> Seconds;
    // StatsBuffed keeps the last value seen under a buff, and has entries only for stats that a
    // buff changes.
    std::map<StatType, int> StatsBefore, StatsBuffed;
};

/// Has each ability of the catalogue used once, among posts, and holds what befell them against its record. Nobody lands a
/// critical hit or resists by chance.
struct AbilityCatalogueTest : PracticeGround {
    AbilityCatalogueTest() {
        CombatGlobalsData& rules = *Records->Globals()->_combatGlobals;
        // These are written into the loaded record itself, and so hold for the whole test.
        rules._critRatingLevelDifferenceMultiplier = 0;
        rules._critChanceBaseValue = -1;
        rules._debuffResistanceBaseValue = rules._debuffResistanceRatingDivider;
        // Gathers each ability whose cast has begun, also those that another ability sets off.
        Units->OnAbilityCastStarted.AddListener(
            [this](Unit*, const std::shared_ptr<AbilityCommand>& cast) { Tried.insert(cast->Ability->Data()->_guid); });
        ServiceLocator::Get<CombatFeedback>()->OnConversation.AddListener(
            [this](const std::string& tag, Unit*) { Conversations.insert(tag); });
        ServiceLocator::Get<CombatFeedback>()->OnFlinch.AddListener([this](Unit*, Unit* who) { Flinched.insert(who); });
        // Goes through the whole catalogue beforehand, so that a place exists for each locator
        // that a payload names.
        for (const AbilityData* ability : All<AbilityData>())
            for (const AbilityPayload* payload : AbilityUtils::AllPayloads(*ability)) {
                AddPlace(payload->_abilityEffect->_moveToPositionLocator);
                if (payload->_abilityTargeting)
                    AddPlace(payload->_abilityTargeting->_mapLocatorTag);
            }
        // Comes after the loop, so that all the new places are there when the locators are set up.
        Encounters->SceneLocators->Init(false);
    }

    /// Of those that an ability names, on the map of its own battle. They are all where its target stands.
    void AddPlace(const std::string& tag) {
        // An empty tag means that no place is named. A tag that is named twice gets two objects,
        // which does no harm to the checks, since SetStage puts all places on one spot.
        if (!tag.empty())
            Places.emplace_back(Object::Create(tag))->Add<Locator>()->_tag = tag;
    }

    template <class T> std::vector<T*> All() {
        std::vector<T*> all;
        Records->Get(all);
        return all;
    }

    // Each witness is held by pointer, so the reference stays good while the list grows. It ends
    // with ClearStage.
    Witness& Watch(Unit* unit) { return *Witnesses.emplace_back(std::make_unique<Witness>(unit)); }

    // The new maximum must be set first, so that half of it is a value the stat can take.
    Witness& Wounded(Vec3 at, bool playerControlled) {
        Unit* post = Post(at, playerControlled);
        SetStat(post, StatType::HitPoints, HEALTH);
        post->HitPointsStat()->SetCurrent(HEALTH / 2);
        return Watch(post);
    }

    /// With that ability at that level, and only the stars that it needs.
    Unit* Master(const UnitData& hero, const IUnlockableAbility* entry, int level) {
        auto character = std::make_shared<Character>();
        character->UnitDataID = hero._guid;
        character->CurrentLevel = LEVEL;
        // The tier is raised to what the entry asks for, or stays at 1 without an entry.
        character->CurrentTier = entry ? std::max(1, entry->MinTier()) : 1;
        if (entry)
            character->AbilityUpgrades[entry->Ability()->_guid] = level;
        Preload(&hero);
        Unit* unit = Passive(Units->SpawnUnitCharacter(character, "player", nullptr, {}, 1, true));
        unit->IsMainTank = true;  // or he would wait for one
        unit->StateMachine->ChangeToSearching();
        return unit;
    }

    /// Some sleep until they are hit.
    void Wake(Unit* unit) {
        // Three steps, in which buffs that come with the spawning can arrive.
        Run(0.1f);
        // Such a sleep is known by its trigger, the loss of shield points. The loop walks a list
        // made from the unit's buffs, because RemoveBuff changes the unit's own.
        for (const auto& buff : BuffSimulation::BuffList(unit->Buffs->Buffs()))
            if (buff->Data()->_triggerType == TriggerType::OnShieldPointsDecremented)
                unit->Buffs->RemoveBuff(buff);
    }

    bool Promises(EffectType type) const {
        return std::ranges::any_of(Promised, [&](const Promise& promise) { return promise.Effect->_effectType == type; });
    }

    /// The target stands a little out of reach, so that its owner must go there first.
    void SetStage(Unit* owner, const AbilityData& data, const AbilityLevelData& level) {
        // Only the address is kept, so the caller must hold the values until CheckAndClear is
        // done.
        Level = &level;
        Promised.clear();
        // Least and most are the same here, so an ability's own ticks must come in their exact
        // number.
        for (const AbilityPayload* payload : AbilityUtils::AllPayloads(data))
            Collect(*payload, Promised, TimesOf(*payload, data), TimesOf(*payload, data));
        const bool forSquad = std::ranges::any_of(Promised, &Promise::IsForSquad);
        // An ability counts as helping if any payload is for the squad or if it targets allies
        // itself. This decides the side on which Target and Bystander stand.
        const bool side = owner->PlayerControlled, helps = forSquad || Ability(&data, side, 1, true).TargetsAllies;
        // An encounter director stays where the battle has put it.
        if (!Encounters->IsEncounterDirector(owner))
            Move(owner, {-7, 0, 0});
        // The owner stands at -7. A range of 6 puts the target 7 away, at 0; a range of 0 gives
        // 2.5 and a range of 20 gives 10, which still leaves Bystander well apart from the target.
        Vec3 aim(-7 + std::clamp(data._aimTargetRange + 1, 2.5f, 10.f), 0, 0);
        // Some shapes need another spot. For a rectangle fixed on the map, the target goes 1.2
        // into it along its own direction. For one that begins at a distance, it goes 2 beyond
        // that: a start of 5 puts it at 0.
        for (const Promise& promise : Promised)
            if (promise.IsAtFixedPlace() && promise.Targeting->_shape == TargetingShape::Rectangle)
                aim = promise.Targeting->_offset + TurnedAboutUp({0, 0, 1.2f}, promise.Targeting->_forwardAngleOffset);
            else if (promise.Targeting && promise.Targeting->_abilityStartDistance > 0)
                aim.x = -7 + promise.Targeting->_abilityStartDistance + 2;
        // With a spared radius of 3 the places stand 5 from the target, which is so 2 outside that
        // radius. With none they stand on the target.
        float spared = 0;  // about a place
        for (const Promise& promise : Promised)
            if (promise.Targeting && promise.Targeting->_targetType == TargetingType::GroundPosFromMapLocator)
                spared = promise.Targeting->_abilityStartDistance;
        for (Object* place : Places)
            place->SetPosition(aim - Vec3(spared > 0 ? spared + 2 : 0, 0, 0));
        // Some abilities may be used only by an owner below a share of his health. He is set to
        // half of that share: a limit of 0.5 and a maximum of 1000 give 250.
        for (const AbilityUsageCondition& condition : data._conditions.list)
            if (condition._conditionType == AbilityUsageConditionType::Stat && condition._condition == Condition::LessThan)
                owner->HitPointsStat()->SetCurrent(int(float(owner->HitPointsStat()->Max()) * condition._percentage / 2));
        // Watched only now, so that his move to the starting place isn't counted as an effect.
        Owner = &Watch(owner);
        // The sides follow from helps == side. A hero who heals gets a target that is player
        // controlled and one who harms gets an enemy, while an enemy who harms gets a player
        // controlled one. Other is the reverse of it.
        Target = &Wounded(aim, helps == side);
        Bystander = &Wounded({7, 0, 1}, helps == side);
        Other = &Wounded(aim + Vec3(0.4f, 0, 1.1f), helps != side);
        // Other bears each tag that a payload asks for, so that one meant for an ally of a certain
        // kind finds such an ally.
        for (const Promise& promise : Promised)
            if (promise.Targeting)
                for (const TargetingFilter& filter : promise.Targeting->_targetRequirements)
                    if (filter._type == TargetFilter::HasTag)
                        Other->Who->Tags.push_back(filter._tag);
        // Some abilities work only on a target that already bears a buff of the owner's, so it is
        // given by hand with him as its source.
        for (const TargetingFilter& filter : data._targetRequirements)
            if (filter._type == TargetFilter::HasBuffFromSource)
                Target->Who->ReceiveBuffEffect(*filter._buffData, {.Source = owner, .Target = Target->Who});
        // The squad filter counts squadmates only, and the target was spawned apart from the
        // owner.
        if (forSquad)
            owner->Squad()->AddNewUnit(Target->Who.Get());
        if (Promises(EffectType::Resurrect)) {
            Fallen = Passive(Hero("durgan", {0, 0, -2}));
            Fallen->Die();
        }
        // There must be something to remove. The debuff comes from Target, which is on the
        // opposite side to Other.
        if (Promises(EffectType::Cleanse))
            Other->Who->ReceiveBuffEffect(*Get<BuffData>("slowed"), {.Source = Target->Who, .Target = Other->Who});
        if (Promises(EffectType::Execute))
            Target->Who->HitPointsStat()->SetCurrent(HEALTH / 20);
        // Such an amount is reckoned from what Target suffers. At half health its owner has room
        // to be healed by it.
        for (const Promise& promise : Promised)
            if (promise.Effect->_calculationType == CalculationType::FromCurrentContext)
                owner->HitPointsStat()->SetCurrent(owner->HitPointsStat()->Max() / 2);
        // Counted last, when all posts are there, so that only units which come later raise the
        // number.
        UnitsBefore = Units->Units().Count();
    }

    /// As the player would order it, or as the unit's own judgement would.
    void Use(Unit* owner, const std::shared_ptr<Ability>& ability) {
        // As a fresh owner may start with a cooldown. A failed ASSERT leaves only this method, so
        // TryKit still checks and clears the stage.
        ability->AbilityInfo.SetCooldown(0);
        std::vector<TargetRef> targets;
        if (ability->RequiresTargets())
            targets.emplace_back(Target->Who);
        if (ability == owner->ActiveAbility) {
            ASSERT_TRUE(owner->AttemptActiveAbility(false, targets));
        } else if (ability == owner->EpicAbility) {
            ASSERT_TRUE(owner->AttemptEpicAbility(false, targets));
        } else {
            // The unit judges for itself here, so the only living target of that side must be
            // Target. Bystander gets its health back at once, because an effect on a whole side is
            // expected to reach it too.
            Bystander->Who->HitPointsStat()->SetCurrent(0);  // or it might be chosen
            ASSERT_TRUE(owner->StrategyDriver->TryExecuteAbility(ability, false, true));
            Bystander->Who->HitPointsStat()->SetCurrent(HEALTH / 2);
        }
    }

    void WatchItHappen() {
        // Ends after 1.2 seconds in which nothing went on, or after 20 in all. Each sign of
        // activity sets the quiet time back to 0. An aura that doesn't end is an active hazard all
        // the while, so it takes the full 20 seconds and is still there to be checked.
        for (float quiet = 0, waited = 0; quiet < 1.2f && waited < 20; waited += STEP) {
            Step();
            bool isBusy = !ServiceLocator::Get<HazardManager>()->ActiveHazards().empty();
            // The owner may be gone by now, as after his last ability.
            if (const Unit* owner = Owner->Who.Get())
                isBusy = isBusy || owner->CastingState()->Command() || owner->StrategyDriver->CurrentCommand ||
                         !owner->StrategyDriver->CommandQueue.empty();
            for (const auto& witness : Witnesses) {
                witness->Look();
                // A buff with no remaining duration to report doesn't hold up the end.
                if (witness->Who)
                    for (const auto& buff : witness->Who->Buffs->Buffs())
                        isBusy = isBusy || buff->DurationRemaining();
            }
            quiet = isBusy ? 0 : quiet + STEP;
            // The peak is kept, since summoned units may be gone again by the end.
            MostUnits = std::max(MostUnits, Units->Units().Count());
        }
    }

    // The order of the cases matters: shapes on the ground are settled first, then the owner, then
    // his squad, and only then does the affiliation decide.
    std::vector<Witness*> WhoShouldGet(const Promise& promise) {
        const AbilityTargeting* targeting = promise.Targeting;
        // A shape at a fixed place may be large enough to reach Bystander, so the geometry is
        // asked.
        if (promise.IsAtFixedPlace() &&
            TellUtility::Touches(*Owner->Who, *targeting, {}, 0, {}, Bystander->Who->Position(), Bystander->Who->Radius()))
            return {Target, Bystander};
        // A shape on the ground is aimed at Target, and Bystander is too far off for it.
        if (!targeting || AbilityUtils::IsGroundTargeting(*targeting))
            return {Target};
        if (targeting->_targetType == TargetingType::Self)
            return {Owner};
        if (promise.IsForSquad())
            return {Owner, Target};
        // A payload may serve the side opposite to the target's, as when a blow also heals the
        // allies near it. Other stands there for that side. The record needs at least one
        // requirement to get here, or at(0) throws.
        if (UnitManager::MatchesAffiliation(*Other->Who, *Owner->Who, targeting->_targetRequirements.at(0)._targetAffiliation))
            return {Other};
        // What chooses units by their side, without a place, is expected on both.
        return {Target, Bystander};
    }

    // Positive amounts heal and negative ones harm. The level's delta and the factor scale each
    // kind of amount.
    float AmountOf(const EffectData& effect, float factor) {
        StatSimulation& stats = Owner->Who->Stats;
        const float value = effect._effectValue * Level->_statValueDelta * factor;
        // Holds for posts, whose maximum is HEALTH; 0.1 gives 10000.
        if (effect._calculationType == CalculationType::PercentageOfMax)
            return value * HEALTH;
        // Posts stand at half of their health when they are hit.
        if (effect._calculationType == CalculationType::PercentageOfCurrent)
            return value * HEALTH / 2;
        if (effect._calculationType == CalculationType::FixedAmount)
            return value;
        // Sums up all that Target got. Harm is negative, so a value of -0.5 after a loss of 300
        // heals for 150.
        if (effect._calculationType == CalculationType::FromCurrentContext) {
            float taken = 0;
            for (const auto& [cause, amounts] : Target->Amounts)
                taken = std::accumulate(amounts.begin(), amounts.end(), taken);
            return value * taken;
        }
        if (value > 0)
            return value * float(stats.Current(StatType::HealPower));
        // Ratings are in thousandths. With a value of -1.5, a sure critical hit rated 500 and 200
        // as the greater of the two powers, the amount is -1.5 * 1.5 * 200 = -450. Healing has no
        // such bonus here.
        const float critical = effect._critType == CritType::Always ? float(stats.Current(StatType::CritDamageRating)) / 1000 : 0;
        return value * (1 + critical) *
               float(std::max(stats.Current(StatType::PhysicalPower), stats.Current(StatType::MagicalPower)));
    }

    void ExpectAmounts(Witness& witness, const EffectData& effect, int least, int most, float factor = 1) {
        // The lookup leaves an empty list for a witness who got nothing. So contains() tells
        // something only about witnesses who haven't been through here for that effect.
        const std::vector<float>& amounts = witness.Amounts[&effect];
        EXPECT_GE(int(amounts.size()), least);
        EXPECT_LE(int(amounts.size()), most);
        // Without this an owner with no power would pass, as zero is what would be expected of
        // him.
        EXPECT_GE(std::abs(AmountOf(effect, factor)), 1) << "its owner has no power for it";
        for (float amount : amounts)
            EXPECT_NEAR(amount, std::max(AmountOf(effect, factor), -HEALTH / 2.f), 2);  // nobody loses more than he has
    }

    /// Ticks come a frame late each, so the last may fall after the end.
    void ExpectTicks(Witness& witness, const std::vector<EffectData>& effects, float duration, float rate, float factor) {
        // A duration of 6 at a rate of 2 allows 2 or 3 ticks. Effects of other types aren't
        // counted; it is enough that their buffs arrived.
        for (const EffectData& effect : effects)
            if (effect._effectType == EffectType::Stat)
                ExpectAmounts(witness, effect, int(duration / rate) - 1, int(duration / rate), factor);
            else
                for (const BuffData* buff : effect._buffs.list)
                    EXPECT_TRUE(witness.Buffs.contains(buff)) << buff->_guid;
    }

    void ExpectBuff(Witness& witness, const BuffData& buff) {
        // Leaves the method at once, since without the buff no time or stat was noted and each
        // check below would fail as well.
        ASSERT_TRUE(witness.Buffs.contains(&buff)) << buff._guid;
        // A duration of 0 sets no end that could be measured. The tolerance is three steps.
        if (buff._duration > 0)
            EXPECT_NEAR(witness.Seconds[&buff], buff._duration, 0.1f) << buff._guid;
        for (const StatModifier& modifier : buff._statModifiers) {
            // A level's override, unless it is 0, takes the place of the value in each modifier.
            const float value = Level->_buffStatModifierOverride != 0 ? Level->_buffStatModifierOverride : modifier.Value;
            const float before = float(witness.StatsBefore[modifier.StatType]);
            const int buffed = witness.StatsBuffed[modifier.StatType];
            const float base = float(witness.Who->Stats.Stat(modifier.StatType)->MaxBase());
            // A multiplier works on the base and not on the total: with a base of 200 that other
            // things have raised to 260, 1.2 gives 260 + 200 * 0.2 = 300. An additive 50 gives
            // 310. Stats are whole numbers, hence the tolerance of about one.
            EXPECT_NEAR(buffed, before + (modifier.ModifierType == StatModifierType::Additive ? value : base * (value - 1)),
                        1.01f);
            // A multiplier can't change a stat that a post has none of. The owner isn't excused: a
            // buff that does nothing for him fails.
            const bool postLacksIt =
                &witness != Owner && before == 0 && modifier.ModifierType == StatModifierType::Multiplicative;
            if (!postLacksIt)
                EXPECT_NE(buffed, before) << MemberName(modifier.StatType);
        }
        // Ticks of a buff are scaled by the owner's rating in thousandths, so 1200 makes them 1.2
        // times as strong.
        const float burn = float(Owner->Who->Stats.Current(StatType::BuffDamageMultiplierRating)) / 1000;
        ExpectTicks(witness, buff._tickEffects, buff._duration, buff._tickRate, burn);
    }

    void Expect(Witness& witness, const EffectData& effect, int least = 1, int most = 1) {
        // Must come first, because the unit may no longer exist and the line below this block
        // needs it.
        if (effect._effectType == EffectType::Despawn) {
            EXPECT_FALSE(witness.Who && witness.Who->IsAlive());
            return;
        }
        Unit& unit = *witness.Who;
        switch (effect._effectType) {
        case EffectType::Nothing: return;
        case EffectType::Stat: return ExpectAmounts(witness, effect, least, most);
        // Asks only whether the parameter exists, not for its value.
        case EffectType::EventParameter: EXPECT_TRUE(Encounters->Parameters().Find(effect._eventParameter)); return;
        case EffectType::Aura:
            // The aura must still be active at the end and be attached to this very unit.
            for (const HazardData* aura : effect._hazards.list)
                EXPECT_TRUE(std::ranges::any_of(ServiceLocator::Get<HazardManager>()->ActiveHazards(), [&](auto& hazard) {
                    return hazard->Data() == aura && hazard->AttachToTarget() == &unit;
                }));
            return;
        case EffectType::Buff:
            for (const BuffData* buff : effect._buffs.list)
                ExpectBuff(witness, *buff);
            return;
        case EffectType::Hazard:
            for (const HazardData* hazard : effect._hazards.list) {
                // The factor is 1, as the owner's multiplier for buffs isn't applied to hazards.
                ExpectTicks(witness, hazard->_tickEffects, hazard->_duration, hazard->_tickRate, 1);
                for (const EffectData& onEntering : hazard->_enterEffects)
                    Expect(witness, onEntering);
                // Other stands next to the target and so within reach of most hazards laid there,
                // which makes it the one to show a wrong side.
                for (const EffectData& tick : hazard->_tickEffects)
                    EXPECT_FALSE(Other->Amounts.contains(&tick)) << "it acts on the wrong side";
            }
            return;
        case EffectType::PushPull: {
            const PushpullAnimationData& push = *effect._pushPullAnimationData;
            // A push along a direction of the world has nothing to do with the owner, so only the
            // way covered is measured.
            if (push._useWorldSpacePushDirection) {
                EXPECT_NEAR(FlatDistance(witness.StoodAt, unit.Position()), push._distance, 0.6f);
                return;
            }
            // Both distances are taken from where the owner stands at the end. From 7 away, a push
            // of 4 ends at 11; a pull of -10 would end at -3 but stops at the stop radius.
            const Vec3 from = Owner->Who->Position();
            const float before = FlatDistance(from, witness.StoodAt), now = FlatDistance(from, unit.Position());
            EXPECT_NEAR(now, std::max(before + push._distance, push._stopRadius), 0.6f);
            return;
        }
        case EffectType::Summon:
            EXPECT_EQ(MostUnits - UnitsBefore, int(effect._spawnUnitList._unitList.size()));
            // The last unit in the list is taken for a summoned one, which must be on its owner's
            // side.
            EXPECT_EQ(Units->Units().Values().back()->PlayerControlled, Owner->Who->PlayerControlled);
            return;
        case EffectType::Taunt:
            EXPECT_EQ(unit.ThreatTable->HighestThreatTarget(), Owner->Who.Get());
            EXPECT_GE(unit.ThreatTable->HighestThreatValue(), effect._tauntThreatSurplus);
            return;
        // The debuff was put on by SetStage. If it was removed in time, its seconds stay below 2.
        case EffectType::Cleanse: EXPECT_LT(witness.Seconds[Get<BuffData>("slowed")], 2); return;
        case EffectType::Resurrect: EXPECT_TRUE(Fallen->IsAlive()); return;
        case EffectType::Execute: EXPECT_FALSE(unit.IsAlive()); return;
        case EffectType::RemoveAura:
            for (const auto& hazard : ServiceLocator::Get<HazardManager>()->ActiveHazards())
                EXPECT_NE(hazard->AttachToTarget(), &unit);
            return;
        case EffectType::FormChange: EXPECT_EQ(unit.UnitForm, effect._unitForm); return;
        case EffectType::UseAbility: EXPECT_TRUE(Tried.contains(effect._chainAbility->_guid)); return;
        case EffectType::Flinch: EXPECT_TRUE(Flinched.contains(&unit)); return;
        case EffectType::StartConversation: EXPECT_TRUE(Conversations.contains(effect._tag)) << effect._tag; return;
        // Any of the places will do, as SetStage has put them all on one spot.
        case EffectType::MoveToMapLocator: EXPECT_TRUE(IsNear(unit.Position(), Places.at(0)->Position(), 0.6f)); return;
        case EffectType::MoveToLocalOffset: EXPECT_GT(FlatDistance(unit.Position(), witness.StoodAt), 0.2f); return;
        case EffectType::MoveToAimingTarget: EXPECT_LT(unit.DistanceToTarget(*Target->Who), 1.5f); return;
        // An effect type new to the catalogue needs a case of its own above, or its abilities fail
        // here.
        default: FAIL() << "nothing here looks at an effect of the type " << MemberName(effect._effectType);
        }
    }

    /// Whether it waits for one. Each of a boss's phases is a number that his battle sets, or a form of his.
    bool EnterPhaseOf(const Ability& ability, Unit& owner) {
        bool waits = false;
        for (const AbilityUsageCondition& condition : ability.Conditions())
            if (condition._conditionType == AbilityUsageConditionType::EncounterParameter) {
                // Called anew in each step while an ability waits, so the parameter is set only
                // when it differs; otherwise it would be updated every frame.
                if (Encounters->GetCurrentEncounterParameter(condition._encounterParameter) != condition._encounterParameterValue)
                    Encounters->UpdateParameter(condition._encounterParameter, condition._encounterParameterValue);
                waits = true;
            } else if (condition._conditionType == AbilityUsageConditionType::UnitForm) {
                owner.UnitForm = condition._formName;
                waits = true;
            }
        // True also when the phase had been entered before: it tells that the ability depends on
        // one.
        return waits;
    }

    void CheckAndClear(const AbilityData& data) {
        WatchItHappen();
        // An ability without promises would otherwise pass with nothing checked.
        EXPECT_FALSE(Promised.empty());
        for (const Promise& promise : Promised) {
            SCOPED_TRACE(MemberName(promise.Effect->_effectType));
            const std::vector<Witness*> chosen = WhoShouldGet(promise);
            for (Witness* witness : chosen)
                Expect(*witness, *promise.Effect, promise.Least, promise.Most);
            // Who isn't meant to get an effect must be free of it. The owner isn't looked at here,
            // nor is Target.
            for (Witness* spared : {Bystander, Other})
                if (!std::ranges::count(chosen, spared)) {
                    EXPECT_FALSE(spared->Amounts.contains(promise.Effect));
                    for (const BuffData* buff : promise.Effect->_buffs.list)
                        EXPECT_FALSE(spared->Buffs.contains(buff));
                }
        }
        // Passive abilities and those of the fallen may come without the start of a cast, so they
        // are entered by hand.
        Tried.insert(data._guid);
        ClearStage();
    }

    void ClearStage() {
        // From here until the next SetStage the pointers Owner, Target, Bystander and Other lead
        // nowhere.
        Witnesses.clear();
        Flinched.clear();
        MostUnits = 0;
        ServiceLocator::Get<HazardManager>()->Clear();
        ServiceLocator::Get<ProjectileManager>()->Clear();
        // The directors belong to the running encounter and are needed by later abilities, so they
        // stay.
        for (Unit* unit : Units->Units())
            if (!Encounters->IsEncounterDirector(unit))
                unit->Destroy();
        // A step passes before the wait for the visual effects, which may take 5 seconds to end.
        // One that lasts longer is reported, as it would stay on into the stages after it.
        Step();
        EXPECT_TRUE(RunUntil([] { return ServiceLocator::Get<TemplatePoolManager>()->NumFX() == 0; }, 5))
            << "an effect never ends";
    }

    // The owner is made in here, so that each ability starts with a fresh one and its spawning
    // falls under the trace.
    void TryKit(const std::function<Unit*()>& makeOwner, const AbilityData& data, const AbilityLevelData& level = {}) {
        SCOPED_TRACE(data._guid);
        Unit* owner = makeOwner();
        Wake(owner);
        // What he does on arriving must be over before the stage is set, or it would be taken for
        // the ability's work.
        RunUntil([&] { return owner->StrategyDriver->CommandQueue.empty() && !owner->CastingState()->Command(); });
        std::vector<std::shared_ptr<Ability>> kit = owner->Abilities();
        // Either of the two may be null, which is why the search tests each entry before it reads
        // the record.
        kit.insert(kit.end(), {owner->ActiveAbility, owner->EpicAbility});
        auto found = std::ranges::find_if(kit, [&](const auto& ability) { return ability && ability->Data() == &data; });
        ASSERT_NE(found, kit.end());
        SetStage(owner, data, level);
        Use(owner, *found);
        CheckAndClear(data);
    }

    void TryUnlockable(const UnitData& hero, const IUnlockableAbility& entry, bool isPassive) {
        const AbilityLevelData first;
        // Level 0 is the ability without upgrades and takes default values; level n takes entry n
        // - 1. With three entries there are four rounds, and the last reads LevelData()[2]. The
        // record itself is asked for anew at each level, as it may be another one.
        for (int level = 0; level <= int(entry.LevelData().size()); level++) {
            const AbilityData& data = *CharacterUtils::GetAbilityAtLevel(&entry, level);
            const AbilityLevelData& values = level ? entry.LevelData()[size_t(level - 1)] : first;
            SCOPED_TRACE(data._guid + " at level " + std::to_string(level));
            // Nobody orders a passive ability. The stage is set right after the spawning, without
            // the steps of Wake, so that the witnesses are there before the battle moves on.
            if (isPassive) {
                SetStage(Master(hero, &entry, level), data, values);
                CheckAndClear(data);
            } else
                TryKit([&] { return Master(hero, &entry, level); }, data, values);
        }
    }

    // A tag among the requirements marks a payload that is for units of one kind.
    static bool IsForOneAllyAlone(const AbilityPayload* payload) {
        const AbilityTargeting* own = AbilityUtils::OwnTargeting(*payload);
        return own && std::ranges::count(own->_targetRequirements, TargetFilter::HasTag, &TargetingFilter::_type);
    }

    /// What it does as it falls. An ally of one kind only isn't here to get it.
    void TryLast(const UnitData& record) {
        const AbilityData* last = record._deathAbility;
        if (!last)
            return;
        SCOPED_TRACE(last->_guid);
        const AbilityLevelData first;
        // One such payload is enough to leave out the stage and the checks; the ability is then
        // only set off.
        const bool isForNobodyHere = std::ranges::any_of(AbilityUtils::AllPayloads(*last), IsForOneAllyAlone);
        Unit* owner = Passive(Enemy(record._guid, {-5, 0, 0}, LEVEL));
        if (!isForNobodyHere)
            SetStage(owner, *last, first);
        // The stage must be ready before he falls, as the ability comes with his death.
        owner->HitPointsStat()->SetCurrent(0);
        owner->AttemptDeath();
        if (!isForNobodyHere)
            return CheckAndClear(*last);
        // The outcome isn't looked at here. If the cast doesn't begin, the guid is missing from
        // Tried and the end of the test reports it.
        RunUntil([&] { return Tried.contains(last->_guid); }, 2);
        ClearStage();
    }

    void TryAllOf(const UnitData& owner) {
        TryLast(owner);
        // Null for a class that isn't a hero's. Such a unit is spawned as an enemy and has no
        // unlockable abilities to try.
        auto* heroClass = dynamic_cast<const CharacterClassData*>(owner._class.Data());
        for (const AbilityData* data : owner._class->_abilities)
            TryKit([&] { return heroClass ? Master(owner, nullptr, 0) : Passive(Enemy(owner._guid, {-5, 0, 0}, LEVEL)); }, *data);
        if (!heroClass)
            return;
        for (const UnlockableAbilityWrapper& entry : heroClass->_unlockableAbilities)
            TryUnlockable(owner, entry, false);
        for (const ActiveAbilityDataEntry* entry : {&heroClass->_activeAbility, &heroClass->_epicAbility})
            if (entry->Ability())
                TryUnlockable(owner, *entry, false);
        // These come with the spawning, hence the true: nobody has to use them.
        for (const UnlockableAbilityWrapper& entry : heroClass->_unlockableSpawnAbilities)
            TryUnlockable(owner, entry, true);
    }

    void TryGodAbility(GodAbilityData* god) {
        SCOPED_TRACE(god->_guid);
        // Written into the record before Begin reads it, so the battle has to be cleared and begun
        // anew for each god ability.
        Get<BattleData>("sparring")->_raidAbilities = {god};
        Encounters->Clear();
        Begin();
        // Set after Begin, which starts the encounters afresh.
        Encounters->UpdateParameter(god->_usagesTrackingEncounterParamenter, 1);
        const AbilityLevelData first;
        // The owner is the player's encounter director, whom SetStage doesn't move and ClearStage
        // doesn't destroy.
        SetStage(Encounters->PlayerEncounterDirector(), *god->_ability, first);
        EXPECT_TRUE(Encounters->PlayerEncounterDirectorSquad()->OrderUseLeaderAbility({}, true));
        CheckAndClear(*god->_ability);
    }

    std::vector<std::unique_ptr<Witness>> Witnesses;
    // This one and the three below are good only from SetStage to ClearStage, apart from Fallen,
    // which no witness watches.
    Witness *Owner = nullptr, *Target = nullptr;
    Witness* Bystander = nullptr;  // of the target's side, far from it
    Witness* Other = nullptr;      // of the other side, next to it
    Unit* Fallen = nullptr;
    std::vector<Promise> Promised;
    // Borrowed from whoever called SetStage.
    const AbilityLevelData* Level = nullptr;
    int UnitsBefore = 0, MostUnits = 0;
    std::vector<Object*> Places;
    // Not emptied by ClearStage: Tried gathers over the whole test, to be held against the
    // catalogue at its end.
    std::set<std::string> Tried, Conversations;
    std::set<Unit*> Flinched;
};

}  // namespace

TEST_F(AbilityCatalogueTest, EveryAbilityDoesWhatIsSaidOfIt) {
    ServiceLocator::Get<TemplatePoolManager>()->InitializePoolParent();
    for (const UnitData* owner : All<UnitData>())
        TryAllOf(*owner);
    for (GodAbilityData* god : All<GodAbilityData>())
        TryGodAbility(god);
    std::vector<StaticData*> records;
    Records->GetAll(records);
    for (const StaticData* record : records)  // what a battle orders is played with that battle
        VisitValues(record->ClassOf(), record, [&](const Type& type, const void* value, const ValuePlace&) {
            // These abilities count as tried without being played here.
            if (&type == typeOf<EncounterEventAction>)
                Tried.insert(static_cast<const EncounterEventAction*>(value)->_ability._guid);
        });
    // Catches records that no unit, god or battle leads to.
    for (const AbilityData* ability : All<AbilityData>())
        EXPECT_TRUE(Tried.contains(ability->_guid)) << "nobody has " << ability->_guid;
}

TEST_F(AbilityCatalogueTest, EverybodyUsesAllHisAbilitiesByHimself) {
    // With it heroes are to use their active and epic abilities without an order.
    ServiceLocator::Get<BattleInputManager>()->Autoplay = true;
    for (const UnitData* record : All<UnitData>()) {
        if (record->_class->_abilities.empty())
            continue;
        auto* heroClass = dynamic_cast<const CharacterClassData*>(record->_class.Data());
        const bool isHero = heroClass;
        // The tier must be high enough for the epic ability, or it could not be used at all.
        const int tier = heroClass ? std::max(1, heroClass->_epicAbility._minTier) : 1;
        Unit* owner = isHero ? Hero(record->_guid, {-5, 0, 0}, LEVEL, tier) : Enemy(record->_guid, {-5, 0, 0}, LEVEL);
        // Two opponents and one ally, all wounded, so that both harmful and helpful abilities have
        // somebody to go to.
        Wounded({1, 0, 0}, !isHero);
        Wounded({3, 0, 1}, !isHero);
        Wounded({-3, 0, 2}, isHero);
        std::set<std::string> unused;
        for (const auto& ability : owner->Abilities())
            unused.insert(ability->Data()->_guid);
        for (const auto& ability : {owner->ActiveAbility, owner->EpicAbility})
            if (ability)
                unused.insert(ability->Data()->_guid);
        // The listener holds a reference to a set that lives for one round only, so the owner must
        // be destroyed before the round ends, which ClearStage does.
        owner->CastingState()->OnAbilityExecute.AddListener([&](AbilityInfo* used) { unused.erase(used->Data()->_guid); });
        // Asked before each step, and it also changes things: the first unused ability that
        // depends on a phase gets its phase. The break keeps a later one from setting another
        // phase over it.
        auto isDone = [&] {
            for (const auto& ability : owner->Abilities())
                if (unused.contains(ability->Data()->_guid) && EnterPhaseOf(*ability, *owner))
                    break;
            return unused.empty();
        };
        Wake(owner);
        // Some abilities wait until their owner is badly hurt. After 20 seconds he is set to a
        // quarter of his health and gets 40 more.
        if (!RunUntil(isDone, 20))
            owner->HitPointsStat()->SetCurrent(owner->HitPointsStat()->Max() / 4);
        RunUntil(isDone, 40);
        EXPECT_EQ(unused, std::set<std::string>()) << record->_guid;
        ClearStage();
    }
}

TEST_F(AbilityCatalogueTest, AHeroWhoLeapsToABurstLeapsNoFurtherThanItReaches) {
    for (const CharacterClassData* heroClass : All<CharacterClassData>())
        for (const ActiveAbilityDataEntry* entry : {&heroClass->_activeAbility, &heroClass->_epicAbility})
            if (const AbilityData* data = entry->Ability(); data && entry->_aimType == ActiveAbilityAimType::FixedSelfAoe) {
                // Compares records only, without a fight. A leap of 4 with a burst that reaches 5
                // is fine; a leap of 6 would end the comparison in a failure, and so would a range
                // of 0.
                EXPECT_GT(data->_aimTargetRange, 0) << data->_guid;
                EXPECT_LE(data->_aimTargetRange, data->_abilityStartPayloads.at(0)._abilityTargeting->_abilityRange)
                    << data->_guid;
            }
}

TEST_F(AbilityCatalogueTest, ABurstComesAlsoWhenWhoWasAimedAtHasFallen) {
    for (const UnitData* hero : All<UnitData>()) {
        auto* heroClass = dynamic_cast<const CharacterClassData*>(hero->_class.Data());
        if (!heroClass || heroClass->_activeAbility._aimType != ActiveAbilityAimType::UnitTargetAoe)
            continue;
        // The one aimed at falls once while the owner is still on his way and once in the midst of
        // the cast.
        for (const bool isCasting : {false, true}) {
            Unit* owner = Master(*hero, &heroClass->_activeAbility, 0);
            // The two are 11 apart, which leaves time between the order and the cast.
            Move(owner, {-7, 0, 0});
            Unit* aimedAt = Wounded({4, 0, 0}, false).Who.Get();
            // Stands 1.2 from the one aimed at, and shows whether the burst still came.
            const Witness& beside = Wounded({4, 0, 1.2f}, false);
            owner->ActiveAbility->AbilityInfo.SetCooldown(0);
            ASSERT_TRUE(owner->AttemptActiveAbility(false, {aimedAt}));
            // In the first round this may hold at once, before any step, since the order alone
            // need not have begun a cast.
            EXPECT_TRUE(RunUntil([&] { return bool(owner->CastingState()->Command()) == isCasting; }, 10));
            aimedAt->Die();
            EXPECT_TRUE(RunUntil([&] { return !beside.Amounts.empty() || !beside.Buffs.empty(); }, 10))
                << hero->_guid << (isCasting ? ", casting" : ", on his way");
            // Ends the round's units and witnesses, so neither aimedAt nor beside may be used
            // after it.
            ClearStage();
        }
    }
}
