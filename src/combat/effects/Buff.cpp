/*
 * Runs one buff on its carrier, from Start through refreshes, ticks and triggers to End. Each of
 * these hands a list of effects from the buff's data to ApplyEffects, which also records the
 * shield points they gave. OnDecreaseShieldPoints uses that shield up, and End takes back the
 * rest. Times are measured by BattleTime, so they stand still when the battle does.
 */
#include "combat/effects/Buff.h"
#include "assets/TagUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/clock/BattleTime.h"
#include "combat/effects/StatEffect.h"
#include "combat/units/Unit.h"
#include "combat/visuals/EffectSpawning.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/BuffTags.h"
#include "model/abilities/EffectData.h"

Buff::Buff(EffectContext context, const BuffData& data)
    : _data(&data)
    , _context(std::move(context))
    , _statModifiers(data._statModifiers) {
    // The override replaces the value of each modifier, and 0 means that there is none. Only this
    // buff's own copy changes, not the shared data.
    if (float value = _context.SourceAbilityBuffStatModifierOverride(); value != 0)
        for (StatModifier& modifier : _statModifiers)
            modifier.Value = value;
}

std::optional<float> Buff::DurationRemaining() const {
    // A duration of 0 or less means that the buff does not run out, which the empty result tells.
    if (_data->_duration <= 0)
        return {};
    return _data->_duration - (BattleTime::Now() - _startTime);
}

float Buff::TickTimeRemaining() const { return _data->_tickRate - (BattleTime::Now() - _lastTicktime); }

bool Buff::HasTag(std::string_view tag) const { return TagUtility::ContainsTag(_data->_tags, tag); }
bool Buff::IsStun() const { return HasTag(BuffTags::STUN); }
bool Buff::IsFreeze() const { return HasTag(BuffTags::FREEZE); }
bool Buff::IsCharm() const { return HasTag(BuffTags::CHARM); }

bool Buff::Start() {
    _startTime = BattleTime::Now();
    StartFX();
    return ApplyEffects(_data->_startEffects);
}

void Buff::Refresh() {
    _startTime = BattleTime::Now();
    ApplyEffects(_data->_startEffects);
    DestroyFX();
    // The start effects may themselves have ended the buff, and then no visuals must be started
    // again.
    if (!IsGone())
        StartFX();
}

void Buff::Tick() {
    _lastTicktime = BattleTime::Now();
    ApplyEffects(_data->_tickEffects);
}

void Buff::End() {
    // Only what is left of the shield is taken back: of 50 given and 30 used up, 20.
    if (Unit* carrier = UnitOrRemains(_context.Target); carrier && ShieldPoints() > 0)
        carrier->Stats.Stat(StatType::ShieldPoints)->ApplyDelta(-ShieldPoints());
    ApplyEffects(_data->_endEffects);
    DestroyFX();
}

bool Buff::Trigger(const Effect* triggerEffect) {
    if (IsGone() || _isTriggering)  // or two that strike back would answer each other for ever
        return false;
    // Resets the flag on every way out, even when an effect throws.
    struct Guard {
        bool& IsTriggering;
        ~Guard() { IsTriggering = false; }
    } guard{_isTriggering = true};
    if (_data->_triggerEffectsTargetTriggerSource && triggerEffect) {
        StrikeBack(*triggerEffect);
        return true;
    }
    if (_data->_triggerEffectsTargetTriggerSource)
        Log::Error(_data->_guid + " cannot target trigger source, no source was supplied");
    ApplyEffects(_data->_triggerEffects);
    return true;
}

void Buff::StrikeBack(const Effect& triggerEffect) {
    const Ref<Unit>&carrier = _context.Target, &attacker = triggerEffect.Context.Source;
    if (attacker == carrier || std::ranges::count(*carrier->PreviousTargets(), attacker) > 0)
        return;
    EffectContext context = MakeContext();
    // The roles are swapped: the attacker becomes the target, and the carrier, not whoever gave
    // the buff, counts as source and caster.
    context.Target = attacker;
    context.Source = carrier;
    context.Caster = carrier;
    context.MapLocatorTag.clear();
    ApplyEffects(_data->_triggerEffects, &context);
}

