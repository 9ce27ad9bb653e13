#include "engine/base/Clone.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "model/account/GlobalMailMessage.h"
#include "model/account/MailUtility.h"
#include "model/account/News.h"
#include "model/net/MailRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/ReadStored.h"
#include "server/Rewards.h"

/// A letter for everybody, as the server keeps it.
struct PostedLetter : GlobalMailMessage {
    RECORD(PostedLetter, GlobalMailMessage)
    int DaysToClaim = 0;  // once it has reached a player; 0: for ever
};
FIELDS(PostedLetter, DaysToClaim)

/// The newest letter lies on top, since the client shows them as they lie.
static void Deliver(MailBox& box, const MailMessage& letter, int daysToClaim = 0) {
    auto copy = std::make_shared<MailMessage>(Cloned(letter));
    copy->Guid = NewGuid();
    copy->CreationTime = UnixTimeUtility::Now();
    if (daysToClaim > 0)
        copy->ExpirationDate = copy->CreationTime + daysToClaim * 86400.0;
    box.Inbox.insert(box.Inbox.begin(), copy);
}

template <class T> static std::vector<std::shared_ptr<T>> ReadPublished(GameServer& server, const char* query) {
    std::vector<std::shared_ptr<T>> all;
    for (auto& row : server.Data.Run(query))
        if (auto published = ReadStored<T>("A letter or news for all", row[0]))
            all.push_back(published);
    std::ranges::stable_sort(all, {}, [](const auto& one) { return one->CreationDate; });
    return all;
}

void PostLetter(GameServer& server, const std::string& accountId, const MailMessage& letter) {
    server.Data.Run("INSERT INTO letter VALUES (?, ?)", {accountId, ToJson(letter, ClassNames::Left)});
}

void DeliverMail(GameServer& server, UserAccount& account) {
    MailBox& box = account.MailBox.Edit();
    for (const Database::Row& row : server.Data.Run("DELETE FROM letter WHERE account = ? RETURNING data", {account.Id}))
        if (const auto letter = ReadStored<MailMessage>("A letter to " + account.Id, row[0]))
            Deliver(box, *letter);
    for (const auto& mail : ReadPublished<PostedLetter>(server, "SELECT data FROM global_mail")) {
        if (!mail->MailMessage || std::ranges::count(box.GlobalMailHistory, mail->Id) ||
            (mail->ExpirationDate > 0 && mail->ExpirationDate < UnixTimeUtility::Now()))
            continue;
        Deliver(box, *mail->MailMessage, mail->DaysToClaim);
        box.GlobalMailHistory.push_back(mail->Id);
    }
}

static bool IsClaimable(const MailMessage& mail) {
    return !mail.Claimed && !mail.ItemsToClaim.empty() && MailUtility::IsValid(mail);
}

/// Who claims one that is gone has it already: his reply was lost, or he plays on another device, too. What has no record any
/// more stays out, or nothing could be claimed ever again.
static ClaimMailResponse ClaimMail(Caller& player, const ClaimMailRequest& request) {
    ClaimMailResponse response;
    bool found = false, isClaimed = false;
    auto& inbox = player.Account.MailBox.Edit().Inbox;
    for (Shared<MailMessage>& mail : inbox) {
        if (!request.ClaimAll && mail->Guid != request.MailGuid)
            continue;
        found = true;
        if (!IsClaimable(*mail))
            continue;
        isClaimed = true;
        std::ranges::copy_if(mail->ItemsToClaim, std::back_inserter(response.Loot), CanBeGiven);
        auto claimed = std::make_shared<MailMessage>(Cloned(*mail));
        claimed->Claimed = true;
        mail = request.DeleteAfterClaim ? nullptr : claimed;
    }
    std::erase(inbox, nullptr);
    Require(request.ClaimAll || !found || isClaimed, 409, "There is nothing to claim");
    response.Loot = Grant(player, response.Loot);
    return response;
}

static void DeleteMail(Caller& player, const DeleteMailRequest& request) {
    auto& inbox = player.Account.MailBox.Edit().Inbox;
    const auto mail = std::ranges::find(inbox, request.MailGuid, [](const auto& mail) { return mail->Guid; });
    if (mail == inbox.end())  // by a call whose reply was lost
        return;
    Require(!IsClaimable(**mail), 409, "There is something in it");
    inbox.erase(mail);
}

