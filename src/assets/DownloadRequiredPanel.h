#pragma once
#include "engine/canvas/Text.h"
#include "ui/boxes/MessagePanel.h"

/// Tells the player how much must be downloaded, and waits for his OK.
class DownloadRequiredPanel : public MessagePanel {
    OBJECT(DownloadRequiredPanel, MessagePanel)
public:
    Signal<> OnDownloadOk;

    void Init() override;
    void Init(int64_t updateSize);

private:
    void OnOkPressed();

    Ref<Button> _okButton;
    Ref<Text> _updateText;
};
