/*
 * Lists the fields of cast effects and normalises their locator tags, so that " Left Hand "
 * becomes "left_hand".
 */
#include "model/abilities/CastFXGroup.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(CastFXLocatorPair, _fx, _attachToCaster, _inheritScale, _radiusAsScale, _multiplyScale, _locatorTag, _positionOffset,
       _rotationType)
FIELDS(CastFXGroup, _onCastStart, _onCastLoop, _onCastExecute)

void CastFXLocatorPair::Validate() {
    std::string_view blanks = " \t\r\n";
    // A tag of blanks alone is emptied here; the next line then gets npos + 1, which is 0, and
    // erases nothing.
    _locatorTag.erase(0, _locatorTag.find_first_not_of(blanks));
    _locatorTag.erase(_locatorTag.find_last_not_of(blanks) + 1);
    for (char& c : _locatorTag)
        c = c == ' ' ? '_' : c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
}

void CastFXGroup::Validate() {
    for (auto* pair : {&_onCastStart, &_onCastLoop, &_onCastExecute})
        if (*pair)
            (*pair)->Validate();
}
