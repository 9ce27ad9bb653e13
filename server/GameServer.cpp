#include "server/GameServer.h"
#include "engine/base/Log.h"
#include "model/account/UserInfo.h"
#include "model/net/ErrorDetails.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AccountClock.h"
#include "server/AllianceLife.h"
#include "server/EventLadders.h"
#include "server/PlayerNews.h"
#include "server/QuestProgress.h"
#include "server/ReadStored.h"
#include "server/Stores.h"
#include "server/WorldEvents.h"

static constexpr double OLD_NEWS = 60;  // seconds

CallArguments::CallArguments(std::string_view query) {
    while (!query.empty()) {
        std::string_view part = query.substr(0, query.find('&'));
        size_t equals = std::min(part.find('='), part.size());
        Query[Unescape(part.substr(0, equals))] = Unescape(part.substr(std::min(equals + 1, part.size())));
        query.remove_prefix(std::min(part.size() + 1, query.size()));
    }
}

std::string CallArguments::Get(const std::string& name) const {
    auto found = Query.find(name);
    return found == Query.end() ? "" : found->second;
}

GameServer::GameServer(const std::string& databaseFile, Neighbours people)
    : Data(databaseFile)
    , People(std::move(people)) {
    Data.Run("CREATE TABLE IF NOT EXISTS account (id TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    Data.Run("CREATE TABLE IF NOT EXISTS answered (account TEXT, call TEXT, reply TEXT, PRIMARY KEY (account, call))");
    AddAccountCalls(*this);
    AddAllianceCalls(*this);
    AddAltarCalls(*this);
    AddArenaCalls(*this);
    AddBattleCalls(*this);
    AddDailyDungeonCalls(*this);
    AddDeveloperCalls(*this);
    AddEnergyCalls(*this);
    AddEventCalls(*this);
    AddExpeditionCalls(*this);
    AddGearCalls(*this);
    AddHeroCalls(*this);
    AddLeaderboardCalls(*this);
    AddMailCalls(*this);
    AddPowerstoneCalls(*this);
    AddQuestCalls(*this);
    AddRaidBattleCalls(*this);
    AddRaidCalls(*this);
    AddRedeemCodeCalls(*this);
    AddRotatingStoreCalls(*this);
    AddStoreCalls(*this);
    AddTowerCalls(*this);
    AddWorldEventCalls(*this);
}

void GameServer::Add(const char* path, Call call) {
    std::string_view beginning = path;
    _calls[std::string(beginning.substr(0, beginning.find_first_of("{?")))] = std::move(call);
}

ServerReply GameServer::Answer(const ServerRequest& request) {
    auto refuse = [](int status, const std::string& message, const std::string& exception) -> ServerReply {
        ErrorDetails details;
        details.StatusCode = status;
        details.Message = message;
        details.Exception = exception;
        return {status, ToJson(details, ClassNames::Left)};
    };
    std::string path = request.Path.substr(std::min<size_t>(request.Path.find_first_not_of('/'), request.Path.size()));
    for (auto& [beginning, call] : _calls) {
        if (beginning.ends_with('/') ? !path.starts_with(beginning) : path != beginning)
            continue;
        try {
            _news.clear();
            Transaction transaction(Data);
            std::string answer = call(request);
            transaction.Commit();
            for (const auto& [userId, allianceId, message] : std::exchange(_news, {}))
                if (Announce)
                    Announce(userId, allianceId, message);
            return {200, std::move(answer), {{"Content-Type", "application/json"}}};
        } catch (const Refusal& refusal) {
            if (refusal.Status == 204)  // has no body
                return {204};
            return refuse(refusal.Status, refusal.what(), refusal.Cause.empty() ? path + " was refused" : refusal.Cause);
        } catch (const std::exception& error) {
            Log::Error("The local server failed at {0}: {1}", path, error.what());
            return refuse(500, "The server failed", error.what());
        }
    }
    return refuse(404, "There is no such call", path + " isn't known");
}

/// What stands before the next slash, which are both taken away.
static std::string_view TakePiece(std::string_view& path) {
    const std::string_view piece = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(piece.size() + 1, path.size()));
    return piece;
}

CallArguments GameServer::ReadArguments(const ServerRequest& request, const char* path) {
    CallArguments arguments(request.Query);
    std::string_view pattern = path, sent = request.Path;
    sent.remove_prefix(std::min(sent.find_first_not_of('/'), sent.size()));
    const size_t fixed = std::min(pattern.find_first_of("{?"), pattern.size());
    sent.remove_prefix(std::min(fixed, sent.size()));
    pattern = pattern.substr(fixed, pattern.find('?') - fixed);
    bool fits = true;
    while (!pattern.empty()) {
        const std::string_view wanted = TakePiece(pattern);
        fits &= !sent.empty();
        const std::string_view piece = TakePiece(sent);
        if (wanted.starts_with('{'))
            arguments.Path.push_back(Unescape(piece));
        else
            fits &= piece == wanted;
    }
    if (!fits || !sent.empty())
        throw Refusal(400, "The address is incomplete");
    return arguments;
}

std::shared_ptr<UserAccount> GameServer::FindOther(const std::string& id) {
    auto rows = Data.Run("SELECT data FROM account WHERE id = ?", {id});
    auto account = rows.empty() ? nullptr : ReadStored<UserAccount>("Account " + id, rows[0][0]);
    if (!account || !account->Id.empty())
        return account;
    Log::Error("Account {0} is damaged: it is empty", id);
    return nullptr;
}

