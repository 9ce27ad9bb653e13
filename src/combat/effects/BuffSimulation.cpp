/*
 * Keeps the list of buffs on one unit in step with what follows from it: the modifiers registered
 * with the unit's stats, the prevented capabilities and ability tags, and the cached charm and
 * taunt flags. A buff comes in through TryAddBuff, which stacks it or adds it, and ends through
 * RemoveBuff, which takes it from Lasting over Ending to Gone. Effects of a buff can change the
 * list while a method here is still running, so loops that tick, trigger or remove go over copies,
 * and the stage is checked again after such calls. Init has to set the unit before the first buff
 * is added.
 */
#include "combat/effects/BuffSimulation.h"
#include "assets/TagUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleEventLog.h"
#include "combat/effects/Buff.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/BuffTags.h"
#include "model/abilities/EffectData.h"
#include "services/ServiceLocator.h"

template <class T> static void AddOnce(std::vector<T>& set, const T& item) {
    if (std::ranges::find(set, item) == set.end())
        set.push_back(item);
}

void BuffSimulation::Init(Unit* unit) {
    // The list is emptied first, so that the recalculation below finds no buffs and clears
    // everything. The modifiers come off the old unit, which is why the new one is set last. On
    // the first call there is no unit yet, but no buff either.
    for (const auto& buff : std::exchange(_buffs, {})) {
        RemoveModifiers(*buff);  // the stats only point at them
        // RemoveBuff only accepts a lasting buff, so whoever still holds this one can't end it
        // later on the new unit.
        buff->Stage = Buff::Life::Gone;
    }
    RecaculateCapabilities();
    _unit = unit;
}

void BuffSimulation::Update() {
    // Ticks and endings may add or remove buffs, which would break a loop over the list itself.
    // The copy also keeps each buff alive during the pass. One that is added meanwhile waits for
    // the next update.
    _scratch = _buffs;
    for (const auto& buff : _scratch) {
        if (buff->IsGone())
            continue;
        // A buff without a duration counts as 0 here and so doesn't run out. Exactly 0 left still
        // lasts, while -0.01 ends it, and then it doesn't tick in the same update.
        if (buff->DurationRemaining().value_or(0) < 0)
            RemoveBuff(buff);
        else if (buff->TickTimeRemaining() < 0)
            buff->Tick();
    }
    _scratch.clear();
}

void BuffSimulation::DestroyFX() {
    for (const auto& buff : _buffs)
        buff->DestroyFX();
}

bool BuffSimulation::TryAddBuff(std::shared_ptr<Buff> buff) {
    const BuffData& data = *buff->Data();
    // With duplicates allowed and a limit of 3, the third instance is added and a fourth is
    // refused, because 3 >= 3. Without duplicates the new buff is dropped and the one already
    // there gets the stack, so the answer is whether that stack could grow.
    const BuffList same = GetBuffByData(&data);
    if (data._allowDuplicates && std::ssize(same) >= data._stackLimit)
        return false;
    if (!data._allowDuplicates && !same.empty())
        return TryStack(same.front());
    Add(buff);
    return true;
}

bool BuffSimulation::TryStack(std::shared_ptr<Buff> buff) {
    if (!buff->TryIncrementStackCount())
        return false;
    buff->Refresh();
    // Refreshing may end the buff, and then listeners aren't told of a refresh. The stack was
    // still accepted, so the answer stays true.
    if (!buff->IsGone())
        OnBuffRefreshed.Invoke(buff);
    return true;
}

