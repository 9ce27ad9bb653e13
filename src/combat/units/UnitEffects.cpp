/*
 * Applies what reaches a unit in battle: stat changes, buffs, form changes, executes, flinches,
 * and the death or return that may follow. A stat effect is first sifted for dead, immune and
 * missed targets, then changes the stat, and is then logged and credited to both sides. Hit points
 * that run out lead to AttemptDeath, where buffs may still save the unit and a death ability may
 * take the place of Die. Die and Resurrect share _isFirstDeath, so that a death is counted once
 * per life. Spawn buffs and abilities are started at the end of the file.
 */
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/DeathState.h"
#include "combat/movement/IdleState.h"
#include "combat/movement/ReviveState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

static constexpr float FLINCH_SECONDS = 0.5f;
static constexpr int BOSS_EXECUTE_PARTS = 100;

static CombatFeedback& Feedback() { return *ServiceLocator::Get<CombatFeedback>(); }

// Compares ability data rather than Ability objects, so a separate Ability built from the same
// data counts as well.
static bool IsFromActiveOrEpicAbility(const EffectContext& context) {
    const Unit* source = UnitOrRemains(context.Source);
    auto isSource = [&](const std::shared_ptr<Ability>& own) { return own && own->Data() == context.SourceAbilityData(); };
    return source && (isSource(source->ActiveAbility) || isSource(source->EpicAbility));
}

// Here `amount` is what the shield has let through and `applied` what the hit points really
// changed by. A heal of 30 on a full unit has applied 0 and is still shown as 30.
static void ShowHitPointChange(Unit& unit, const StatEffect& effect, int amount, int applied) {
    Unit* source = UnitOrRemains(effect.Context.Source);
    // With the amount at 0 its sign is gone, so the effect's own data must tell a fully absorbed
    // hit, shown as a block, from a heal that came to nothing.
    const bool helps = effect.EffectData._calculationType == CalculationType::HealPower || effect.EffectData._effectValue > 0;
    if (amount > 0 || applied != 0)
        Feedback().OnDamage.Invoke(source, &unit, amount, IsFromActiveOrEpicAbility(effect.Context), effect);
    else if (amount == 0 && !helps)
        Feedback().OnBlock.Invoke(source, &unit);
}

/// Whether that has used the buff up.
static bool TriggerBy(Buff& buff, TriggerType type, const Effect* effect) {
    // The order matters: Trigger has effects of its own and must run only for the matching type,
    // whether or not the buff is consumed by it.
    return buff.Data()->_triggerType == type && buff.Trigger(effect) && buff.Data()->_consumeOnTrigger;
}

/// `shielded` is what the shield has lost, 0 or less. The hit that empties it takes all buffs along.
static void TriggerBuffs(Unit& unit, const StatEffect& effect, int shielded) {
    const bool hitShield = shielded != 0;
    // A blocked effect that also cost shield points counts as a shield hit below, and fires
    // OnShieldPointsDecremented alone.
    if (!hitShield && !effect.IsBlocked)
        return;
    std::vector<const BuffData*> spent;
    // Walks a copy, because a trigger may add or remove buffs on this unit. A buff removed on the
    // way is still in the copy, hence the IsGone test.
    for (const auto& buff : BuffSimulation::BuffList(unit.Buffs->Buffs())) {
        if (buff->IsGone())
            continue;
        bool remove =
            TriggerBy(*buff, hitShield ? TriggerType::OnShieldPointsDecremented : TriggerType::OnBlockActivated, &effect);
        // The loss is handed from buff to buff: what one returns is what the next one with shield
        // points is asked to bear.
        if (hitShield && buff->ShieldPoints() > 0)
            shielded = buff->OnDecreaseShieldPoints(shielded, remove);
        if (remove || (hitShield && unit.Stats.Current(StatType::ShieldPoints) < 1))
            spent.push_back(buff->Data());
    }
    // Removal waits until the walk is over and goes by buff data, not by the single Buff object.
    for (const BuffData* data : spent)
        unit.Buffs->RemoveBuffsOfType(data);
}