static void RequireGifts(const MailMessage& letter) {
    Require(std::ranges::all_of(letter.ItemsToClaim, CanBeGiven), 404, "There is no such reward");
}

static CreateMailResponse CreateMail(GameServer& server, const CreateMailRequest& request) {
    if (!request.Message)
        throw Refusal(400, "There is no mail in the request");
    RequireGifts(*request.Message);
    server.Change(request.AccountId, [&](UserAccount& account) { Deliver(account.MailBox.Edit(), *request.Message); });
    CreateMailResponse response;
    response.Success = true;
    return response;
}

static constexpr const char *NEWS = "news", *LETTERS = "global_mail";

/// Each has its id.
static void Publish(GameServer& server, const char* table, const std::string& id, const std::string& data) {
    Require(!id.empty(), 400, "The request names nothing to publish");
    server.Data.Run(Format("INSERT OR REPLACE INTO {0} VALUES (?, ?)", table).c_str(), {id, data});
}

template <class Response, class T> static Response Publish(GameServer& server, const char* table, const Shared<T>& published) {
    Require(published != nullptr, 400, "The request names nothing to publish");
    T dated = Cloned(*published);
    if (dated.CreationDate <= 0)
        dated.CreationDate = UnixTimeUtility::Now();
    Publish(server, table, dated.Id, ToJson(dated, ClassNames::Left));
    Response response;
    response.Success = true;
    return response;
}

/// The first in the file is the newest. What was published before keeps its date.
template <class T> static void PublishFile(GameServer& server, const char* table, const std::filesystem::path& file) {
    double date = UnixTimeUtility::Now();
    for (T& one : FromJson<std::vector<T>>(ReadFile(file))) {
        const auto rows = server.Data.Run(Format("SELECT data FROM {0} WHERE id = ?", table).c_str(), {one.Id});
        const auto known = rows.empty() ? nullptr : ReadStored<T>(Format("{0} {1}", table, one.Id), rows[0][0]);
        one.CreationDate = known ? known->CreationDate : date;
        Publish(server, table, one.Id, ToJson(one, ClassNames::Left));
        date--;
    }
}

void PublishPost(GameServer& server, const std::filesystem::path& folder) {
    PublishFile<News>(server, NEWS, folder / "news.json");
    PublishFile<PostedLetter>(server, LETTERS, folder / "mail.json");
}

static CheckNewsResponse CheckNews(GameServer& server) {
    CheckNewsResponse response;
    const double now = UnixTimeUtility::Now();
    for (const auto& news : ReadPublished<News>(server, "SELECT data FROM news")) {
        if (news->CreationDate > now || (news->ExpirationDate > 0 && news->ExpirationDate <= now))
            continue;
        if (news->ImageAssets)
            for (std::string& picture : *news->ImageAssets)
                if (picture.starts_with("pictures/"))  // the server's own
                    picture.insert(0, server.Address + "/");
        response.CurrentNews.insert(response.CurrentNews.begin(), news);
    }
    return response;
}

void AddMailCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS news (id TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    server.Data.Run("CREATE TABLE IF NOT EXISTS global_mail (id TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    server.Data.Run("CREATE TABLE IF NOT EXISTS letter (account TEXT, data TEXT)");
    server.OnAnybody(CHECK_NEWS, [&](const CallArguments&) { return CheckNews(server); });
    server.OnAnybody(GET_MAIL, [&](const CallArguments& arguments) {
        return server.Change(arguments.Path[0], [&](UserAccount& account) { DeliverMail(server, account); });
    });
    server.On(CLAIM_MAIL, ClaimMail);
    server.On(DELETE_MAIL, DeleteMail);

    // For whoever runs the game: LocalBackend asks for his key.
    server.OnAnybody(CREATE_MAIL, [&](const CreateMailRequest& request) { return CreateMail(server, request); });
    server.OnAnybody(CREATE_GLOBAL_MAIL, [&](const CreateGlobalMailRequest& request) {
        if (request.GlobalMessage && request.GlobalMessage->MailMessage)
            RequireGifts(*request.GlobalMessage->MailMessage);
        return Publish<CreateGlobalMailResponse>(server, LETTERS, request.GlobalMessage);
    });
    server.OnAnybody(CREATE_NEWS, [&](const CreateNewsRequest& request) {
        return Publish<CreateNewsResponse>(server, NEWS, request.NewsMessage);
    });
}
