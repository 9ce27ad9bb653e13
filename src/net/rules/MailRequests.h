#pragma once
#include "model/MailBox.h"
#include "model/UserAccount.h"
#include "net/rules/BaseRequest.h"

struct GlobalMailMessage;
struct News;

struct CheckNewsResponse {
    RECORD(CheckNewsResponse)
    std::vector<Shared<News>> CurrentNews;
};

struct ClaimMailRequest : BaseRequest {
    RECORD(ClaimMailRequest, BaseRequest)
    std::string AccountId;
    std::string MailGuid;               // empty to claim all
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
    std::string AccountId;              // who gets it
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
