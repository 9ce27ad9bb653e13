#pragma once
#include "model/StaticDataReference.h"
#include "model/UserAccount.h"
#include "net/rules/BaseRequest.h"

struct AllianceInfo;

/// What a player did outside the game that is rewarded in it.
ENUM(ClientActionType, VisitDiscord, VisitForums)

struct CreateNewAccountRequest : BaseRequest {
    RECORD(CreateNewAccountRequest, BaseRequest)
    std::string AccountID;                          // the new one
    std::string LegacyAccountID;
    std::shared_ptr<UserAccount> CopyFromAccount;
};

struct GameVersionResponse {
    RECORD(GameVersionResponse)
    std::string LatestClientVersion;
    std::string LatestGameDataVersion;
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
    std::shared_ptr<::AllianceInfo> AllianceInfo;   // none for a player without one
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
