#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterChiclet;
class PlayerProfileIconFill;
class PlayerTitle;
struct AllianceInfo;
struct UserAccount;

/// Another player's charter, and who fights for him.
class ProfilePanel : public Panel {
    OBJECT(ProfilePanel, Panel)
public:
    void Init() override;
    /// After it was opened. With `showAccountSettings` he can be muted.
    Task<> InitAsync(std::string userId, bool showAccountSettings);

private:
    void ShowAccountAcountsGroup(bool show) { _accountActionGroup->SetActive(show); }
    void UpdateVisuals(const UserAccount& user, const AllianceInfo* alliance);
    void ShowCharacters(const UserAccount& user);
    void UppdateMuteStatus();
    void SetMuted(bool muted);

    Ref<Object> _panelGroup, _allianceGroup, _characterParent, _accountActionGroup;
    Ref<Text> _userName, _userId, _lastLogin, _allianceText, _totalPowerText;
    Ref<PlayerProfileIconFill> _playerBadge;
    Ref<PlayerTitle> _title;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Button> _muteButton, _unmuteButton;
    TemplateOf<CharacterChiclet> _characterChiclet;

    std::vector<Ref<CharacterChiclet>> _characterChiclets;  // those left over are switched off
    std::string _shownId, _mutedName;
    int _requests = 0;  // the last one counts
};
