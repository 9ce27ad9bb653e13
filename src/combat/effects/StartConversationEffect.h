#pragma once
#include "combat/effects/Effect.h"

/// Lets the units talk.
class StartConversationEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
