#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// A short warning that goes away by itself. The next one takes its place.
class ErrorStingerPanel : public Panel {
    OBJECT(ErrorStingerPanel, Panel)
public:
    static void Show(std::string message);
    void Setup(std::string message);
    static void DebugTest() { Show("This is a test warning message!"); }

    void Init() override;

protected:
    void OnFrame() override;

private:
    float _duration = 2.5f;
    Ref<Text> _text;
    float _endTime = 0;
};
