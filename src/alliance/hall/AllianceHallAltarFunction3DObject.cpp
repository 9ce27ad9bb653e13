/*
 * Switches an altar's effects by its level and plays a sound when an earlier level changes.
 */
#include "alliance/hall/AllianceHallAltarFunction3DObject.h"
#include "engine/audio/AudioSource.h"

FIELDS(AllianceHallAltarFunction3DObject, _tierOneVFX, _tierTwoVFX, _tierThreeVFX, _sfxForAltarLevelUp)

bool AllianceHallAltarFunction3DObject::CheckLevelUp(int level) {
    if (level == _currentLevel)
        return false;
    // Level 3 still shows nothing, 4 the first effect and 10 all three.
    _tierOneVFX->SetActive(level > TIER1);
    _tierTwoVFX->SetActive(level > TIER2);
    _tierThreeVFX->SetActive(level > TIER3);
    if (std::exchange(_currentLevel, level) != 0 && _sfxForAltarLevelUp)
        _sfxForAltarLevelUp->Play();
    return true;
}
