#include "engine/base/Clone.h"
#include "engine/base/Random.h"
#include "model/account/GlobalMailMessage.h"
#include "model/account/MailUtility.h"
#include "model/account/News.h"
#include "model/net/MailRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

void DeliverMail(GameServer& server, UserAccount& account) {
    MailBox& box = account.MailBox.Edit();
    for (auto& row : server.Data.Run("SELECT data FROM global_mail")) {
        auto mail = FromJson<GlobalMailMessage>(row[0]);
        if (!mail.MailMessage || std::ranges::count(box.GlobalMailHistory, mail.Id) ||
            (mail.ExpirationDate > 0 && mail.ExpirationDate < UnixTimeUtility::Now()))
            continue;
        auto copy = std::make_shared<MailMessage>(Cloned(*mail.MailMessage));
        copy->Guid = NewGuid();
        box.Inbox.push_back(copy);
        box.GlobalMailHistory.push_back(mail.Id);
    }
}

static bool IsClaimable(const MailMessage& mail) {
    return !mail.Claimed && !mail.ItemsToClaim.empty() && MailUtility::IsValid(mail);
}

static ClaimMailResponse ClaimMail(Caller& player, const ClaimMailRequest& request) {
    ClaimMailResponse response;
    bool found = false;
    auto& inbox = player.Account.MailBox.Edit().Inbox;
    for (Shared<MailMessage>& mail : inbox) {
        if (!request.ClaimAll && mail->Guid != request.MailGuid)
            continue;
        found = true;
        if (!IsClaimable(*mail))
            continue;
        response.Loot.insert(response.Loot.end(), mail->ItemsToClaim.begin(), mail->ItemsToClaim.end());
        auto claimed = std::make_shared<MailMessage>(Cloned(*mail));
        claimed->Claimed = true;
        mail = request.DeleteAfterClaim ? nullptr : claimed;
    }
    std::erase(inbox, nullptr);
    if (!request.ClaimAll && response.Loot.empty())
        throw Refusal(found ? 409 : 404, found ? "There is nothing to claim" : "There is no such mail");
    response.Loot = Grant(player, response.Loot);
    return response;
}

static void DeleteMail(Caller& player, const DeleteMailRequest& request) {
    if (!std::erase_if(player.Account.MailBox.Edit().Inbox, [&](auto& mail) { return mail->Guid == request.MailGuid; }))
        throw Refusal(404, "There is no such mail");
}

static CreateMailResponse CreateMail(GameServer& server, const CreateMailRequest& request) {
    if (!request.Message)
        throw Refusal(400, "There is no mail in the request");
    server.Change(request.AccountId, [&](UserAccount& account) {
        auto mail = std::make_shared<MailMessage>(Cloned(*request.Message));
        mail->Guid = NewGuid();
        account.MailBox.Edit().Inbox.push_back(mail);
    });
    CreateMailResponse response;
    response.Success = true;
    return response;
}

/// Each has its id.
template <class Response, class T>
static Response Publish(GameServer& server, const char* statement, const Shared<T>& published) {
    if (!published || published->Id.empty())
        throw Refusal(400, "The request names nothing to publish");
    server.Data.Run(statement, {published->Id, ToJson(*published, ClassNames::Left)});
    Response response;
    response.Success = true;
    return response;
}

static CheckNewsResponse CheckNews(GameServer& server) {
    CheckNewsResponse response;
    double now = UnixTimeUtility::Now();
    for (auto& row : server.Data.Run("SELECT data FROM news")) {
        auto news = std::make_shared<News>(FromJson<News>(row[0]));
        if (news->CreationDate <= now && (news->ExpirationDate <= 0 || news->ExpirationDate > now))
            response.CurrentNews.push_back(news);
    }
    return response;
}

void AddMailCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS news (id TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    server.Data.Run("CREATE TABLE IF NOT EXISTS global_mail (id TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    server.OnAnybody(CHECK_NEWS, [&](const CallArguments&) { return CheckNews(server); });
    server.OnAnybody(GET_MAIL, [&](const CallArguments& arguments) {
        return server.Change(arguments.Path[0], [&](UserAccount& account) { DeliverMail(server, account); });
    });
    server.On(CLAIM_MAIL, ClaimMail);
    server.On(DELETE_MAIL, DeleteMail);

    // For whoever runs the game: LocalBackend asks for his key.
    server.OnAnybody(CREATE_MAIL, [&](const CreateMailRequest& request) { return CreateMail(server, request); });
    server.OnAnybody(CREATE_GLOBAL_MAIL, [&](const CreateGlobalMailRequest& request) {
        return Publish<CreateGlobalMailResponse>(server, "INSERT OR REPLACE INTO global_mail VALUES (?, ?)",
                                                 request.GlobalMessage);
    });
    server.OnAnybody(CREATE_NEWS, [&](const CreateNewsRequest& request) {
        return Publish<CreateNewsResponse>(server, "INSERT OR REPLACE INTO news VALUES (?, ?)", request.NewsMessage);
    });
}
