/*
 * Gets Facebook ready in the background when the component is created.
 */
#include "account/FacebookInitializer.h"
#include "engine/device/SignIn.h"

FIELDS(FacebookInitializer)

static Task<> Activate() {
    // If it can't be initialized, the calls below are skipped.
    if (!SignIn::Facebook::IsInitialized() && !co_await SignIn::Facebook::Initialize())
        co_return;
    SignIn::Facebook::SetAdvertiserTracking(true);
    SignIn::Facebook::ActivateApp();
}

void FacebookInitializer::OnCreated() { Start(Activate()); }
