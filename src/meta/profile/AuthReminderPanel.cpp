/*
 * Offers the sign-in platforms that fit the device and hands the chosen one to AccountPanel, which
 * does the linking and reports the outcome.
 */
#include "meta/profile/AuthReminderPanel.h"
#include "account/AuthenticationResult.h"
#include "engine/device/Device.h"
#include "meta/profile/AccountPanel.h"
#include "ui/CloseBy.h"
#include "ui/Reopen.h"

FIELDS(AuthReminderPanel, _facebookGroup, _googleGroup, _gamecenterGroup, _facebookButton, _googleButton, _gamecenterButton,
       _closeButtons)

void AuthReminderPanel::Init() {
    Panel::Init();
    // Each listener copies its platform, because this list of pairs is gone when Init returns and
    // the click comes later.
    for (auto& [button, platform] : {std::pair(_facebookButton, SocialPlatformType::Facebook),
                                     {_googleButton, SocialPlatformType::GooglePlay},
                                     {_gamecenterButton, SocialPlatformType::AppleSignIn}})
        button->OnClick.AddListener(this, [this, platform] { Start(LinkAccount(platform)); });
    CloseBy(_closeButtons, this);
}

void AuthReminderPanel::OnOpen() {
    Panel::OnOpen();
    _googleGroup->SetActive(Device::Platform() == Device::PlatformKind::Android);
    _gamecenterGroup->SetActive(Device::Platform() == Device::PlatformKind::iPhone);
}

Task<> AuthReminderPanel::LinkAccount(SocialPlatformType socialPlatform) {
    // Awaited first, so the reminder closes only after the attempt has ended; the task returns no
    // result, so a failed attempt that does not throw closes it too.
    co_await Reopen<AccountPanel>()->LinkAccount(socialPlatform);
    Close(true);
}
