#pragma once
#include "engine/canvas/Controls.h"

/// How many heroes already wear the gear that the main campaign's next boss asks for.
class ManageCharactersNextBossProgress : public Component {
    OBJECT(ManageCharactersNextBossProgress, Component)
public:
    /// Hides itself when there is no such boss, or he asks for none.
    void Init();

private:
    Ref<Image> _bossImage;
    Ref<Text> _nextGearTierText, _progressText;
    Ref<Slider> _fillBar;
    Ref<Object> _completeGroup, _incompleteGroup;
};
