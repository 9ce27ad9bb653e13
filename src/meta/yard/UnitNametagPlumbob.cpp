/*
 * Writes the text of a name tag: an override label replaces everything, level line included;
 * otherwise the name of the unit's owner object is used.
 */
#include "meta/yard/UnitNametagPlumbob.h"
#include "combat/units/Unit.h"
#include "engine/base/Format.h"

FIELDS(UnitNametagPlumbob, _nameText, _levelFormat)

void UnitNametagPlumbob::SetData(const Unit& unit, bool, bool showLevel, const std::optional<std::string>& overrideLabel) {
    std::string level = showLevel ? Format("<material={0}>[Lv.{1}]</material>\n", _levelFormat, unit.CurrentLevel) : "";
    _nameText->SetText(overrideLabel.value_or(level + unit.Owner().Name()));
}