static void AddThreat(Unit& unit, const StatEffect& effect, int applied) {
    Unit* source = effect.Context.Source.Get();
    if (!source)
        return;
    // An override of 0 means none, and the threat is then worked out from what was applied. A
    // fixed override is added only between opposing sides.
    if (const int threat = effect.ThreatOverride(); threat == 0)
        ThreatTable::AddThreatCalculated(*source, unit, applied);
    else if (source->PlayerControlled != unit.PlayerControlled)
        unit.ThreatTable->AddThreat(source, threat);
}

/// What a summoned unit suffers and does counts for its summoner.
static void Track(Unit& unit, const StatEffect& effect, int amount, int applied, const EncounterManager& encounterManager) {
    const StatType stat = effect.EffectData._statType;
    // The summoner is credited with the applied value in both places, while a unit that was not
    // summoned records the full amount beside it.
    if (const Unit* summoner = UnitOrRemains(unit.SummonedBy))
        summoner->DataTracker->TrackStatRecieved(stat, applied, applied, true);
    else
        unit.DataTracker->TrackStatRecieved(stat, applied, amount, false);

    const Unit* source = UnitOrRemains(effect.Context.Source);
    if (!source)
        return;
    const Ability* ability = effect.Context.SourceAbility.get();
    // An encounter director takes no credit for what it summons; such a unit keeps its own tally
    // of what it deals.
    if (const Unit* summoner = UnitOrRemains(source->SummonedBy); summoner && !encounterManager.IsEncounterDirector(summoner))
        summoner->DataTracker->TrackStatDealt(stat, amount, true);
    else
        source->DataTracker->TrackStatDealt(stat, amount, ability && ability->ActiveAbilityData);
}

/// Takes the shield's part off the amount, and answers what the hit points have taken of the rest.
static int ChangeHitPoints(Unit& unit, const StatEffect& effect, int& amount) {
    // Only losses touch the shield; healing goes straight to the hit points. With a shield of 30,
    // an amount of -50 gives shielded -30 and leaves -50 - (-30) = -20 for the hit points.
    const int shielded = amount < 0 ? unit.Stats.Stat(StatType::ShieldPoints)->ApplyDelta(amount) : 0;
    amount -= shielded;
    const int applied = unit.HitPointsStat()->ApplyDelta(amount);
    ShowHitPointChange(unit, effect, amount, applied);
    TriggerBuffs(unit, effect, shielded);
    AddThreat(unit, effect, applied);
    unit.OnRecieveHpStatEffect.Invoke(effect, float(applied));
    return applied;
}

// Returns the change the stat really took, or 0 when the unit is dead, immune or missed.
int Unit::ReceiveStatEffect(StatEffect& effect, int abilityEffectAmount) {
    const StatType stat = effect.EffectData._statType;
    int amount = abilityEffectAmount;
    // A hit on a unit that is already dead is still tallied as received, with 0 applied, unless
    // the unit has a summoner or is marked as having died this frame.
    if (!IsAlive()) {
        if (!UnitOrRemains(SummonedBy) && !_diedThisFrame)
            DataTracker->TrackStatRecieved(stat, 0, amount, false);
        return 0;
    }
    // Immunity comes before the hit test, so an immune unit shows no miss, and its immunity can be
    // triggered even by an effect that would have missed.
    if (Buffs->CheckAndTriggerImmunity(effect))
        return 0;
    if (!effect.IsHit) {
        Feedback().OnMiss.Invoke(UnitOrRemains(effect.Context.Source), this);
        return 0;
    }
    // Must be read before the change: the buffs and listeners run by ChangeHitPoints can bring on
    // further effects, and with them a complete death, inside this call.
    const int deathsBefore = DataTracker->NumDeaths;
    const int applied =
        stat == StatType::HitPoints ? ChangeHitPoints(*this, effect, amount) : Stats.Stat(stat)->ApplyDelta(amount);
    // For hit points the amount has by now lost the shield's part, since ChangeHitPoints takes it
    // by reference.
    _encounterManager->BattleEventLog().AddStatEvent(effect, amount);
    Track(*this, effect, amount, applied, *_encounterManager);
    if (!IsAlive() && DataTracker->NumDeaths == deathsBefore)  // what its buffs set off may have killed it already
        AttemptDeath();
    return applied;
}

