#pragma once
#include "engine/animation/Animator.h"

class MaterialGlowModifier;

/// The picture in a squad's marker, which follows the finger while the leader's ability is aimed.
class SquadMemberIcon : public Component {
    OBJECT(SquadMemberIcon, Component)
public:
    /// For a new leader. Nothing of him shows here, so it needn't know him.
    void SetUnit() { EnableHighlight(false); }
    void EnableHighlight(bool enable);
    void EnableDesaturation(bool enable);
    void SetSelected(bool selected);

protected:
    void OnCreated() override;

private:
    Optional<Animator> _animator;
    Optional<MaterialGlowModifier> _glowModifier;
};
