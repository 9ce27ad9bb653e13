#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "combat/units/TargetRef.h"
#include <map>

class Ability;
class BattleInputManager;
class EncounterManager;
class HazardManager;
class Squad;
class UnitManager;

/// Plays one battle as a good player does: by the orders that the HUD gives, and by what it shows. He has his heroes leave what
/// is red on the ground, sets them on whom it pays to kill first, aims each ability where it does the most, and keeps the
/// battle's own for its worst moment.
class SkilledPlayer {
public:
    SkilledPlayer();
    /// Before each frame of the fight.
    void Act();

private:
    using Enemies = std::shared_ptr<Squad>;

    /// What an ability is worth if it is aimed like this; 0 for not at all.
    struct Aim {
        std::vector<TargetRef> Targets;
        float Worth = 0;
    };

    void Lead(Squad& squad);
    bool LeaveTells(Squad& squad) const;
    std::optional<Vec3> FindRefuge(const std::vector<Unit*>& endangered) const;
    bool StandOnMark(Squad& squad) const;
    void Attack(Squad& squad);
    float WorthOfAttacking(Squad& squad, const Enemies& enemies) const;
    void NoteProgress(const Enemies& enemies);

    bool UseAbilities(Squad& squad) const;
    void UseBattlesOwn() const;
    Aim BestAim(Unit& caster, const Ability& ability) const;
    float Worth(Unit& caster, const Ability& ability, const std::vector<TargetRef>& targets, std::optional<Vec3> point) const;

    UnitManager* _units = nullptr;
    HazardManager* _hazards = nullptr;
    EncounterManager* _encounters = nullptr;
    BattleInputManager* _input = nullptr;
    float _nextLook = 0;

    /// How the attack on the present target has gone.
    FocusRef _attacked;
    float _leastHealth = 0, _lastProgress = 0;
    std::map<const Squad*, float> _leftAloneUntil;
};
