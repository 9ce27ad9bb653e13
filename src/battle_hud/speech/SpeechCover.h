#pragma once
#include "engine/scene/Component.h"

/// Something that lies over the speech bubbles: it fades while it would hide one.
class SpeechCover : public Component {
    OBJECT(SpeechCover, Component)
protected:
    void OnFrame() override;
};
