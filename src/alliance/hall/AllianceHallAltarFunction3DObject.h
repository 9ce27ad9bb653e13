#pragma once
#include "engine/scene/Object.h"

class AudioSource;

/// What is built on an altar. It shines the more, the higher its level is.
class AllianceHallAltarFunction3DObject : public Component {
    OBJECT(AllianceHallAltarFunction3DObject, Component)
public:
    /// Above each of these something is added.
    static constexpr int TIER1 = 3, TIER2 = 6, TIER3 = 9;

    /// Whether it has another level now. The first one comes without a sound.
    bool CheckLevelUp(int level);

private:
    Ref<Object> _tierOneVFX, _tierTwoVFX, _tierThreeVFX;
    Optional<AudioSource> _sfxForAltarLevelUp;
    int _currentLevel = 0;
};