void Unit::ReceiveBuffEffect(const BuffData& buffData, const EffectContext& context) {
    if (!IsAlive() || Buffs->CheckAndTriggerImmunity(buffData))
        return;
    auto buff = std::make_shared<Buff>(context, buffData);
    // A buff that is turned down leaves neither a log entry nor an icon.
    if (!Buffs->TryAddBuff(buff))
        return;
    _encounterManager->BattleEventLog().AddBuffAddEvent(*this, *buff);
    if (!buffData._hiddenOnUI && buffData._iconAsset.HasPath())
        Feedback().OnBuff.Invoke(UnitOrRemains(context.Source), this, buffData._iconAsset);
}

void Unit::ReceiveFormChange(Effect& effect, const std::string& newForm) {
    if (!IsAlive() || Buffs->CheckAndTriggerImmunity(effect) || newForm == UnitForm)
        return;
    // The exchange stores the new form and yields the old one, so the animation gets both ends of
    // the change.
    UnitAnimationController()->SetForm(std::exchange(UnitForm, newForm), newForm);
    OnFormChange.Invoke(this);
}

// Works on the hit points directly, past shield, immunity and hit test, yet death still goes
// through AttemptDeath, so a buff that forbids death can save the unit.
bool Unit::RecieveExecuteEffect() {
    Feedback().OnExecute.Invoke(nullptr, this);
    // A main boss loses a hundredth of its maximum, 250 out of 25000, where others drop to 0.
    if (IsMainBoss())
        HitPointsStat()->ApplyDelta(-(HitPointsStat()->Max() / BOSS_EXECUTE_PARTS));
    else
        HitPointsStat()->SetCurrent(0);
    if (!IsAlive())
        AttemptDeath();
    return true;
}

// Returns false and changes nothing if the unit is dead or its present state can't be interrupted
// by a stun. Otherwise its commands are dropped and an idle wait that can't be interrupted takes
// their place.
bool Unit::Flinch() {
    if (!IsAlive() || !StateMachine->CanBeInterrupted(InterruptSource::Stun))
        return false;
    StrategyDriver->ClearCurrentCommands();
    UnitAnimationController()->Flinch();
    auto wait = std::make_shared<WaitCommand>();
    wait->SecondsToWait = FLINCH_SECONDS;
    wait->CanBeInterupted = false;
    StateMachine->GetState<IdleState>()->EnterIdleState(wait);
    Feedback().OnFlinch.Invoke(nullptr, this);
    return true;
}

/// Every buff that forbids it has its say, not only the first.
static bool SurviveByBuffs(Unit& unit) {
    auto forbidsDeath = [](const ImmunityData& immunity) { return immunity._immunityType == ImmunityType::Death; };
    BuffSimulation::BuffList spent;
    bool survives = false;
    for (const auto& buff : BuffSimulation::BuffList(unit.Buffs->Buffs())) {
        if (buff->IsGone() || std::ranges::none_of(buff->Data()->_immunities, forbidsDeath))
            continue;
        survives = true;
        // The unit is brought back to 1 hit point before the trigger runs, so that whatever the
        // buff sets off finds it alive.
        if (!unit.IsAlive())
            unit.HitPointsStat()->SetCurrent(1);
        if (TriggerBy(*buff, TriggerType::ImmunityActivated, nullptr))
            spent.push_back(buff);
    }
    for (const auto& buff : spent)
        unit.Buffs->RemoveBuff(buff);
    return survives;
}

// The unit's own death ability goes before that of its class. Null means that there is none.
static const AbilityData* DeathAbilityOf(const UnitData& data) {
    return data._deathAbility || !data._class ? data._deathAbility.Data() : data._class->_deathAbility.Data();
}

void Unit::AttemptDeath() {
    if (SurviveByBuffs(*this))
        return;
    Buffs->RemoveBuffs();
    _diedThisFrame = true;
    // If the death ability starts, this method ends without calling Die; Die is called here only
    // when the ability can't be executed.
    if (const AbilityData* last = DeathAbilityOf(*UnitData)) {
        StrategyDriver->ClearCurrentCommands();
        StateMachine->ChangeToSearching();
        if (!StrategyDriver->TryExecuteAbility(std::make_shared<Ability>(last, PlayerControlled, Scale(), false), true, true))
            Die();
        return;
    }
    // An exception thrown while dying, for instance by an OnDeath listener, is logged here and
    // doesn't break off the effect that killed the unit.
    try {
        Die();
    } catch (const std::exception& error) {
        Log::Error(std::string("Failed unit death: ") + error.what());
    }
}

