/*
 * Shows the player's own alliance on two tabs, one for members and settings and one for raids.
 * InitMembers and InitRaids wire the controls to handlers, and InitializeAllianceTab and
 * InitializeRaidTab draw each tab from what the account manager holds at that moment. What the
 * player does goes out through coroutines that wait for the answer and then draw again from the
 * account, so the panel keeps little state of its own. What it does keep is the chosen raid group,
 * the last drawn emblem, and what the controls themselves hold, such as which page is active.
 */
#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

class AllianceMemberInfoItem;
class AllianceMemberInfoPopup;
class AllianceRaidCard;
class AllianceRaidDifficultyCard;
class AllianceRaidFarmCard;
class AllianceRaidMemberScore;
class AllianceRewardProgressBar;
class ChatHUD;
class Emblem;
class GravemoorEmblemManager;
class ImageFillHelper;
class QLVButton;
class QLVDropdown;
class QLVFancyButtonToggle;
class QLVToggle;
// The underlying type is spelled out so that the enum can be passed by value here without its
// definition, and it has to match the one in the definition.
enum class AllianceRoleManageAction : int;
struct Alliance;
struct AllianceMemberInfo;
struct AllianceRaid;
struct AllianceRaidData;
struct AllianceRaidGroupData;
struct CurrencyData;
struct EmblemStorage;
struct LootData;

