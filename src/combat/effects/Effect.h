#pragma once
#include "combat/effects/EffectContext.h"

struct EffectData;

/// The smallest thing that happens in a battle. Made from its record for one target, applied once, and dropped.
class Effect {
public:
    Effect(EffectContext context, const ::EffectData& effectData)
        : Context(std::move(context))
        , EffectData(effectData) {}
    virtual ~Effect() = default;

    const EffectContext Context;
    const ::EffectData& EffectData;

    /// Whether it took hold.
    virtual bool Apply() = 0;

protected:
    /// The roll for its chance: always its first draw.
    bool DoApply() const;
    /// The record's visual, on the target.
    void ApplyFX() const;
};

using EffectList = std::vector<std::unique_ptr<Effect>>;

namespace EffectFactory {

std::unique_ptr<Effect> CreateEffect(EffectContext context, const EffectData& effectData);

}
