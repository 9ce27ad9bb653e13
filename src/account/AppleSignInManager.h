#pragma once
#include "engine/device/SignIn.h"
#include "engine/scene/Component.h"

/// Keeps Apple's sign-in running, on the devices that have it.
class AppleSignInManager : public Component {
    OBJECT(AppleSignInManager, Component)
public:
    void Initialize();
    SignIn::Apple::Manager* AppleAuth() const { return _appleAuth.get(); }

private:
    void OnFrame() override;

    std::unique_ptr<SignIn::Apple::Manager> _appleAuth;
};