/// The player's own alliance: who is in it, and which raid it rides.
class AlliancePanel : public Panel {
    OBJECT(AlliancePanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    // After opening it.
    void OpenAllianceTab() { Open(_allianceInfoTab); }
    void OpenRaidInfoTab() { Open(_raidInfoTab); }

    // Uses the member's state as an index into a list of four names, and gives an empty string for
    // a state outside it.
    static std::string GetRole(const AllianceMemberInfo& member);
    /// Or tells the player why he can't.
    static void AskToLeave(Action leave);
    /// How much of it the alliance has.
    static void ShowCurrency(const Alliance& alliance, const CurrencyData* currency, Text& amount, Image& icon);
    /// Where the player can earn some for it.
    static void ShowSources(CurrencyData* currency);

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    static void Open(const Ref<QLVToggle>& tab);
    void OnAllianceTab(bool isOn);
    void OnRaidInfoTab(bool isOn);
    void AllianceDataUpdated(Shared<Alliance> alliance);
    void OnAllianceUpdated();
    // Both are empty once he is in none, and the panel still fades out.
    const Alliance& OwnAlliance() const;
    // Returned by value, so RedrawUserList can erase and sort its own list without touching the
    // order the alliance has.
    std::vector<Shared<AllianceMemberInfo>> Members() const;
    void UpdateCurrency();
    void ShowCooldown();

    // Its members and settings, in AlliancePanelMembers.cpp.
    void InitMembers();
    void InitializeAllianceTab();
    void RedrawUserList();
    void OnMemberOptions(std::string userId);
    void AcceptJoinRequest(std::string userId) { Start(HandleJoinRequest(std::move(userId), true)); }
    void RejectJoinRequest(std::string userId) { Start(HandleJoinRequest(std::move(userId), false)); }
    // These coroutines take their strings by value because the text has to outlive the call: the
    // parameter is kept in the coroutine's frame while the caller's string may be gone.
    Task<> HandleJoinRequest(std::string userId, bool accept);
    Task<> ManageAllianceRole(std::string userId, AllianceRoleManageAction action);
    Task<> LeaveAllianceAsync();
    void ShowMotto();
    void OnConfirmMottoButton();
    Task<> UpdateMotto(std::string motto);
    Task<> TogglePrivacyAsync(bool open);
    void ShowEmblem();
    void OnEmblemSelected(std::string emblemFileName);
    Task<> UpdateEmblem(Shared<EmblemStorage> emblem);

    // Its raids, in AlliancePanelRaid.cpp.
    void InitRaids();
    void InitializeRaidTab();
    // May return null, so callers check the record before they read a name, image or prize from
    // it.
    const AllianceRaidData* RecordOf(const AllianceRaid* raid) const;
    void ShowRaidInactive();
    void ShowRaidInProgress();
    void UpdateRaidInProgressTimers();
    void ShowRaidSelectTop();
    // Expects one of the three page parents below; the other two are turned off.
    void ShowRaidSelectPage(const Ref<Object>& page);
    void ShowRaidCards();
    void ShowRaidGroupCards();
    void OnRaidSelectBackButton();
    void ShowRaidDifficulties(const AllianceRaidGroupData* group);
    void ShowRaidDifficultiesForFarm(const AllianceRaidGroupData* group);
    void OnStartRaid(const AllianceRaidData* raid);
    void OnSimRaid(const AllianceRaidData* raid);
    Task<> StartRaid(std::string raidId, bool isSimmed);
    void OnGoRaidButton();
    Task<> JoinAllianceRaid();
    void OnCancelRaidButton();
    Task<> CancelRaidAsync();
    Task<> UpdateScheduledWaitTime(bool waits);
    void ShowPrizes(const AllianceRaid* raid);

    Ref<Button> _closeButton, _openAllianceBrowserButton;
    Ref<QLVToggle> _allianceInfoTab, _raidInfoTab;
    Ref<Object> _allianceTabParent, _raidTabParent, _raidTabStatusGroup;
    Ref<Text> _raidTabStatusText, _raidCurrencyText, _raidCurrency2Text;
    Ref<Image> _raidCurrenyIcon, _raidCurreny2Icon;
    Ref<Button> _raidCurrencyButton, _raidCurrency2Button;
    Ref<ChatHUD> _chatHud;

    Ref<Text> _allianceNameTxt, _allianceMembersTxt, _lastUpdatedMottoText, _tributeResetTime;
    std::vector<Ref<AllianceMemberInfoItem>> _memberInfos;
    // Its interactable flag doubles as the "player is editing" state, which ShowMotto reads to
    // decide whether the text may be overwritten.
    Ref<InputField> _mottoInputTxt;
    Ref<QLVButton> _editMottoButton, _confirmMottoButton, _leaveButton;
    Ref<QLVFancyButtonToggle> _privateButton;
    Ref<Toggle> _showRequestTab, _showMembersTab;
    Ref<Object> _allianceTabBadge, _requestsTabBadge, _memberSortGroup;
    Ref<QLVDropdown> _memberSortDropdown;
    Ref<AllianceMemberInfoPopup> _memberOptionsPopup;
    Ref<Emblem> _emblemParent;
    Ref<QLVButton> _emblemEditor;

    Ref<Object> _raidInactiveParent, _raidInProgressParent, _raidSelectParent;
    // The pages inside _raidSelectParent. Which of them is active is the only record of where the
    // player is in the selection, and both the back button and ShowRaidCards read it.
    Ref<Object> _raidGroupParent, _raidDifficultyParent, _raidFarmParent;
    std::vector<Ref<AllianceRaidCard>> _raidGroupItems;
    std::vector<Ref<AllianceRaidDifficultyCard>> _raidDifficultyItems;
    std::vector<Ref<AllianceRaidFarmCard>> _raidFarmItems;
    Ref<QLVButton> _raidDifficultyBackButton;
    Ref<QLVToggle> _useWaitTime;
    Ref<Text> _farmCooldown, _raidStatusText, _raidProgressText, _raidInProgressTitle, _raidInProgressDescription;
    Ref<ImageFillHelper> _raidProgress;
    Ref<Image> _raidInProgressImage;
    std::vector<Ref<AllianceRaidMemberScore>> _raidMemberScores, _lastResultsRaidMemberScores;
    Ref<QLVButton> _prizeInfoButton, _goRaidButton, _cancelRaidButton;
    Ref<Text> _goRaidButtonText, _noRaidScoresText, _noRequestsText;
    Ref<Button> _selectRaidButton, _lastRaidRewardDetailsButton;
    Ref<Object> _lastResultsGroup, _lastResultsNoInfoGroup;
    Ref<Text> _lastResultsTimeText, _lastResultsTitleText;
    Ref<AllianceRewardProgressBar> _lastResultsProgress;

    GravemoorEmblemManager* _emblemManager = nullptr;
    // Both difficulty pages set this before they show themselves, so that ShowRaidCards can redraw
    // the open page without being told the group again.
    const AllianceRaidGroupData* _raidGroup = nullptr;  // whose difficulties are shown
    // ShowEmblem compares the emblem's text with this one and loads the layers only when they
    // differ.
    std::string _drawnEmblem;                           // as JSON
    std::string _allianceCooldownID;                    // the alliance that the player has been told of
};
