/*
 * Turns an effect record into the object that carries it out, chosen by the record's type alone.
 * Nothing is rolled or applied here: the caller owns the result and calls Apply on it. The context
 * moves into the new effect, but the record is only referenced, so it has to outlive the effect.
 */
#include "combat/abilities/HazardEffect.h"
#include "combat/abilities/ProjectileEffect.h"
#include "combat/effects/BuffEffect.h"
#include "combat/effects/CleanseEffect.h"
#include "combat/effects/DespawnEffect.h"
#include "combat/effects/Effect.h"
#include "combat/effects/EmptyEffect.h"
#include "combat/effects/EventParameterEffect.h"
#include "combat/effects/ExecuteEffect.h"
#include "combat/effects/FlinchEffect.h"
#include "combat/effects/FormChangeEffect.h"
#include "combat/effects/ModifyCooldownsEffect.h"
#include "combat/effects/RemoveAuraEffect.h"
#include "combat/effects/ResurrectEffect.h"
#include "combat/effects/StartConversationEffect.h"
#include "combat/effects/StatEffect.h"
#include "combat/effects/SummonEffect.h"
#include "combat/effects/TauntEffect.h"
#include "combat/effects/UseAbilityEffect.h"
#include "combat/movement/MoveToPositionEffect.h"
#include "combat/movement/PushpullEffect.h"
#include "engine/base/MemberName.h"
#include "model/abilities/EffectData.h"

// The answer is never null, since each case builds an object and a type without a case ends in the
// exception. Only one case runs, so the context is moved from once.
std::unique_ptr<Effect> EffectFactory::CreateEffect(EffectContext context, const EffectData& effectData) {
    switch (effectData._effectType) {
    case EffectType::Stat: return std::make_unique<StatEffect>(std::move(context), effectData);
    case EffectType::Buff: return std::make_unique<BuffEffect>(std::move(context), effectData);
    case EffectType::Summon: return std::make_unique<SummonEffect>(std::move(context), effectData);
    case EffectType::Projectile: return std::make_unique<ProjectileEffect>(std::move(context), effectData);
    // Hazards and auras share one class, which still gets the record and can tell them apart by
    // its type.
    case EffectType::Hazard:
    case EffectType::Aura: return std::make_unique<HazardEffect>(std::move(context), effectData);
    case EffectType::EventParameter: return std::make_unique<EventParameterEffect>(std::move(context), effectData);
    case EffectType::FormChange: return std::make_unique<FormChangeEffect>(std::move(context), effectData);
    case EffectType::Cleanse: return std::make_unique<CleanseEffect>(std::move(context), effectData);
    case EffectType::Taunt: return std::make_unique<TauntEffect>(std::move(context), effectData);
    case EffectType::Resurrect: return std::make_unique<ResurrectEffect>(std::move(context), effectData);
    // The three moves differ in where they lead, and one class serves them all.
    case EffectType::MoveToMapLocator:
    case EffectType::MoveToLocalOffset:
    case EffectType::MoveToAimingTarget: return std::make_unique<MoveToPositionEffect>(std::move(context), effectData);
    case EffectType::Despawn: return std::make_unique<DespawnEffect>(std::move(context), effectData);
    case EffectType::PushPull: return std::make_unique<PushpullEffect>(std::move(context), effectData);
    case EffectType::UseAbility: return std::make_unique<UseAbilityEffect>(std::move(context), effectData);
    case EffectType::Flinch: return std::make_unique<FlinchEffect>(std::move(context), effectData);
    case EffectType::Execute: return std::make_unique<ExecuteEffect>(std::move(context), effectData);
    case EffectType::ModifyCooldowns: return std::make_unique<ModifyCooldownsEffect>(std::move(context), effectData);
    // A type that does nothing still gets an object, so callers can apply it like the others.
    case EffectType::Nothing: return std::make_unique<EmptyEffect>(std::move(context), effectData);
    case EffectType::StartConversation: return std::make_unique<StartConversationEffect>(std::move(context), effectData);
    case EffectType::RemoveAura: return std::make_unique<RemoveAuraEffect>(std::move(context), effectData);
    }
    // Reached by a type that has no case above. The switch has no default, so compilers that check
    // enum switches can point out a newly added type, which needs its own case here.
    throw NotImplemented(effectData._effectType);
}
