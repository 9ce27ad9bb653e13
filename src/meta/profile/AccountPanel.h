/*
 * Declares the panel where the player edits his name, portrait and title and links or unlinks his
 * sign-in platforms. The editors share a pattern: a Show method for the group, a press handler
 * that takes the slot, a confirm handler, and a coroutine that takes the chosen id. For signing
 * in, Providers() gives one row per platform, tying its id field to its widgets.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "model/realtime/RealtimeProtocol.h"
#include "ui/Panel.h"

class PlayerProfileIconFill;
class PlayerTitle;
class ProfilePortraitSlotButton;
class ProfileTitleSlotButton;
// The fixed underlying type lets this header pass the enum by value without its definition, which
// must keep int as well.
enum class SocialPlatformType : int;
struct AuthenticationResult;

/// The player's own charter: his name, face and title, how he signs in, and the ways out of the game.
class AccountPanel : public Panel {
    OBJECT(AccountPanel, Panel)
public:
    void Init() override;
    void UpdateVisuals();

    /// Both tell the player how it went.
    Task<> LinkAccount(SocialPlatformType platformType);
    Task<> UnlinkAccount(SocialPlatformType platformType);

protected:
    void OnOpen() override;

private:
    struct Provider {
        SocialPlatformType Kind;
        // A pointer to member: it names the field of RealtimeUser that holds this platform's id,
        // and yields the id only when applied to a user.
        std::string RealtimeUser::* Id;
        bool IsHere;  // on this device
        Ref<Object> Group, LinkedGroup;
        Ref<Button> LinkButton, UnlinkButton;
    };
    std::vector<Provider> Providers() const;
    Task<> UpdateSocialVisuals();
    bool AnyAccountLinked() const;
    /// Nothing, and a box, when it fails.
    static Task<std::optional<AuthenticationResult>> SignInWith(SocialPlatformType platformType);

    void ShowProfileEditGroup(bool show) { _editUserNameParent->SetActive(show); }
    void OnChangeUserNameButton();
    void ShowPortraitEdit(bool show);
    void OnPortraitSlotPressed(ProfilePortraitSlotButton* slot);
    void OnEditPotraitConfirmButton();
    // Taken by value, since a coroutine can outlive its caller's string and a reference could
    // dangle after the first suspension.
    Task<> ChangePortrait(std::string portraitId);
    void ShowTitleEdit(bool show);
    void OnTitleSlotPressed(ProfileTitleSlotButton* slot);
    void OnEditTitleConfirmButton();
    Task<> ChangeTitle(std::string titleId);

    void OnEmailButton();
    void OnResetButton();

    Ref<Button> _editUsernameButton, _closeButton, _cancelEditUsernameButton, _changeUserNameButton;
    Ref<Button> _changeIconButton, _changeTitleButton, _portraitEditButton, _editPotraitOkButton, _editTitleOkButton;
    std::vector<Ref<Button>> _closeEditorButtons;
    Ref<Object> _editUserNameParent, _editPortraitParent, _editPotraitRosterContent, _editTitleParent, _editTitleRosterContent;
    TemplateOf<ProfilePortraitSlotButton> _portraitSlot;
    TemplateOf<ProfileTitleSlotButton> _titleSlot;

    Ref<PlayerProfileIconFill> _userIconGroup;
    Ref<Text> _userId, _versionInfo, _powerRatingText, _allianceText, _username;
    Ref<Object> _allianceGroup;
    Ref<PlayerTitle> _playerTitle;

    Ref<Object> _facebookGroup, _facebookLinkedGroup, _googleGroup, _googleLinkedGroup;
    Ref<Object> _gamecenterGroup, _gamecenterLinkedGroup;  // Apple's sign-in
    Ref<Button> _facebookButton, _facebookUnlinkButton, _googleButton, _googleUnlinkButton;
    Ref<Button> _gamecenterButton, _gamecenterUnlinkButton;
    Ref<Button> _resetButton, _discordButton, _websiteButton, _emailButton, _settingsButton;

    Ref<ProfilePortraitSlotButton> _selectedPortraitSlot;
    Ref<ProfileTitleSlotButton> _selecteTitleSlot;
    // Empty until an account has been stored, so test it before reading.
    std::optional<RealtimeAccount> _nakamaAccount;  // as last fetched
    int _socialUpdates = 0;
    bool _isUnlinking = false;
};
