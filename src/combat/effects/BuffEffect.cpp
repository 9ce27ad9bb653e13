/*
 * Rolls once for the whole effect, picks the buffs to hand out, then gives each one its own
 * resistance check before the target receives it. A resisted buff is only reported to the combat
 * feedback, so Apply can answer true although nothing went on. The combat random numbers are drawn
 * in a fixed order: chance, choice of buff, then resistance for each buff that is checked.
 */
#include "combat/effects/BuffEffect.h"
#include "assets/ClientStaticDataManager.h"
#include "combat/effects/ChooseRecords.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/battle/RandomManager.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

bool BuffEffect::Apply() {
    if (!DoApply() || EffectData._buffs.list.empty())
        return false;
    ApplyFX();
    const auto chosen = ChooseRecords(EffectData._buffs);
    for (const BuffData* buff : *chosen)
        Give(*buff);
    return true;
}

void BuffEffect::Give(const BuffData& buffData) const {
    Unit* target = Context.Target.Get();
    if (!target)
        return;
    if (RollDebuffResistance(buffData))
        target->ReceiveBuffEffect(buffData, Context);
    else
        ServiceLocator::Get<CombatFeedback>()->OnDebuffResist.Invoke(UnitOrRemains(Context.Source), target);
}

bool BuffEffect::RollDebuffResistance(const BuffData& buffData) const {
    const Unit *source = UnitOrRemains(Context.Source), *target = UnitOrRemains(Context.Target);
    if (!buffData._applyDebuffResistanceCheck || !source || !target)
        return true;
    const CombatGlobalsData& globals = *ServiceLocator::Get<ClientStaticDataManager>()->Globals()->_combatGlobals;
    const int draw =
        ServiceLocator::Get<RandomManager>()->Next(RandomType::Combat, 0, ToInt(globals._debuffResistanceRatingDivider));
    // The draw leaves out the divider itself, and a tie passes. With a base of 50, a lead of 20
    // and a divider of 100, draws 0 to 70 let the buff on, which is 71 of 100.
    const int lead = source->Stats.Current(StatType::DebuffPowerRating) - target->Stats.Current(StatType::DebuffResistRating);
    return globals._debuffResistanceBaseValue + float(lead) >= float(draw);
}