void BuffSimulation::Add(const std::shared_ptr<Buff>& buff) {
    const BuffData& data = *buff->Data();
    // The buff is in the list, flagged and counted in the stats before it starts, so its start
    // effects already meet a unit that carries it.
    _buffs.push_back(buff);
    UpdateFlags();
    // The stats keep pointers to the buff's own modifiers. Removal has to pass the same addresses,
    // so these must neither move nor change owner while the buff is on.
    for (const StatModifier& modifier : buff->StatModifiers())
        ApplyNewModifier(modifier);
    const bool started = buff->Start();
    if (buff->IsGone())  // by its own start effects
        return;
    // A recalculation during the start may have merged these already. Prevent adds each entry
    // once, so doing it again is harmless.
    Prevent(data);
    OnBuffAdded.Invoke(buff);
    // Removal comes after OnBuffAdded, so that listeners hear of the buff before they hear of its
    // end. One that is used up at once doesn't wait for its source's death.
    if (started && data._consumeOnTrigger)
        RemoveBuff(buff);
    else if (Unit* source = buff->Context().Source.Get(); source && data._triggerType == TriggerType::OnSourceDeath)
        source->OnDeath.AddListener(this, &BuffSimulation::OnSourceDeath);
}

// The buff is taken by value because the caller's reference may be an element of the list, which
// the erase below would destroy while it is still needed.
void BuffSimulation::RemoveBuff(std::shared_ptr<Buff> buff) {
    if (buff->Stage != Buff::Life::Lasting)
        return;
    // Leaving Lasting before the end effects run makes a nested removal of the same buff return at
    // once, so it ends only once.
    buff->Stage = Buff::Life::Ending;
    Frame::Guarded(*_unit, [&] { EndBuff(*buff); });  // whatever that does, it is over
    buff->Stage = Buff::Life::Gone;
    std::erase(_buffs, buff);
    // The lists are rebuilt rather than reduced, since another buff may forbid the same thing. If
    // two buffs prevent one capability, it stays prevented until both are gone.
    RecaculateCapabilities();
    OnBuffRemoved.Invoke(buff);
    ServiceLocator::Get<EncounterManager>()->BattleEventLog().AddBuffRemoveEvent(*buff);
}

void BuffSimulation::EndBuff(Buff& buff) {
    // The modifiers come off first, so the end effects reckon with stats that no longer include
    // them.
    RemoveModifiers(buff);
    buff.End();
}

void BuffSimulation::RemoveBuffs() {
    // One buff's end may remove others of this copy. RemoveBuff then skips them by their stage.
    for (const auto& buff : BuffList(_buffs))
        if (!buff->Data()->_notRemovable)
            RemoveBuff(buff);
}

bool BuffSimulation::RemoveBuffsOfType(const BuffData* data) {
    if (!data || data->_notRemovable)
        return false;
    const BuffList buffs = GetBuffByData(data);
    for (const auto& buff : buffs)
        RemoveBuff(buff);
    return !buffs.empty();
}

void BuffSimulation::OnSourceDeath(Unit* source) {
    if (_unit->IsDestroyed())
        return;
    // All matching buffs are triggered before the first is removed, so the end effects of one
    // can't take away another's trigger. Only those whose trigger took hold are used up.
    BuffList consumed;
    for (const auto& buff : BuffList(_buffs))
        if (buff->Data()->_triggerType == TriggerType::OnSourceDeath && UnitOrRemains(buff->Context().Source) == source &&
            buff->Trigger(nullptr) && buff->Data()->_consumeOnTrigger)
            consumed.push_back(buff);
    for (const auto& buff : consumed)
        RemoveBuff(buff);
}

// Modifiers of a buff are judged against 1: 0.8 is a reduction, 1.2 an addition, and 1 is neither.
// One matching modifier is enough to refuse the whole buff.
static bool Protects(const ImmunityData& immunity, const BuffData& buff) {
    switch (immunity._immunityType) {
    case ImmunityType::StatReduction:
        return std::ranges::any_of(buff._statModifiers, [&](const StatModifier& modifier) {
            return modifier.StatType == immunity._statType && modifier.Value < 1;
        });
    case ImmunityType::StatAddition:
        return std::ranges::any_of(buff._statModifiers, [&](const StatModifier& modifier) {
            return modifier.StatType == immunity._statTypeAdd && modifier.Value > 1;
        });
    case ImmunityType::Tags: return TagUtility::ContainsTag(buff._tags, immunity._tag);
    case ImmunityType::UnitCapability: return std::ranges::count(buff._preventUnitCapabilities, immunity._unitCapability) > 0;
    default: return false;
    }
}

