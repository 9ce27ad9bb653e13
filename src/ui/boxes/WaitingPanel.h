#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// Takes all touches while a server is asked. After a moment it also says so. It has no closing motion: the next wait may begin
/// at once.
class WaitingPanel : public Panel {
    OBJECT(WaitingPanel, Panel)
public:
    void SetLoadingText(std::string text) { _loadingText->SetText(std::move(text)); }

    int Waits = 0;  // it stays until the last of them is over

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void ShowSign();

    Ref<Text> _loadingText;
    Ref<Widget> _sign;
    double _openedAt = 0;
};
