#pragma once
#include "combat/ai/IActiveAbilityOwner.h"

/// Lets the ability buttons use a battle's own abilities, which the player's director casts, as they use a leader's.
class EncounterDirectorSquad final : public IActiveAbilityOwner {
public:
    explicit EncounterDirectorSquad(Unit* director);

    Unit* ActiveAbilityUnit() const override;
    void EnableGroundTargetFx(bool) override {}
    FocusRef CurrentFocus() const override { return nullptr; }
    /// Counts the use of an ability that has only so many.
    bool OrderUseLeaderAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) override;

private:
    Ref<Unit> _director;
};
