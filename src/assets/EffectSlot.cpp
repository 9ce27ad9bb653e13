/*
 * Gives a held place back at most once, because _pools is emptied before the count goes down.
 */
#include "assets/EffectSlot.h"
#include "assets/TemplatePoolManager.h"

FIELDS(EffectSlot)

void EffectSlot::Hold(TemplatePoolManager* pools) {
    _pools = pools;
    // An object that is already off won't be disabled again, so the place goes back at once.
    if (!ActiveAndEnabled())
        OnDisabled();
}

void EffectSlot::OnDisabled() {
    if (const Ref<TemplatePoolManager> pools = std::exchange(_pools, nullptr))
        pools->DecrimentFXCount();
}
