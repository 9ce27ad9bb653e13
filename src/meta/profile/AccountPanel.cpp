#include "meta/profile/AccountPanel.h"
#include "account/AccountManager.h"
#include "account/AuthenticationResult.h"
#include "account/CommunityLinks.h"
#include "account/NameYourselfPanel.h"
#include "account/SocialAuthentication.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/MemberName.h"
#include "engine/device/Device.h"
#include "engine/http/Http.h"
#include "meta/profile/ProfilePortraitSlotButton.h"
#include "meta/profile/ProfileTitleSlotButton.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/achievements/ClientActionType.h"
#include "model/alliance/Alliance.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/globals/GameVersionGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "net/NetworkSettings.h"
#include "realtime/SessionManager.h"
#include "store/IAPPurchasingManager.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/PlayerProfileIconFill.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

FIELDS(AccountPanel, _editUsernameButton, _closeButton, _editUserNameParent, _cancelEditUsernameButton, _changeUserNameButton,
       _changeIconButton, _changeTitleButton, _portraitEditButton, _editPortraitParent, _editPotraitOkButton,
       _editPotraitRosterContent, _portraitSlot, _editTitleParent, _editTitleOkButton, _editTitleRosterContent, _titleSlot,
       _closeEditorButtons, _userIconGroup, _userId, _versionInfo, _powerRatingText, _allianceGroup, _allianceText, _username,
       _playerTitle, _facebookGroup, _facebookLinkedGroup, _facebookButton, _facebookUnlinkButton, _googleGroup,
       _googleLinkedGroup, _googleButton, _googleUnlinkButton, _gamecenterGroup, _gamecenterLinkedGroup, _gamecenterButton,
       _gamecenterUnlinkButton, _resetButton, _discordButton, _websiteButton, _emailButton, _settingsButton)

static constexpr const char* LOGOUT_TEXT =
    "Do you want to logout of your current account and return to the account login screen? <b>If you are playing on a guest "
    "account, you will NOT be able to log into this account again.</b>";
static constexpr const char* GUEST_LOGOUT_TEXT =
    "You are currently playing on a guest account. <b>You will not be able to recover "
    "this account.</b> Are you sure you want to logout?";

void AccountPanel::Init() {
    Panel::Init();
    auto on = [this](const Ref<Button>& button, auto action) { button->OnClick.AddListener(this, action); };
    on(_closeButton, [this] { Close(true); });
    on(_editUsernameButton, [this] { ShowProfileEditGroup(true); });
    for (const Ref<Button>& choice : {_cancelEditUsernameButton, _changeUserNameButton, _changeIconButton, _changeTitleButton})
        on(choice, [this] { ShowProfileEditGroup(false); });
    on(_changeUserNameButton, &AccountPanel::OnChangeUserNameButton);
    on(_changeIconButton, [this] { ShowPortraitEdit(true); });
    on(_portraitEditButton, [this] { ShowPortraitEdit(true); });
    on(_editPotraitOkButton, &AccountPanel::OnEditPotraitConfirmButton);
    on(_changeTitleButton, [this] { ShowTitleEdit(true); });
    on(_editTitleOkButton, &AccountPanel::OnEditTitleConfirmButton);
    for (const Ref<Button>& button : _closeEditorButtons)
        on(button, [this] {
            ShowPortraitEdit(false);
            ShowTitleEdit(false);
        });
    for (const Provider& provider : Providers()) {
        on(provider.LinkButton, [this, kind = provider.Kind] { Start(LinkAccount(kind)); });
        on(provider.UnlinkButton, [this, kind = provider.Kind] { Start(UnlinkAccount(kind)); });
    }
    on(_discordButton, [] { CommunityLinks::Visit(ClientActionType::VisitDiscord); });
    on(_websiteButton, [] { CommunityLinks::Visit(ClientActionType::VisitForums); });
    on(_emailButton, &AccountPanel::OnEmailButton);
    on(_settingsButton, std::cref(Screens::Settings));
    on(_resetButton, &AccountPanel::OnResetButton);
}

void AccountPanel::OnOpen() {
    Panel::OnOpen();
    ShowProfileEditGroup(false);
    ShowPortraitEdit(false);
    ShowTitleEdit(false);
    UpdateVisuals();
}

