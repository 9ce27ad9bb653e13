#pragma once
#include "model/account/UserAccount.h"
#include "model/data/Dictionaries.h"
#include "model/loot/LootData.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

struct ExpeditionStartRequest : BaseRequest {
    RECORD(ExpeditionStartRequest, BaseRequest)
    std::string AccountID;
    StringStringArrayDictionary ExpeditionsToStartWithCharacters;  // by the expedition's id, those of the units that go
};
struct ExpeditionStartResponse {
    RECORD(ExpeditionStartResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    std::vector<std::string> ExpeditionIds;
};

struct ExpeditionCollectRequest : BaseRequest {
    RECORD(ExpeditionCollectRequest, BaseRequest)
    std::string AccountID;
    std::string ExpeditionId;
    bool CollectAll = false;  // that are over, without an id
};
struct ExpeditionCollectResponse {
    RECORD(ExpeditionCollectResponse)
    std::shared_ptr<::UserAccount> UserAccount;
    std::vector<LootData> Loot;
};

struct ExpeditionSpeedUpRequest : BaseRequest {
    RECORD(ExpeditionSpeedUpRequest, BaseRequest)
    std::string AccountID;
    std::string ExpeditionId;
};
struct ExpeditionSpeedUpResponse {
    RECORD(ExpeditionSpeedUpResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct ExpeditionCancelRequest : BaseRequest {
    RECORD(ExpeditionCancelRequest, BaseRequest)
    std::string AccountID;
    std::string ExpeditionId;
};
struct ExpeditionCancelResponse {
    RECORD(ExpeditionCancelResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct ExpeditionUpgradeRequest : BaseRequest {
    RECORD(ExpeditionUpgradeRequest, BaseRequest)
    std::string AccountID;
    ExpeditionUpgradeType UpgradeType = ExpeditionUpgradeType::Level;
    std::string ExpeditionId;  // none for one more slot
};
struct ExpeditionUpgradeResponse {
    RECORD(ExpeditionUpgradeResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

// The events without a name here are told with what is known only from the account.
inline constexpr Endpoint<ExpeditionStartRequest, ExpeditionStartResponse> EXPEDITION_START{
    {"api/expedition/expeditionstart", "ExpeditionStart"}};
inline constexpr Endpoint<ExpeditionCollectRequest, ExpeditionCollectResponse> EXPEDITION_COLLECT{
    {"api/expedition/expeditioncollect"}};
inline constexpr Endpoint<ExpeditionSpeedUpRequest, ExpeditionSpeedUpResponse> EXPEDITION_SPEED_UP{
    {"api/expedition/expeditionspeedup"}};
inline constexpr Endpoint<ExpeditionCancelRequest, ExpeditionCancelResponse> EXPEDITION_CANCEL{
    {"api/expedition/expeditioncancel", "ExpeditionCancel"}};
inline constexpr Endpoint<ExpeditionUpgradeRequest, ExpeditionUpgradeResponse> EXPEDITION_UPGRADE{
    {"api/expedition/expeditionupgrade"}};