static bool ChangesStat(const EffectData& effect, StatType stat) {
    return effect._effectType == EffectType::Stat && effect._statType == stat;
}

// A direct stat change is judged against 0, unlike a buff's modifiers: -5 is a reduction and 5 an
// addition. Flinch and push protection exist only here, as no buff record matches them.
static bool Protects(const ImmunityData& immunity, const EffectData& effect) {
    switch (immunity._immunityType) {
    case ImmunityType::StatReduction: return ChangesStat(effect, immunity._statType) && effect._effectValue < 0;
    case ImmunityType::StatAddition: return ChangesStat(effect, immunity._statTypeAdd) && effect._effectValue > 0;
    case ImmunityType::Flinch: return effect._effectType == EffectType::Flinch;
    case ImmunityType::PushPull: return effect._effectType == EffectType::PushPull;
    case ImmunityType::Tags: return immunity._tag == effect._tag;
    default: return false;
    }
}

// The overload of Protects follows from the record's type. Buffs are searched in the order in
// which they came, so of two that protect, only the older is found, and only it can be triggered
// and used up.
template <class Record> static std::shared_ptr<Buff> FindProtection(const BuffSimulation::BuffList& buffs, const Record& from) {
    for (const auto& buff : buffs)
        for (const ImmunityData& immunity : buff->Data()->_immunities)
            if (Protects(immunity, from))
                return buff;
    return nullptr;
}

std::shared_ptr<Buff> BuffSimulation::HasImmunity(const BuffData* incommingBuff) const {
    return incommingBuff ? FindProtection(_buffs, *incommingBuff) : nullptr;
}

std::shared_ptr<Buff> BuffSimulation::HasImmunity(const Effect& effect) const {
    // Buffs have to be checked one by one through the other overload, because protection depends
    // on each buff's own modifiers, tags and prevented capabilities.
    if (effect.EffectData._effectType == EffectType::Buff)
        throw std::logic_error("dont use this function for buff effects!");
    return FindProtection(_buffs, effect.EffectData);
}

void BuffSimulation::ActivateImmunity(const std::shared_ptr<Buff>& buff, const Effect* effect) {
    // The order of the conditions matters: Trigger runs its effects, so it is called only for
    // buffs that wait for an immunity, and only a trigger that took hold uses one up. The refusal
    // itself stands either way.
    if (buff->Data()->_triggerType == TriggerType::ImmunityActivated && buff->Trigger(effect) && buff->Data()->_consumeOnTrigger)
        RemoveBuff(buff);
}

bool BuffSimulation::CheckAndTriggerImmunity(const BuffData& incommingBuff) {
    if (incommingBuff._bypassImmunityChecks)
        return false;
    // A state that can't be stunned refuses the buff before any protection is looked up, so no
    // protecting buff is spent and no text appears.
    const UnitState* state = _unit->StateMachine->CurrentState();
    if (TagUtility::ContainsTag(incommingBuff._tags, BuffTags::STUN) && state && !state->CanBeInterrupted(InterruptSource::Stun))
        return true;
    const auto protection = HasImmunity(&incommingBuff);
    if (!protection)
        return false;
    ActivateImmunity(protection, nullptr);
    if (!incommingBuff._hiddenOnUI && !_unit->PlayerControlled)
        ServiceLocator::Get<CombatFeedback>()->OnImmunity.Invoke(nullptr, _unit, "");
    return true;
}

static std::string ImmunityText(const EffectData& effect) {
    if (effect._effectType == EffectType::Stat)
        return MemberName(effect._statType) + " DOWN";
    std::string name = MemberName(effect._effectType);
    // The cast to unsigned char is needed because toupper is undefined for negative char values. A
    // type named Flinch reads "FLINCH", while a stat's name above keeps its case.
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
    return name;
}

