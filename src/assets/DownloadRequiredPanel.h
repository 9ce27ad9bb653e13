#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// Tells the player how much must be downloaded, and waits for his OK.
class DownloadRequiredPanel : public Panel {
    OBJECT(DownloadRequiredPanel, Panel)
public:
    Signal<> OnDownloadOk;

    void Init() override;
    void Init(int64_t updateSize);

private:
    void OnOkPressed();

    Ref<Button> _okButton;
    Ref<Text> _updateText;
};