/// With a copy of the totals: what a buff does never adds to those of the cast that gave it.
EffectContext Buff::MakeContext() {
    using Tracker = EffectContextStatTracker;
    // Needs the buff to be held by a shared pointer already, so it cannot be called from the
    // constructor.
    return {.Source = _context.Source,
            .Caster = _context.Caster,
            .SourceAbility = _context.SourceAbility,
            .Target = _context.Target,
            .MapLocatorTag = _context.MapLocatorTag,
            .AppliedStats = std::make_shared<Tracker>(_context.AppliedStats ? *_context.AppliedStats : Tracker()),
            .BuffSource = shared_from_this()};
}

bool Buff::ApplyEffects(const std::vector<EffectData>& effects, const EffectContext* overrideContext) {
    bool tookHold = false;
    for (const EffectData& data : effects) {
        auto effect = EffectFactory::CreateEffect(overrideContext ? *overrideContext : MakeContext(), data);
        tookHold |= effect->Apply();
        // This test is also what makes the cast to StatEffect below valid.
        if (data._effectType != EffectType::Stat || data._statType != StatType::ShieldPoints)
            continue;
        // Counts what was really applied, not what the data asked for. The sum is made in double
        // so that it cannot overflow an int.
        if (int given = static_cast<StatEffect&>(*effect).DeltaApplied; given != 0)
            _shieldPoints = ToInt(double(ShieldPoints()) + given);
    }
    return tookHold;
}

int Buff::OnDecreaseShieldPoints(int amount, bool& removeBuff) {
    removeBuff = false;
    if (amount == 0 || !_shieldPoints)
        return amount;
    // The amount is negative. With a shield of 30, a hit of -50 uses it up, asks for the buff's
    // removal and returns -20 for the health to bear; a hit of -20 leaves 10 and returns 0.
    if (*_shieldPoints < std::abs(amount)) {
        removeBuff = true;
        return amount + std::exchange(*_shieldPoints, 0);
    }
    *_shieldPoints -= std::abs(amount);
    return 0;
}

bool Buff::TryIncrementStackCount() {
    if (_stackCount >= _data->_stackLimit)
        return false;
    _stackCount++;
    return true;
}

const StackedEffect* Buff::GetCurrentStackedEffect() const {
    const StackedEffect* taken = nullptr;
    // A later entry that is reached replaces an earlier one, so the list must ascend by
    // MinStackCount. With thresholds 1, 3 and 5, four stacks give the entry for 3.
    for (const StackedEffect& effect : _data->_stackedFx)
        if (_stackCount >= effect.MinStackCount && _stackCount > (taken ? taken->MinStackCount : 0))
            taken = &effect;
    return taken;
}

const MeshFx* Buff::GetMaterialOverrideFx() const {
    const StackedEffect* stacked = GetCurrentStackedEffect();
    return (stacked && stacked->MeshFx ? stacked->MeshFx : _data->_meshFx).get();
}

const MeshFx* Buff::GetColorOverrideFx() const {
    // The buff's own effect is a second choice, for when the stacked one is not a colour.
    const MeshFx* candidates[] = {GetMaterialOverrideFx(), _data->_meshFx.get()};
    for (const MeshFx* fx : candidates)
        if (fx && fx->MeshFX == MeshFXType::Color)
            return fx;
    return nullptr;
}

void Buff::StartFX() {
    const Unit* carrier = _context.Target.Get();
    auto spawn = [&](const std::unique_ptr<CastFXLocatorPair>& fx) {
        return fx && carrier ? AssetReferenceUtility::SpawnVfx(fx.get(), carrier, false, 1, 1, VFXPriority::Default) : nullptr;
    };
    _fx = spawn(_data->_ongoingFx);
    if (const StackedEffect* stacked = GetCurrentStackedEffect())
        _stackedFx = spawn(stacked->OngoingFx);
}

void Buff::DestroyFX() {
    // The members are null afterwards, so the same visuals are not released again by a later call.
    AssetReferenceUtility::ReleaseVfx(std::exchange(_fx, nullptr));
    AssetReferenceUtility::ReleaseVfx(std::exchange(_stackedFx, nullptr));
}
