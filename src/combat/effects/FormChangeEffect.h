#pragma once
#include "combat/effects/Effect.h"

/// Gives its target another form.
class FormChangeEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
