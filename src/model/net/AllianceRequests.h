/*
 * Describes the alliance calls: finding, joining and leaving one, its settings and roles, its
 * statues and its raids. Calls with a body have a request and a response struct of their own, tied
 * together by an Endpoint constant at the end. Lookups send void and put their arguments into the
 * path. Apart from the search, answers carry an AllianceInfo, a UserAccount or both, so a caller
 * must check which of its copies the answer can renew.
 */
#pragma once
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

// Promote, Demote and Kick need a member named in the request; ForceLeaderPromote is for who makes
// himself leader.
ENUM_IN("Common.Alliance", AllianceRoleManageAction, Promote, Demote, Kick, ForceLeaderPromote)

struct CreateAllianceRequest : BaseRequest {
    RECORD(CreateAllianceRequest, BaseRequest)
    std::string AccountID;
    std::string AllianceName;
};
struct CreateAllianceResponse {
    RECORD(CreateAllianceResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    // The :: names the type, which the member of the same name would otherwise hide.
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct JoinAllianceRequest : BaseRequest {
    RECORD(JoinAllianceRequest, BaseRequest)
    std::string AccountID;
    std::string AllianceId;
};
struct JoinAllianceResponse {
    RECORD(JoinAllianceResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct LeaveAllianceRequest : BaseRequest {
    RECORD(LeaveAllianceRequest, BaseRequest)
    std::string AccountID;
};
// Only the account comes back; there is no AllianceInfo here to read.
struct LeaveAllianceResponse {
    RECORD(LeaveAllianceResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct FindAlliancesResponse {
    RECORD(FindAlliancesResponse)
    std::vector<Shared<Alliance>> Results;
};

/// What is none stays as it is. An empty motto is a motto.
struct ChangeAllianceSettingsRequest : BaseRequest {
    // The member is AccountId here but AccountID in the requests above. Both spellings occur in
    // this header, so check the struct before copying a line.
    RECORD(ChangeAllianceSettingsRequest, BaseRequest)
    std::string AccountId;
    std::optional<std::string> Motto;
    // A null pointer says here what an empty optional says for the other two.
    Shared<EmblemStorage> Emblem;
    // An optional rather than a bool, so that false can mean switching it off instead of not
    // given.
    std::optional<bool> UseRaidWaitTime;
};
struct ChangeAllianceSettingsResponse {
    RECORD(ChangeAllianceSettingsResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct ManageAllianceRoleRequest : BaseRequest {
    RECORD(ManageAllianceRoleRequest, BaseRequest)
    std::string AccountId;
    std::string AllianceMemberId;  // none for who makes himself leader
    // A request with no action set promotes, so set this for anything else.
    AllianceRoleManageAction Action = AllianceRoleManageAction::Promote;
};
struct ManageAllianceRoleResponse {
    RECORD(ManageAllianceRoleResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct HandleJoinRequestRequest : BaseRequest {
    RECORD(HandleJoinRequestRequest, BaseRequest)
    std::string AccountId;
    std::string RequestAccountId;
    // False by default, so a request left as it is refuses the player.
    bool Accepted = false;
};
struct HandleJoinRequestResponse {
    RECORD(HandleJoinRequestResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct ChangeAllianceStatueRequest : BaseRequest {
    RECORD(ChangeAllianceStatueRequest, BaseRequest)
    std::string AccountId;
    std::string StatueSlotId;  // the GUID of an AllianceStatue
    std::string StatueDataId;
};
struct ChangeAllianceStatueResponse {
    RECORD(ChangeAllianceStatueResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct AddAllianceStatueXPRequest : BaseRequest {
    RECORD(AddAllianceStatueXPRequest, BaseRequest)
    std::string AccountId;
    std::string StatueSlotId;
    // Materials and currencies can be given apart. One that isn't set is absent, which is not the
    // same as an empty dictionary.
    std::optional<StringIntDictionary> CraftingMatsToConvert;
    std::optional<StringIntDictionary> CurrenciesToConvert;
    bool DebugLevelUp = false;
};
struct AddAllianceStatueXPResponse {
    RECORD(AddAllianceStatueXPResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    // Both come back, since what is converted is the player's and the statue is the alliance's.
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct ClaimAllianceStatueRewardsRequest : BaseRequest {
    RECORD(ClaimAllianceStatueRewardsRequest, BaseRequest)
    std::string AccountId;
};
// Loot and account come back without an AllianceInfo, unlike in the other two statue calls.
struct ClaimAllianceStatueRewardsResponse {
    RECORD(ClaimAllianceStatueRewardsResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct StartAllianceRaidRequest : BaseRequest {
    RECORD(StartAllianceRaidRequest, BaseRequest)
    std::string AccountId;
    std::string AllianceRaidId;  // of its AllianceRaidData
    bool isSimmed = false;
};
struct StartAllianceRaidResponse {
    RECORD(StartAllianceRaidResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

// No raid is named here, unlike in StartAllianceRaidRequest; the same goes for the cancel request
// below.
struct JoinAllianceRaidRequest : BaseRequest {
    RECORD(JoinAllianceRaidRequest, BaseRequest)
    std::string AccountId;
};
struct JoinAllianceRaidResponse {
    RECORD(JoinAllianceRaidResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct AllianceRaidCancelRequest : BaseRequest {
    RECORD(AllianceRaidCancelRequest, BaseRequest)
    std::string AccountID;
};
struct AllianceRaidCancelResponse {
    RECORD(AllianceRaidCancelResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct AllianceRaidBattleSelectionRequest : BaseRequest {
    RECORD(AllianceRaidBattleSelectionRequest, BaseRequest)
    std::string AccountID;
    std::string AllianceRaidNodeId;
    // One request serves both ways: AllianceRaidNodeId names the node whether it is picked or
    // given back.
    bool CancelSelection = false;  // the node is free again
};
struct AllianceRaidBattleSelectionResponse {
    RECORD(AllianceRaidBattleSelectionResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

struct UpdateAllianceRaidNodeOfficerNoteRequest : BaseRequest {
    RECORD(UpdateAllianceRaidNodeOfficerNoteRequest, BaseRequest)
    std::string AccountId;
    std::string AllianceRaidNodeId;
    std::string OfficerNote;
    // Note and command travel together. Fill in both, or the one left out goes as its default, an
    // empty note or None.
    AllianceRaidNodeOfficerCommand OfficerCommand = AllianceRaidNodeOfficerCommand::None;
};
struct UpdateAllianceRaidNodeOfficerNoteResponse {
    RECORD(UpdateAllianceRaidNodeOfficerNoteResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

/// A developer's.
struct AllianceRaidDebugRequest : BaseRequest {
    // The options are independent and start off: a default request resets nothing, forces no
    // timeout and adds 0 currency.
    RECORD(AllianceRaidDebugRequest, BaseRequest)
    std::string AccountID;
    std::string AllianceRaidNodeId;
    bool ResetCharacters = false;
    bool ForceAllianceRaidTimeout = false;
    int AllianceCurrencyAdd = 0;
};
struct AllianceRaidDebugResponse {
    RECORD(AllianceRaidDebugResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;
};

/// Page, its length, only those that one may join at once, and a part of the name.
inline constexpr Endpoint<void, FindAlliancesResponse> FIND_ALLIANCES{
    {"api/alliance/findalliances/{0}/{1}/{2}/{3}", "FindAlliances"}};
/// Status 204 without an answer: the player is in none.
inline constexpr Endpoint<void, AllianceInfo> GET_ALLIANCE_INFO{
    {"api/alliance/allianceInfo/{0}/{1}", "GetAlliance", Retry::Offered, {}, 30}};
// Takes three path arguments, one more than the lookup above.
inline constexpr Endpoint<void, AllianceInfo> GET_ALLIANCE_INFO_BY_ID{
    {"api/alliance/allianceInfoById/{0}/{1}/{2}", "GetAllianceById"}};
inline constexpr Endpoint<void, UserAccount> SET_ALLIANCE_JOIN_COOLDOWN{{"api/alliance/allianceSetCooldownDebug/{0}"}};

// From here on the calls send a body, and their paths have no places for arguments.
inline constexpr Endpoint<CreateAllianceRequest, CreateAllianceResponse> CREATE_ALLIANCE{
    {"api/alliance/createalliance", "CreateAlliance"}};
inline constexpr Endpoint<JoinAllianceRequest, JoinAllianceResponse> JOIN_ALLIANCE{{"api/alliance/joinalliance", "JoinAlliance"}};
inline constexpr Endpoint<LeaveAllianceRequest, LeaveAllianceResponse> LEAVE_ALLIANCE{
    {"api/alliance/leavealliance", "LeaveAlliance"}};
inline constexpr Endpoint<ChangeAllianceSettingsRequest, ChangeAllianceSettingsResponse> CHANGE_ALLIANCE_SETTINGS{
    {"api/alliance/changealliancesettings", "ChangeAllianceSettings"}};
// Kicking a member goes through here as well; it has no endpoint of its own.
inline constexpr Endpoint<ManageAllianceRoleRequest, ManageAllianceRoleResponse> MANAGE_ALLIANCE_ROLE{
    {"api/alliance/managealliancerole", "ManageAllianceRole"}};
// Accepting and refusing share this endpoint, and Accepted decides between them.
inline constexpr Endpoint<HandleJoinRequestRequest, HandleJoinRequestResponse> HANDLE_JOIN_REQUEST{
    {"api/alliance/handlejoinrequest", "HandleAllianceJoinRequest"}};

inline constexpr Endpoint<ChangeAllianceStatueRequest, ChangeAllianceStatueResponse> CHANGE_ALLIANCE_STATUE{
    {"api/alliance/changealliancestatue", "ChangeAllianceStatue"}};
inline constexpr Endpoint<AddAllianceStatueXPRequest, AddAllianceStatueXPResponse> ADD_ALLIANCE_STATUE_XP{
    {"api/alliance/addalliancestatuexp", "AddAllianceStatueXP"}};
inline constexpr Endpoint<ClaimAllianceStatueRewardsRequest, ClaimAllianceStatueRewardsResponse> CLAIM_ALLIANCE_STATUE_REWARDS{
    {"api/alliance/claimstatuerewards", "ClaimAllianceStatueRewards"}};

inline constexpr Endpoint<StartAllianceRaidRequest, StartAllianceRaidResponse> START_ALLIANCE_RAID{
    {"api/alliance/startallianceraid", "StartAllianceRaid"}};
inline constexpr Endpoint<JoinAllianceRaidRequest, JoinAllianceRaidResponse> JOIN_ALLIANCE_RAID{
    {"api/alliance/joinallianceraid", "JoinAllianceRaid"}};
// From here on only the path is given, and the other options keep their defaults.
inline constexpr Endpoint<AllianceRaidCancelRequest, AllianceRaidCancelResponse> CANCEL_ALLIANCE_RAID{
    {"api/alliance/allianceraidcancel"}};
inline constexpr Endpoint<AllianceRaidBattleSelectionRequest, AllianceRaidBattleSelectionResponse> SELECT_ALLIANCE_RAID_BATTLE{
    {"api/alliance/allianceraidbattleselection"}};
inline constexpr Endpoint<UpdateAllianceRaidNodeOfficerNoteRequest, UpdateAllianceRaidNodeOfficerNoteResponse>
    UPDATE_ALLIANCE_RAID_NOTE{{"api/alliance/allianceraidofficernote"}};
inline constexpr Endpoint<AllianceRaidDebugRequest, AllianceRaidDebugResponse> DEBUG_ALLIANCE_RAID{
    {"api/alliance/allianceraiddebug"}};
