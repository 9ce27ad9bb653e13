/*
 * Initialize creates the manager only where it is supported, so callers of AppleAuth() must expect
 * null elsewhere.
 */
#include "account/AppleSignInManager.h"

FIELDS(AppleSignInManager)

void AppleSignInManager::Initialize() {
    if (SignIn::Apple::IsSupported())
        _appleAuth = std::make_unique<SignIn::Apple::Manager>();
}

void AppleSignInManager::OnFrame() {
    if (_appleAuth)
        _appleAuth->Update();
}
