#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterChiclet;
class PlayerProfileIconFill;
class PlayerTitle;
struct AllianceInfo;
struct BattleResult;
struct LeaderboardEntry;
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
    /// His place on the arena's ladder, or nothing.
    Task<Shared<LeaderboardEntry>> FindPvpEntry(std::string userId);
    void ShowPvp(const LeaderboardEntry* entry);
    void SetPvpCharacters(const BattleResult& battleResult);
    void UppdateMuteStatus();
    void SetMuted(bool muted);

    Ref<Object> _panelGroup, _allianceGroup, _characterParent, _accountActionGroup, _pvpGroup;
    Ref<Text> _userName, _userId, _lastLogin, _allianceText, _totalPowerText, _pvpRankText, _pvpPowerText;
    Ref<Image> _pvpTierIcon;
    Ref<PlayerProfileIconFill> _playerBadge;
    Ref<PlayerTitle> _title;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Button> _allianceButton, _muteButton, _unmuteButton;
    TemplateOf<CharacterChiclet> _characterChiclet;
    std::vector<Ref<CharacterChiclet>> _pvpTeam;

    std::vector<Ref<CharacterChiclet>> _characterChiclets;  // those left over are switched off
    std::string _shownId, _mutedName, _allianceId;
    int _requests = 0;  // the last one counts
};
