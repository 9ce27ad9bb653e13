#pragma once
#include "ui/Panel.h"

enum class SocialPlatformType : int;

/// Urges a guest to link his guild to an account, before he loses it with his device.
class AuthReminderPanel : public Panel {
    OBJECT(AuthReminderPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    Task<> LinkAccount(SocialPlatformType socialPlatform);

    Ref<Object> _facebookGroup, _googleGroup, _gamecenterGroup;
    Ref<Button> _facebookButton, _googleButton, _gamecenterButton;  // the last one is Apple's
    std::vector<Ref<Button>> _closeButtons;
};
