/*
 * Checks which kind of sign-in a device gets and how attempts of each kind end. The tests steer
 * the providers through the fields of SignIn's local ones, wait for an answer through Ask, and
 * compare the result's id or error. Where a failure is also logged, the test takes the expected
 * entry with TookError.
 */
#include "account/SocialAuthentication.h"
#include "account/AppleSignInManager.h"
#include "account/FacebookInitializer.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"

using enum SocialPlatformType;
using SocialAuthenticationTest = ScreenTest;

static AuthenticationResult Ask(SocialPlatformType kind) { return Await(SocialAuthentication::Authenticate(kind, false)); }

TEST_F(SocialAuthenticationTest, EachPlatformHasItsKindUntilOneIsSaved) {
    using enum Device::PlatformKind;
    // Editor has to come last. The check at the top of each pass shows that the kinds before it
    // leave nothing saved, whereas Custom, once given, is kept: below, Android gets Custom instead
    // of the GooglePlay of the first pass.
    for (auto [platform, kind] : {std::pair(Android, GooglePlay), {iPhone, AppleSignIn}, {Other, Guest}, {Editor, Custom}}) {
        EXPECT_FALSE(Preferences::Has("AuthPlatform"));
        Device::SetPlatform(platform);
        EXPECT_EQ(SocialAuthentication::GetSocialPlatform(), kind);
    }
    Device::SetPlatform(Android);
    EXPECT_EQ(SocialAuthentication::GetSocialPlatform(), Custom);
    EXPECT_EQ(Ask(Custom).AuthId.size(), NewGuid().size());
}

TEST_F(SocialAuthenticationTest, ACustomSignInIsTheStoredOne) {
    // An entry that can't be read is a failure. It isn't replaced by a new id, as a missing entry
    // is in the test above.
    for (const char* unreadable : {"", "null", "{"}) {
        Preferences::SetString("AuthInfo", unreadable);
        EXPECT_FALSE(Ask(Custom).Success);
        EXPECT_TRUE(TookError("Auth error for platform Custom auth session=False: "));
    }
    AuthenticationResult::CreateCustomAuth("me").Save();
    // Compared as whole text, so a renamed field, another order or a new number for Custom, which
    // is 4 here, fails the test.
    const char* stored = R"({"Completed":true,"Success":true,"Error":null,"AuthId":"me","GameCenterInfo":null,"AuthType":4})";
    EXPECT_EQ(Preferences::GetString("AuthInfo"), stored);
    EXPECT_EQ(Ask(Custom).ToJSON(), stored);
}

TEST_F(SocialAuthenticationTest, KindsWithoutAProviderEndAtOnce) {
    for (auto [kind, name] : {std::pair(iOSGameCenter, "iOSGameCenter"), {AppleSignIn, "AppleSignIn"}}) {
        AuthenticationResult result = Ask(kind);
        EXPECT_FALSE(result.Success);
        EXPECT_EQ(result.Error, std::string(name) + " is not implemented on this platform.");
        EXPECT_TRUE(TookError(name));
    }
}

TEST_F(SocialAuthenticationTest, ProvidersFailInTheirOwnWords) {
    SignIn::LocalGooglePlay.Error = "Authentication canceled";
    EXPECT_FALSE(Ask(GooglePlay).Success);
    EXPECT_TRUE(LoggedErrors().empty());

    EXPECT_EQ(Ask(Facebook).Error, "Failed to initialize Facebook.");
    EXPECT_TRUE(TookError("Failed to initialize Facebook."));
    SignIn::LocalFacebook.IsInitialized = true;
    EXPECT_EQ(Ask(Facebook).Error, "Facebook link did not complete succesfully.");
    EXPECT_TRUE(TookError("Facebook login failed. This isn't available"));
    EXPECT_TRUE(TookError("ERROR: Facebook link"));
}

TEST_F(SocialAuthenticationTest, TwoAtOnceKeepTheirOwnResults) {
    SignIn::LocalFacebook.Refuses = false;
    // Not awaited yet, so the guest's attempt runs in between; a result shared by both would give
    // them the same id.
    auto slow = SocialAuthentication::Authenticate(Facebook, false);
    EXPECT_EQ(Ask(Guest).AuthId, Device::UniqueId());
    EXPECT_EQ(Await(std::move(slow)).AuthId, SignIn::LocalFacebook.Token);
    EXPECT_EQ(SignIn::LocalFacebook.Told, (std::vector<std::string>{"ActivateApp", "LogIn public_profile", "LogIn email"}));
}

TEST_F(SocialAuthenticationTest, TheProvidersObjectsWorkOnlyWhereTheProviderIs) {
    // The refusing pass goes first, because Told and Updates aren't reset: a call made in it would
    // still be counted in the second.
    for (bool isThere : {false, true}) {
        SignIn::LocalFacebook.Refuses = SignIn::LocalApple.Refuses = !isThere;
        Object::Create("Facebook")->Add<FacebookInitializer>();
        Object::Create("Apple")->Add<AppleSignInManager>()->Initialize();
        Robot::Run(0.1f);
        EXPECT_EQ(SignIn::LocalFacebook.Told.size(), isThere ? 2u : 0u);
        EXPECT_EQ(SignIn::LocalApple.Updates > 0, isThere);
    }
}