void AccountPanel::UpdateVisuals() {
    const UserAccount& account = *_accountManager->UserAccount();
    _username->SetPlainText(account.UserInfo->GuildName);
    _userId->SetPlainText(account.Id);
    _userIconGroup->Init();
    const bool isInAlliance = _accountManager->IsInAlliance();
    _allianceGroup->SetActive(isInAlliance);
    if (isInAlliance)
        _allianceText->SetPlainText("Alliance: " + _accountManager->AllianceInfo()->Alliance->Name);

    double power = 0;
    for (const Shared<Character>& character : *account.Characters)
        if (CharacterUtils::GetCharacterClass(character.get()))  // or he is of a newer game than this one
            power += CharacterUtils::CalculatePowerLevel(character.get(), account, *_staticDataManager);
    _powerRatingText->SetText(NumberText(power, "N0"));
    _playerTitle->SetTitle(account.UserInfo->UserTitle);
    _versionInfo->SetText(Format("Version: {0} ({1}) {2}", Device::AppVersion(),
                                 _staticDataManager->Get<GameVersionGlobalsData>()->_gameDataVersion,
                                 MemberName(NetworkSettings::Environment())));
    Start(UpdateSocialVisuals());
}

// How he signs in.

std::vector<AccountPanel::Provider> AccountPanel::Providers() const {
    const Device::PlatformKind device = Device::Platform();
    return {{SocialPlatformType::Facebook, &RealtimeUser::facebook_id, true, _facebookGroup, _facebookLinkedGroup,
             _facebookButton, _facebookUnlinkButton},
            {SocialPlatformType::GooglePlay, &RealtimeUser::google_id, device == Device::PlatformKind::Android, _googleGroup,
             _googleLinkedGroup, _googleButton, _googleUnlinkButton},
            {SocialPlatformType::AppleSignIn, &RealtimeUser::apple_id, device == Device::PlatformKind::iPhone, _gamecenterGroup,
             _gamecenterLinkedGroup, _gamecenterButton, _gamecenterUnlinkButton}};
}

Task<> AccountPanel::UpdateSocialVisuals() {
    const int update = ++_socialUpdates;
    for (const Provider& provider : Providers()) {
        provider.Group->SetActive(false);
        provider.LinkedGroup->SetActive(false);
    }
    try {
        RealtimeAccount account = co_await _sessionManager->GetAccount();
        if (update != _socialUpdates)
            co_return;
        _nakamaAccount = std::move(account);
    } catch (const std::exception&) {  // the log has it already
        co_return;
    }
    for (const Provider& provider : Providers()) {
        const bool isLinked = !(_nakamaAccount->user.*provider.Id).empty();
        provider.Group->SetActive(provider.IsHere && !isLinked);
        provider.LinkedGroup->SetActive(provider.IsHere && isLinked);
    }
}

bool AccountPanel::AnyAccountLinked() const { return _nakamaAccount && _nakamaAccount->user.IsLinked(); }

Task<std::optional<AuthenticationResult>> AccountPanel::SignInWith(SocialPlatformType platformType) {
    AuthenticationResult result = co_await SocialAuthentication::Authenticate(platformType, false);
    if (result.Success)
        co_return result;
    MessageBoxPanel::ShowMessageBox("Authentication Error", "Account authentication had a problem. " + result.Error);
    co_return std::nullopt;
}

Task<> AccountPanel::LinkAccount(SocialPlatformType platformType) {
    const WaitingGuard waiting;
    const std::optional<AuthenticationResult> proof = co_await SignInWith(platformType);
    if (!proof)
        co_return;
    bool isLinked = false;
    try {
        isLinked = co_await _sessionManager->LinkAccount(platformType, *proof, true);
    } catch (const std::exception&) {  // the player has been told
        co_return;
    }
    if (!isLinked) {
        MessageBoxPanel::ShowMessageBox("Link Error", "Account was not successfully linked.");
        co_return;
    }
    proof->Save();
    MessageBoxPanel::ShowMessageBox("Link Success", "Account was successfully linked.");
    Start(UpdateSocialVisuals());
}

/// One at a time: a second tap would report an error over the first one's success.
Task<> AccountPanel::UnlinkAccount(SocialPlatformType platformType) {
    if (_isUnlinking)
        co_return;
    const FlagGuard unlinking(_isUnlinking);
    const std::optional<AuthenticationResult> proof = co_await SignInWith(platformType);
    if (!proof)
        co_return;
    bool isUnlinked = false;
    try {
        isUnlinked = co_await _sessionManager->UnlinkAccount(platformType, *proof);
    } catch (const std::exception&) {  // the player has been told
        co_return;
    }
    MessageBoxPanel::ShowMessageBox(isUnlinked ? "Unlink Success" : "Unlink Error",
                                    isUnlinked ? "Account was successfully unlinked." : "Account was not successfully unlinked.");
    if (isUnlinked)
        Start(UpdateSocialVisuals());
}

// Who he is to others.

void AccountPanel::OnChangeUserNameButton() {
    auto* panel = _uiManager->Open<NameYourselfPanel>();
    panel->SetUserNameToCurrent();
    panel->OnPanelClose.AddListenerOneShot(this, &AccountPanel::UpdateVisuals);
}

