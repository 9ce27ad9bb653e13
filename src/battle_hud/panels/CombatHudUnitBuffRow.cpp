/*
 * Fills one row from a buff as it stands at the call. Nothing here counts the time down
 * afterwards, so the seconds shown change only when Init runs again.
 */
#include "battle_hud/panels/CombatHudUnitBuffRow.h"
#include "combat/effects/Buff.h"
#include "combat/units/Unit.h"
#include "model/abilities/BuffData.h"

FIELDS(CombatHudUnitBuffRow, _icon, _defaultIcon, _duration, _name, _description, _casterText)

static const float AS_GOOD_AS_ENDLESS = 1000;

void CombatHudUnitBuffRow::Init(const Buff& buff) {
    const BuffData& data = *buff.Data();
    // A buff without a remaining duration is given 1000, and from 1000 up the text stays empty. A
    // remaining 12.5 reads "12.50s".
    const float seconds = buff.DurationRemaining().value_or(AS_GOOD_AS_ENDLESS);
    const Unit* source = UnitOrRemains(buff.Context().Source);
    _icon->SetSprite(data._miniIconAsset.HasPath() ? data._miniIconAsset : _defaultIcon);
    _duration->SetText(seconds < AS_GOOD_AS_ENDLESS ? Format("{0:N2}s", seconds) : "");
    _name->SetText(data._displayName);
    _description->SetText(data._displayDescription);
    _casterText->SetActive(source != nullptr);
    if (source)
        _casterText->SetText("Source: " + source->Owner().Name());
}