void Unit::Die() {
    // The flag is cleared before anything else happens, so a listener that leads back here can't
    // count, log or announce the same death twice. Later calls just enter DeathState.
    if (!std::exchange(_isFirstDeath, false)) {
        StateMachine->ChangeState<DeathState>();
        return;
    }
    DataTracker->NumDeaths++;
    _encounterManager->BattleEventLog().AddDeathEvent(*this);
    Visuals->ShowDeath();
    Stats.Stat(StatType::HitPoints)->SetCurrent(0);
    StrategyDriver->ClearCurrentCommands();
    Buffs->RemoveBuffs();
    OnDeath.Invoke(this);
    StateMachine->ChangeState<DeathState>();
    if (_collider)
        _collider->SetEnabled(false);
}

void Unit::Resurrect() {
    // Arms Die again, so that the next death is counted and announced in full.
    _isFirstDeath = true;
    DataTracker->NumResurrects++;
    _encounterManager->BattleEventLog().AddRessurectEvent(*this);
    if (_collider)
        _collider->SetEnabled(true);
    Visuals->ShowResurrection();
    UnitAnimationController()->SetIsDead(false);
    StateMachine->ChangeState<ReviveState>();
    // Die left the hit points at 0; a single point makes the unit alive again.
    Stats.Stat(StatType::HitPoints)->ApplyDelta(1);
    // The lifetime starts afresh, since the old deadline may already have passed.
    if (UnitData->_timeToLive > 0)
        _deathTime = BattleTime::Now() + UnitData->_timeToLive;
    OnResurrect.Invoke(this);
}

static void AddStartingBuffs(Unit& unit) {
    // The unit is source, caster and target at once, and all its starting buffs share one stat
    // tracker.
    const EffectContext context{
        .Source = &unit, .Caster = &unit, .Target = &unit, .AppliedStats = std::make_shared<EffectContextStatTracker>()};
    Unit::BuffList buffs(unit.UnitData->_startingBuffs.begin(), unit.UnitData->_startingBuffs.end());
    buffs.insert(buffs.end(), unit.AdditionalStartingBuffs.begin(), unit.AdditionalStartingBuffs.end());
    for (const BuffData* data : buffs)
        if (data)
            unit.Buffs->TryAddBuff(std::make_shared<Buff>(context, *data));
}

// The debug settings apply to characters that are not NPCs, the forced level before the
// recommended one. Without a battle there is no recommended level, and the character's own is
// used.
static int SpawnAbilityLevel(const Unit& unit, const AbilityData& ability, const BattleData* battle) {
    if (!unit.Character->IsNPC && DebugUtility::ForceCharacterAbilityLevel > 0)
        return DebugUtility::ForceCharacterAbilityLevel;
    if (!unit.Character->IsNPC && DebugUtility::ForceRecommendedDifficulty() && battle)
        return battle->_reccomendedAbilityLevel;
    return unit.GetAbilityLevel(ability._guid);
}

void Unit::ExecuteSpawnAbilities() {
    // Takes either plain ability data or an unlockable entry with its level. The Ability is made
    // for this one use and is not added to the unit's list.
    auto queue = [&](const auto& record, auto... level) {
        auto ability = std::make_shared<Ability>(record, PlayerControlled, Scale(), false, level...);
        if (UnitStrategyDriver::CheckAbilityUsageConditions(*ability, *this))
            StrategyDriver->TryExecuteAbility(ability, false, true);
    };
    // Buffs come first, so that the usage conditions and the spawn abilities already meet the
    // buffed unit.
    AddStartingBuffs(*this);
    if (UnitData->_spawnAbility)
        queue(UnitData->_spawnAbility.Data());
    if (!UnitData->_class)
        return;
    for (const AbilityDataReference& ability : UnitData->_class->_spawnAbilities) {
        if (ability)
            queue(ability.Data());
        else
            Log::Error("unit " + Owner().Name() + " null entry in class spawn abilities");
    }
    if (!CharacterClassData || !Character)
        return;
    for (const UnlockableAbilityWrapper& entry : CharacterClassData->_unlockableSpawnAbilities)
        if (entry.Ability() && ClientCharacterUtility::IsAbilityUnlocked(Character.get(), &entry))
            queue(entry, SpawnAbilityLevel(*this, *entry.Ability(), _encounterManager->BattleData()));
}