void AccountPanel::ShowPortraitEdit(bool show) {
    _editPortraitParent->SetActive(show);
    _editPotraitRosterContent->DestroyChildren();
    _selectedPortraitSlot = nullptr;
    if (!show)
        return;
    const UserAccount& account = *_accountManager->UserAccount();
    for (ProfilePortraitData* portrait : ProfilePortraitUtility::GetUnlockedProfilePortraits(account)) {
        const Ref<ProfilePortraitSlotButton> slot = _portraitSlot.Instantiate(_editPotraitRosterContent.Get());
        slot->Init(portrait);
        slot->SlotPressedSignal.AddListener(this, &AccountPanel::OnPortraitSlotPressed);
        if (portrait->_guid == account.UserInfo->UserIcon)
            OnPortraitSlotPressed(slot.Get());
    }
}

void AccountPanel::OnPortraitSlotPressed(ProfilePortraitSlotButton* slot) {
    if (_selectedPortraitSlot)
        _selectedPortraitSlot->SetSelected(false);
    _selectedPortraitSlot = slot;
    slot->SetSelected(true);
}

void AccountPanel::OnEditPotraitConfirmButton() {
    Start(ChangePortrait(_selectedPortraitSlot ? _selectedPortraitSlot->Portrait()->_guid : ""));
}

Task<> AccountPanel::ChangePortrait(std::string portraitId) {
    ShowPortraitEdit(false);
    if (portraitId.empty())
        co_return;
    co_await _accountManager->ChangePortrait(std::move(portraitId));
    UpdateVisuals();
}

void AccountPanel::ShowTitleEdit(bool show) {
    _editTitleParent->SetActive(show);
    _editTitleRosterContent->DestroyChildren();
    _selecteTitleSlot = nullptr;
    if (!show)
        return;
    const UserAccount& account = *_accountManager->UserAccount();
    std::vector<ProfileTitleData*> titles = ProfilePortraitUtility::GetUnlockedProfileTitles(account);
    titles.insert(titles.begin(), nullptr);  // no title
    for (const ProfileTitleData* title : titles) {
        const Ref<ProfileTitleSlotButton> slot = _titleSlot.Instantiate(_editTitleRosterContent.Get());
        slot->Init(title);
        slot->SlotPressedSignal.AddListener(this, &AccountPanel::OnTitleSlotPressed);
        if ((title ? title->_guid : "") == account.UserInfo->UserTitle)
            OnTitleSlotPressed(slot.Get());
    }
}

void AccountPanel::OnTitleSlotPressed(ProfileTitleSlotButton* slot) {
    if (_selecteTitleSlot)
        _selecteTitleSlot->SetSelected(false);
    _selecteTitleSlot = slot;
    slot->SetSelected(true);
}

void AccountPanel::OnEditTitleConfirmButton() {
    const ProfileTitleData* title = _selecteTitleSlot ? _selecteTitleSlot->Title() : nullptr;
    Start(ChangeTitle(title ? title->_guid : ""));
}

Task<> AccountPanel::ChangeTitle(std::string titleId) {
    ShowTitleEdit(false);
    co_await _accountManager->ChangeTitle(std::move(titleId));
    UpdateVisuals();
}

// The ways out.

void AccountPanel::OnEmailButton() {
    const UserAccount& account = *_accountManager->UserAccount();
    std::string link = _staticDataManager->Globals()->_emailLink;
    if (!link.starts_with("mailto:"))
        link.insert(0, "mailto:");
    Log::Debug("opening: " + link);  // without what follows: who knows the id can sign in with it
    const std::string body =
        Format("======\r\nuserID:{0}\r\nuserName:{1}\r\n======\r\n", account.Id, account.UserInfo->GuildName);
    Device::OpenLink(link + "?subject=" + Http::Escape("Feedback for Gravemoor") + "&body=" + Http::Escape(body));
}

/// With all that this guild has paid for. What a guest still waits for goes to his next one: he never comes back to this.
static Task<> LogOut() {
    const WaitingGuard waiting;
    co_await ServiceLocator::Get<IAPPurchasingManager>()->FinishPurchases();
    SocialAuthentication::ForgetPlayer(true);
}

void AccountPanel::OnResetButton() {
    ConfirmYesNoPanel::ShowConfirmPanel("Are you sure?", LOGOUT_TEXT, [this] {
        if (AnyAccountLinked())
            Start(LogOut());
        else
            ConfirmYesNoPanel::ShowConfirmPanel("Warning", GUEST_LOGOUT_TEXT, [] { SocialAuthentication::ForgetPlayer(true); });
    });
}
