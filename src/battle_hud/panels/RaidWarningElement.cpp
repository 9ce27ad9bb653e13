/*
 * Shows one warning until its animation ends, then gives its object back to the template pool.
 * Setup restarts the animation and OnFrame waits for it to stop.
 */
#include "battle_hud/panels/RaidWarningElement.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/Ability.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"
#include "services/ServiceLocator.h"

FIELDS(RaidWarningElement, _abilityIcon, _label, _animator)

void RaidWarningElement::OnCreated() { CanvasUtility::LetTouchesThrough(Owner()); }

void RaidWarningElement::Setup(const AbilityInfo& ability) {
    const AbilityData& data = *ability.Data();
    Setup(data._abilityIconAsset, Format("{0} incoming in {1:N1} seconds!", data._displayName, data._castTime));
    // Set last, because the other Setup resets it.
    _ability = &ability;
}

bool RaidWarningElement::IsOfOne(const std::vector<std::shared_ptr<Ability>>& abilities) const {
    // Compared by address, so a row that was set up with plain text matches no ability.
    return std::ranges::any_of(abilities, [&](const auto& ability) { return &ability->AbilityInfo == _ability; });
}

void RaidWarningElement::Setup(const AssetReference& icon, std::string text) {
    // A pooled row may still hold the ability of its last use.
    _ability = nullptr;
    _abilityIcon->SetSprite(icon);
    _label->SetText(std::move(text));
    if (_animator)
        return _animator->Restart();
    // OnFrame ends a row only by its animator, so without one it would stay for good.
    Log::Error("missing animator signal in raid warning element");
    Recycle();
}

void RaidWarningElement::OnFrame() {
    if (_animator && !_animator->IsMoving())
        Recycle();
}

void RaidWarningElement::Recycle() { ServiceLocator::Get<TemplatePoolManager>()->Release(&Owner()); }