std::shared_ptr<UserAccount> GameServer::Find(const std::string& id) {
    auto account = FindOther(id);
    Require(account || Data.Run("SELECT 1 FROM account WHERE id = ?", {id}).empty(), 500, "That account is damaged");
    return account;
}

void GameServer::Store(const UserAccount& account) {
    Data.Run("INSERT OR REPLACE INTO account VALUES (?, ?)", {account.Id, ToJson(account)});
}

void GameServer::Sign(const UserAccount& sender, ChatMessage& message) const {
    message.SenderDisplayName = sender.UserInfo->GuildName;
    message.Role = Groups.NameFor(sender.Id);
    message.PortraitId = sender.UserInfo->UserIcon;
    message.TitleId = sender.UserInfo->UserTitle;
}

void GameServer::Tell(const UserAccount& about, ChatMessage news, const std::string& allianceId, std::optional<double> at) {
    if (at && *at + OLD_NEWS < UnixTimeUtility::Now())
        return;
    Sign(about, news);
    _news.push_back({about.Id, allianceId, std::move(news)});
}

/// Which object each section is: to edit one replaces it.
static std::vector<const void*> SectionsOf(const UserAccount& account) {
    std::vector<const void*> sections;
    for (const Field& field : AllFields(UserAccount::_classTable).Fields) {
        const void* section = nullptr;
        if (field.type->kind == Kind::Pointer)
            field.type->each(reinterpret_cast<const char*>(&account) + field.offset, &section,
                             [](void* found, const void*, void* element) { *static_cast<const void**>(found) = element; });
        sections.push_back(section);
    }
    return sections;
}

std::shared_ptr<UserAccount> GameServer::Change(const std::string& id, const std::function<void(UserAccount&)>& change) {
    auto account = Find(id);
    if (!account)
        throw Refusal(404, "There is no such account");
    UserAccount kept = Cloned(*account);  // or a section edited twice might lie where its first self lay
    std::vector<const void*> before = SectionsOf(kept);
    change(*account);
    Store(*account);
    std::vector<const void*> after = SectionsOf(*account);
    if (before == after)
        return nullptr;
    auto changed = std::make_shared<UserAccount>();
    changed->Id = id;
    auto& fields = AllFields(UserAccount::_classTable).Fields;
    for (size_t i = 0; i < fields.size(); i++) {
        const Field& field = fields[i];
        void* section = reinterpret_cast<char*>(changed.get()) + field.offset;
        if (before[i] != after[i])
            field.type->assign(section, reinterpret_cast<const char*>(account.get()) + field.offset);
        else if (field.type->kind == Kind::Pointer)
            field.type->clear(section);
    }
    return changed;
}

/// Those of the server's own tools name none.
static std::string AccountOf(BaseRequest& request) {
    const std::string* id = AccountIdOf(request);
    return id ? *id : "";
}

std::optional<std::string> GameServer::FindReply(const ServerRequest& sent, BaseRequest& request) {
    auto rows = Data.Run("SELECT reply FROM answered WHERE account = ? AND call = ?", {AccountOf(request), sent.CallId});
    return rows.empty() ? std::nullopt : std::optional(rows[0][0]);
}

void GameServer::KeepReply(const ServerRequest& sent, BaseRequest& request, const std::string& reply) {
    if (sent.CallId.empty())
        return;
    const std::string account = AccountOf(request);
    Data.Run("INSERT INTO answered VALUES (?, ?, ?)", {account, sent.CallId, reply});
    Data.Run("DELETE FROM answered WHERE rowid IN (SELECT rowid FROM answered WHERE account = ? ORDER BY rowid DESC "
             "LIMIT -1 OFFSET 100)",
             {account});
}

bool GameServer::EnterEra(const std::string& sessionId, int era) {
    int& latest = _eras[sessionId];
    latest = std::max(latest, era);
    return era == latest;
}

static void RequireSession(const UserAccount& account, const BaseRequest& request) {
    Require(!request.SessionId.empty() && request.SessionId == account.SessionId, SESSION_EXPIRED, "The session has expired");
}

std::shared_ptr<UserAccount> GameServer::Act(const ServerRequest& sent, BaseRequest& request, const Type& type, void* response,
                                             bool tellsAccount, const std::function<void(Caller&)>& act) {
    const std::string& id = *AccountIdOf(request);
    if (auto known = FindReply(sent, request)) {
        auto account = Find(id);  // all of it: other calls may have changed it since
        Require(account != nullptr, 404, "There is no such account");
        RequireSession(*account, request);
        ReadJson(type, response, *known);
        return account;
    }
    const AccountClock clock(*this, id);
    auto changed = Change(id, [&](UserAccount& account) {
        RequireSession(account, request);
        Require(!sent.Era || EnterEra(request.SessionId, sent.Era), ASK_AGAIN, "That came too late");
        Caller player(account);
        const UserAccount before = Cloned(account);
        ShowWorldEvents(*this, player);  // before one ends
        ActAndCountQuests(player, [&] {
            FollowAlliance(*this, player);
            PayEventLadders(*this, player);
            act(player);
            FollowAlliance(*this, player);
        });
        ShowWorldEvents(*this, player);
        StartOffers(player);
        for (ChatMessage& news : NewsOf(before, account))
            Tell(account, std::move(news));
    });
    KeepReply(sent, request, WriteJson(type, response, ClassNames::Left));
    if (tellsAccount)
        return _untold.erase(id) ? Find(id) : changed;
    if (changed)
        _untold.insert(id);
    return nullptr;
}
