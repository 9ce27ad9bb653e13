#pragma once
#include "model/account/MailBox.h"
#include "model/account/UserAccount.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

struct GlobalMailMessage;
struct News;

struct CheckNewsResponse {
    RECORD(CheckNewsResponse)
    std::vector<Shared<News>> CurrentNews;
};

struct ClaimMailRequest : BaseRequest {
    RECORD(ClaimMailRequest, BaseRequest)
    std::string AccountId;
    std::string MailGuid;  // empty to claim all
    bool DeleteAfterClaim = false;
    bool ClaimAll = false;
};
struct ClaimMailResponse {
    RECORD(ClaimMailResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct DeleteMailRequest : BaseRequest {
    RECORD(DeleteMailRequest, BaseRequest)
    std::string AccountId;
    std::string MailGuid;
};
struct DeleteMailResponse {
    RECORD(DeleteMailResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

// For the server's own tools.

struct CreateMailRequest : BaseRequest {
    RECORD(CreateMailRequest, BaseRequest)
    Shared<MailMessage> Message;
    std::string AccountId;  // who gets it
};
struct CreateMailResponse {
    RECORD(CreateMailResponse)
    bool Success = false;
};

struct CreateGlobalMailRequest : BaseRequest {
    RECORD(CreateGlobalMailRequest, BaseRequest)
    Shared<GlobalMailMessage> GlobalMessage;
};
struct CreateGlobalMailResponse {
    RECORD(CreateGlobalMailResponse)
    bool Success = false;
};

struct CreateNewsRequest : BaseRequest {
    RECORD(CreateNewsRequest, BaseRequest)
    Shared<News> NewsMessage;
};
struct CreateNewsResponse {
    RECORD(CreateNewsResponse)
    bool Success = false;
};

inline constexpr Endpoint<void, CheckNewsResponse> CHECK_NEWS{{"api/news/checknews"}};
inline constexpr Endpoint<void, UserAccount> GET_MAIL{{"api/mail/refreshmail/{0}"}};
inline constexpr Endpoint<ClaimMailRequest, ClaimMailResponse> CLAIM_MAIL{
    {"api/mail/claimmail", "ClaimMail", Retry::Offered, RewardSource::MailGift}};
inline constexpr Endpoint<DeleteMailRequest, DeleteMailResponse> DELETE_MAIL{{"api/mail/deletemail", "DeleteMail"}};
inline constexpr Endpoint<CreateMailRequest, CreateMailResponse> CREATE_MAIL{{"api/mail/createmail", "CreateMail"}};
inline constexpr Endpoint<CreateGlobalMailRequest, CreateGlobalMailResponse> CREATE_GLOBAL_MAIL{{"api/mail/createglobalmail"}};
inline constexpr Endpoint<CreateNewsRequest, CreateNewsResponse> CREATE_NEWS{{"api/news/createnews"}};
