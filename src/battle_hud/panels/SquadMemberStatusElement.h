/*
 * Ties one unit at a time to its picture on a card. Init and Clear begin and end the tie, and
 * OnFrame keeps the picture current in between.
 */
#pragma once
#include "engine/canvas/Controls.h"

class ClipPlayer;
class DamageShaker;
class Unit;

/// One hero on a squad's card: his face, his health, and the ability that he is using.
class SquadMemberStatusElement : public Component {
    OBJECT(SquadMemberStatusElement, Component)
public:
    void Init(Unit* unit);
    void Clear();
    void SetSelected(bool selected) { _selectionGroup->SetActive(selected); }

protected:
    void OnFrame() override;

private:
    void OnDeathOrResurrect();
    void ShowAbility();
    // Squeezes the fraction into the span from _fillMin to _fillMax: with 0.1 and 0.9, a quarter
    // gives 0.3 and an empty bar stands at 0.1.
    void SetFill(Image& image, float fraction) const { image.SetFillAmount(glm::mix(_fillMin, _fillMax, fraction)); }
    void SetFill(Slider& bar, float fraction) const { bar.SetValue(glm::mix(_fillMin, _fillMax, fraction)); }

    Ref<Image> _portrait, _abilityIcon, _castFill, _castBackgroundFill;
    Ref<Slider> _healthFill;
    Ref<Object> _abilityParent, _deathParent, _selectionGroup;
    Ref<ClipPlayer> _animationActivateAbility, _animationDeath;
    Ref<DamageShaker> _damageShaker;
    float _fillMin = 0.1f, _fillMax = 0.9f;

    Ref<Unit> _unit;
    // The last frame's answer, by which ShowAbility sees that execution has just begun.
    bool _previouslyExecuting = false;
};
