#pragma once
#include "combat/effects/StatEffect.h"
#include "engine/base/Signal.h"

class AbilityInfo;
struct AssetReference;

/// What a battle tells whoever shows it. Nobody need listen.
class CombatFeedback {
public:
    // Who did it, who is perhaps nobody and perhaps remains, and to whom it happened.
    /// The amount after shields, and whether it came from an active or epic ability. The effect tells how it struck.
    Signal<Unit*, Unit*, int, bool, const StatEffect&> OnDamage;
    Signal<Unit*, Unit*> OnBlock, OnMiss, OnDebuffResist, OnFlinch, OnExecute;
    Signal<Unit*, Unit*, const std::string&> OnImmunity;  // to what; empty for a buff
    Signal<Unit*, Unit*, const AssetReference&> OnBuff;   // its icon

    Signal<const AbilityInfo&> OnRaidWarning;
    /// A conversation with that tag is wanted, perhaps about a unit.
    Signal<const std::string&, Unit*> OnConversation;
};
