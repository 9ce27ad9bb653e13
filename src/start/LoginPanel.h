#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

enum class SocialPlatformType : int;

/// Lets the player choose how to sign in. The login state does the rest, and comes back here when that fails.
class LoginPanel : public Panel {
    OBJECT(LoginPanel, Panel)
public:
    void Init() override;

    /// False when the sign-in was refused.
    Task<bool> AsyncLogin(SocialPlatformType platform);

private:
    void OnNewCustomAccount();
    void OnExistingAccount();
    void OnGuest();
    Task<> LoginWithTypedId(std::string id);
    void ShowSigningIn(bool signingIn);

    Ref<Object> _loadingClickBlockerGroup, _tapToStartGroup;
    Ref<Button> _createNewCustomAccount, _existingButton, _googleButton, _gamecenterButton, _facebookButton, _guestButton;
    Ref<InputField> _existingAccountInput;
    Ref<Text> _versionInfo;
    std::map<std::string, std::string> _signIns;  // by the ids that he has typed: what the device remembered then
};
