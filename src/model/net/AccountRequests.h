/*
 * Pairs the account, profile and debug calls with the types they send and receive. An Endpoint
 * names its request type first, void where the call has none, and its answer second; the path and
 * its options follow in braces. Numbers in braces within a path are places for arguments, so
 * callers must pass as many, in that order. Changes of name, portrait or title answer with a
 * UserAccount rather than a response type of their own.
 */
#pragma once
#include "model/account/UserAccount.h"
#include "model/achievements/ClientActionType.h"
#include "model/data/StaticDataReference.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

// A declaration is enough here, as the profile holds it only by shared_ptr.
struct AllianceInfo;

struct CreateNewAccountRequest : BaseRequest {
    RECORD(CreateNewAccountRequest, BaseRequest)
    std::string AccountID;  // the new one
    std::string LegacyAccountID;
    // Null unless it is set.
    std::shared_ptr<UserAccount> CopyFromAccount;
};

struct GameVersionResponse {
    RECORD(GameVersionResponse)
    std::string LatestClientVersion;
    std::string LatestGameDataVersion;
    // Stays false if nothing sets it, so a default response reads as no maintenance.
    bool MaintenanceModeEnabled = false;
};

struct ChangeUserNameRequest : BaseRequest {
    RECORD(ChangeUserNameRequest, BaseRequest)
    std::string AccountID;
    std::string Username;
};
struct ChangePortraitRequest : BaseRequest {
    RECORD(ChangePortraitRequest, BaseRequest)
    std::string AccountID;
    std::string IconId;
};
struct ChangeTitleRequest : BaseRequest {
    RECORD(ChangeTitleRequest, BaseRequest)
    std::string AccountID;
    std::string TitleId;
};
struct ClientActionRequest : BaseRequest {
    RECORD(ClientActionRequest, BaseRequest)
    std::string AccountID;
    ClientActionType ClientAction = ClientActionType::VisitDiscord;
    int ActionAmount = 0;
};

struct PlayerProfileResponse {
    RECORD(PlayerProfileResponse)
    std::shared_ptr<::AllianceInfo> AllianceInfo;  // none for a player without one
    // The leading :: reaches the type, since the member has the same name.
    std::shared_ptr<::UserAccount> UserAccount;
};

struct FeatureUnlockRequest : BaseRequest {
    RECORD(FeatureUnlockRequest, BaseRequest)
    std::string AccountID;
    std::vector<FeatureUnlockDataReference> FeatureUnlocks;
};
struct FindAccountsResponse {
    RECORD(FindAccountsResponse)
    std::vector<std::shared_ptr<UserAccount>> Results;
};

struct DebugServerTimeOffsetRequest : BaseRequest {
    RECORD(DebugServerTimeOffsetRequest, BaseRequest)
    std::string AccountID;
    double ServerOffset = 0;  // seconds
};
// Derives from BaseRequest although it is an answer, unlike the other responses here, so it has
// those members as well.
struct DebugServerTimeOffsetResponse : BaseRequest {
    RECORD(DebugServerTimeOffsetResponse, BaseRequest)
    bool Success = false;
};

/// For whoever runs the game.
struct SetMaintenanceModeRequest : BaseRequest {
    RECORD(SetMaintenanceModeRequest, BaseRequest)
    bool Enabled = false;
};

// Three arguments fill the path in order; the third goes into the query.
inline constexpr Endpoint<void, UserAccount> LOGIN{
    {"api/auth/login/{0}/{1}?sandbox={2}"}};  // and "&sessionId=" to keep a session
inline constexpr Endpoint<CreateNewAccountRequest, UserAccount> CREATE_ACCOUNT{{"api/auth/create"}};
inline constexpr Endpoint<void, GameVersionResponse> GAME_VERSION{{"api/auth/gameversion"}};
// The answer is a bare bool, as with IS_ADMIN, so neither has a response struct.
inline constexpr Endpoint<SetMaintenanceModeRequest, bool> SET_MAINTENANCE_MODE{{"api/auth/setmaintenancemode"}};
// The nullptr holds the second place so that the retry mode can be given in the third.
inline constexpr Endpoint<void, bool> IS_ADMIN{{"api/auth/isadmin/{0}", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<ChangeUserNameRequest, UserAccount> CHANGE_USER_NAME{{"api/auth/changeusername", "ChangeUsername"}};
// Retry::None is set here and for the title and the client action below, while the user name keeps
// the default.
inline constexpr Endpoint<ChangePortraitRequest, UserAccount> CHANGE_PORTRAIT{
    {"api/auth/changepotrait", "ChangePortrait", Retry::None}};
inline constexpr Endpoint<ChangeTitleRequest, UserAccount> CHANGE_TITLE{{"api/auth/changetitle", "ChangeTitle", Retry::None}};
inline constexpr Endpoint<ClientActionRequest, UserAccount> CLIENT_ACTION{
    {"api/auth/clientaction", "ClientActionEvent", Retry::None}};
inline constexpr Endpoint<void, PlayerProfileResponse> GET_PROFILE{{"api/auth/getprofile/{0}"}};
inline constexpr Endpoint<FeatureUnlockRequest, UserAccount> FEATURE_UNLOCK{{"api/auth/featureunlocks", "DebugFeatureUnlocks"}};
inline constexpr Endpoint<void, FindAccountsResponse> FIND_ACCOUNTS{{"api/auth/findaccounts/{0}", "FindAccounts"}};
// Its path lies under api/event, not under api/auth like the others here.
inline constexpr Endpoint<void, UserAccount> RESET_EVENTS{{"api/event/resetevents/{0}", nullptr, Retry::OnlyIfAsked}};
inline constexpr Endpoint<DebugServerTimeOffsetRequest, DebugServerTimeOffsetResponse> SERVER_TIME_OFFSET{
    {"api/auth/servertimeoffset"}};
