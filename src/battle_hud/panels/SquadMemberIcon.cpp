/*
 * Passes highlight, darkening and selection on to a glow modifier and an animator, and skips
 * whichever of them the icon lacks.
 */
#include "battle_hud/panels/SquadMemberIcon.h"
#include "assets/CanvasUtility.h"
#include "assets/visuals/MaterialGlowModifier.h"

FIELDS(SquadMemberIcon, _animator, _glowModifier)

void SquadMemberIcon::OnCreated() { CanvasUtility::LetTouchesThrough(Owner()); }

void SquadMemberIcon::EnableHighlight(bool enable) {
    if (_glowModifier)
        _glowModifier->SetEnableGlow(enable);
}

void SquadMemberIcon::EnableDesaturation(bool enable) {
    if (_glowModifier)
        _glowModifier->SetDarken(enable);
}

void SquadMemberIcon::SetSelected(bool selected) {
    // A selection set while the animator is inactive is dropped, not kept for later.
    if (_animator && _animator->ActiveAndEnabled())
        _animator->SetBool("Selected", selected);
}