bool BuffSimulation::CheckAndTriggerImmunity(const Effect& effect) {
    const EffectType type = effect.EffectData._effectType;
    // As with stuns, the unit's state decides first and leaves the protecting buffs untouched.
    if ((type == EffectType::PushPull || type == EffectType::Flinch) &&
        !_unit->StateMachine->CanBeInterrupted(InterruptSource::Stun))
        return true;
    const auto protection = HasImmunity(effect);
    if (!protection)
        return false;
    ActivateImmunity(protection, &effect);
    if (CanDisplayImmunityText(effect))
        ServiceLocator::Get<CombatFeedback>()->OnImmunity.Invoke(UnitOrRemains(effect.Context.Source), _unit,
                                                                 ImmunityText(effect.EffectData));
    return true;
}

bool BuffSimulation::CanDisplayImmunityText(const Effect& effect) const {
    return !_unit->PlayerControlled && !ChangesStat(effect.EffectData, StatType::HitPoints);
}

BuffSimulation::BuffList BuffSimulation::GetBuffByData(const BuffData* data) const {
    BuffList found;
    std::ranges::copy_if(_buffs, std::back_inserter(found), [&](const auto& buff) { return buff->Data() == data; });
    return found;
}

bool BuffSimulation::HasBuff(const BuffData* data, const Unit* source) const {
    return std::ranges::any_of(_buffs, [&](const auto& buff) {
        return buff->Data() == data && (!source || UnitOrRemains(buff->Context().Source) == source);
    });
}

void BuffSimulation::GetBufsfByTag(BuffList& buffs, std::string_view tag) const {
    buffs.clear();
    std::ranges::copy_if(_buffs, std::back_inserter(buffs), [&](const auto& buff) { return buff->HasTag(tag); });
}

bool BuffSimulation::HasBuffWithTag(std::string_view tag) const {
    return std::ranges::any_of(_buffs, [&](const auto& buff) { return buff->HasTag(tag); });
}

bool BuffSimulation::IsStunned() const { return HasBuffWithTag(BuffTags::STUN); }
bool BuffSimulation::IsFrozen() const { return HasBuffWithTag(BuffTags::FREEZE); }

void BuffSimulation::GetTauntedTargetsList(std::vector<Unit*>& list) const {
    list.clear();
    for (const auto& buff : _buffs)
        if (Unit* source = buff->Context().Source.Get(); source && source->IsAlive() && buff->HasTag(BuffTags::TAUNTED))
            list.push_back(source);
}

void BuffSimulation::Prevent(const BuffData& data) {
    for (UnitCapability capability : data._preventUnitCapabilities) {
        AddOnce(PreventedCapabilities, capability);
        // Here the buff's own tags also name the abilities that can't be cast. For other
        // capabilities they have no such meaning.
        if (capability == UnitCapability::CastTaggedAbilities)
            for (const std::string& tag : data._tags)
                AddOnce(PreventedAbilityTags, tag);
    }
}

void BuffSimulation::RecaculateCapabilities() {
    PreventedCapabilities.clear();
    PreventedAbilityTags.clear();
    for (const auto& buff : _buffs)
        Prevent(*buff->Data());
    UpdateFlags();
}

void BuffSimulation::UpdateFlags() {
    _isCharmedCached = HasBuffWithTag(BuffTags::CHARM);
    _isTauntedCached = HasBuffWithTag(BuffTags::TAUNTED);
}

void BuffSimulation::ApplyNewModifier(const StatModifier& statModifier) {
    _unit->Stats.Stat(statModifier.StatType)->AddModifier(&statModifier);
}

void BuffSimulation::RemoveModifier(const StatModifier& statModifier) {
    _unit->Stats.Stat(statModifier.StatType)->RemoveModifier(&statModifier);
}

void BuffSimulation::RemoveModifiers(const Buff& buff) {
    for (const StatModifier& modifier : buff.StatModifiers())
        RemoveModifier(modifier);
}
