#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"

class MemoryMonitor;
class Text;

/// Frames, resolution and memory in a corner of the screen.
class PerformanceOverlay : public Component {
    OBJECT(PerformanceOverlay, Component)
protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Ref<Text> _text;
    Ref<MemoryMonitor> _memory;
    int _frames = 0;
    float _seconds = 0;  // both since the text was last written
};
