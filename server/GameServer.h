#pragma once
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleType.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"
#include "model/net/ErrorDetails.h"
#include "model/realtime/ChatMessage.h"
#include "server/Alliances.h"
#include "server/BattleMode.h"
#include "server/Caller.h"
#include "server/Database.h"
#include "server/Leaderboards.h"
#include "server/LocalServer.h"
#include "server/Neighbours.h"
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>

struct MailMessage;

/// The values in an address, as they were before they were escaped.
struct CallArguments {
    explicit CallArguments(std::string_view query);

    std::vector<std::string> Path;  // what stands for {0}, {1} ...
    std::map<std::string, std::string> Query;

    /// Empty for one that isn't there.
    std::string Get(const std::string& name) const;
};

/// Stands in for the game server, for what the game can do by now: keeps accounts and checks by the rules that client and server
/// share. A call that it doesn't know is refused.
class GameServer {
public:
    explicit GameServer(const std::string& databaseFile, Neighbours people = Neighbours());

    /// For LocalServer::Handle.
    ServerReply Answer(const ServerRequest& request);

    /// What a signed-in player does: `ClaimMailResponse Claim(Caller&, const ClaimMailRequest&)`, or void where the answer holds
    /// the account alone. His quests are counted afterwards. Whatever sections were edited are stored, and sent back. A call that
    /// is asked again, since its reply was lost, never reaches the handler.
    template <class Request, class Response, class Handler> void On(const Endpoint<Request, Response>& endpoint, Handler handler);
    /// What anybody may ask, by an address or by a request.
    template <class Request, class Response, class Handler>
    void OnAnybody(const Endpoint<Request, Response>& endpoint, Handler handler);

    /// Refuses a damaged one, or it would be taken for a new player's.
    std::shared_ptr<UserAccount> Find(const std::string& id);
    /// Whom somebody else meets: nothing for a damaged one.
    std::shared_ptr<UserAccount> FindOther(const std::string& id);
    void Store(const UserAccount& account);
    /// The account with the sections that `change` edited and no others, or nothing when there are none.
    std::shared_ptr<UserAccount> Change(const std::string& id, const std::function<void(UserAccount&)>& change);

    /// False if the client of this session has told of a later one already. What comes from before that isn't done any more: the
    /// player has given up on it, or it is sent again.
    bool EnterEra(const std::string& sessionId, int era);

    /// Refuses what only a developer may do, unless the server was started for one.
    void RequireDeveloper() const { Require(IsForDevelopers, 403, "That needs a developer's server"); }

    /// Names who says it, as his account does.
    void Sign(const UserAccount& sender, ChatMessage& message) const;
    /// To all who chat, or to his alliance. They hear it once it is certain, and nothing that happened `at` some time before.
    void Tell(const UserAccount& about, ChatMessage news, const std::string& allianceId = {}, std::optional<double> at = {});

    Database Data;
    const Neighbours People;  // whom players meet; nobody, unless the server was asked for them
    const Leaderboards Boards{Data};
    Alliances Groups{Data};
    std::vector<std::string> MadeUpGuilds;   // names of those that nobody plays, the strongest first
    int Seed = 0;                            // of the guilds that are made up when somebody looks at them
    std::map<BattleType, BattleMode> Modes;  // of those that are built
    bool IsForDevelopers = false;
    bool IsInMaintenance = false;  // told with the version; play goes on
    /// Hears what others may know of a player, once it is certain. Without an alliance, everybody may.
    std::function<void(const std::string& userId, const std::string& allianceId, const ChatMessage& news)> Announce;
    std::string Address;  // "http://127.0.0.1:8000", where its pictures are found

private:
    using Call = std::function<std::string(const ServerRequest&)>;  // answers with the JSON
    void Add(const char* path, Call call);
    /// Fills the response and answers the account that goes with it. Where none can, the next one that does is whole.
    std::shared_ptr<UserAccount> Act(const ServerRequest& sent, BaseRequest& request, const Type& type, void* response,
                                     bool tellsAccount, const std::function<void(Caller&)>& act);
    /// What this call was answered, if it has been here before.
    std::optional<std::string> FindReply(const ServerRequest& sent, BaseRequest& request);
    void KeepReply(const ServerRequest& sent, BaseRequest& request, const std::string& reply);
    static CallArguments ReadArguments(const ServerRequest& request, const char* path);
    template <class Request> static Request ReadRequest(const ServerRequest& sent);

    struct News {
        std::string UserId, AllianceId;
        ChatMessage Message;
    };
    std::map<std::string, Call, std::greater<>> _calls;  // by the beginning of their path
    std::vector<News> _news;                             // of the call that is being answered
    std::set<std::string> _untold;                       // accounts that have changed without their client's knowledge
    std::map<std::string, int> _eras;                    // by session
};

template <class Request> Request GameServer::ReadRequest(const ServerRequest& sent) {
    try {
        return FromJson<Request>(sent.Body);
    } catch (const JsonError& error) {
        throw Refusal(400, "The request can't be read", error.what());
    }
}

template <class Request, class Response, class Handler>
void GameServer::On(const Endpoint<Request, Response>& endpoint, Handler handler) {
    Add(endpoint.Path, [this, handler](const ServerRequest& sent) {
        constexpr bool IS_ACCOUNT_ALONE = std::is_same_v<Response, UserAccount>;
        constexpr bool TELLS_ACCOUNT = IS_ACCOUNT_ALONE || requires(Response answer) { answer.UserAccount; };
        auto request = ReadRequest<Request>(sent);
        std::conditional_t<IS_ACCOUNT_ALONE, std::shared_ptr<UserAccount>, Response> response{};
        auto account = Act(sent, request, *typeOf<decltype(response)>, &response, TELLS_ACCOUNT, [&](Caller& player) {
            if constexpr (std::is_void_v<decltype(handler(player, request))>)
                handler(player, request);
            else
                response = handler(player, request);
        });
        if constexpr (IS_ACCOUNT_ALONE)
            return ToJson(account, ClassNames::Left);
        else {
            if constexpr (requires { response.UserAccount; })
                response.UserAccount = account;
            return ToJson(response, ClassNames::Left);
        }
    });
}

template <class Request, class Response, class Handler>
void GameServer::OnAnybody(const Endpoint<Request, Response>& endpoint, Handler handler) {
    if constexpr (std::is_void_v<Request>)
        Add(endpoint.Path, [path = endpoint.Path, handler](const ServerRequest& sent) {
            return ToJson(handler(ReadArguments(sent, path)), ClassNames::Left);
        });
    else
        Add(endpoint.Path, [this, handler](const ServerRequest& sent) {
            auto request = ReadRequest<Request>(sent);
            if (auto known = FindReply(sent, request))
                return *known;
            std::string reply = ToJson(handler(request), ClassNames::Left);
            KeepReply(sent, request, reply);
            return reply;
        });
}

// The calls, by subject.
void AddAccountCalls(GameServer& server);
void AddAllianceCalls(GameServer& server);
void AddAltarCalls(GameServer& server);
void AddArenaCalls(GameServer& server);
void AddBattleCalls(GameServer& server);
void AddDailyDungeonCalls(GameServer& server);
void AddDeveloperCalls(GameServer& server);
void AddEnergyCalls(GameServer& server);
void AddEventCalls(GameServer& server);
void AddExpeditionCalls(GameServer& server);
void AddGearCalls(GameServer& server);
void AddHeroCalls(GameServer& server);
void AddLeaderboardCalls(GameServer& server);
void AddMailCalls(GameServer& server);
void AddPowerstoneCalls(GameServer& server);
void AddQuestCalls(GameServer& server);
void AddRaidBattleCalls(GameServer& server);
void AddRaidCalls(GameServer& server);
void AddRedeemCodeCalls(GameServer& server);
void AddRotatingStoreCalls(GameServer& server);
void AddStoreCalls(GameServer& server);
void AddTowerCalls(GameServer& server);
void AddWorldEventCalls(GameServer& server);
/// The letters and news for everybody that come with the content.
void PublishPost(GameServer& server, const std::filesystem::path& folder);
/// He gets it when he next asks for his mail.
void PostLetter(GameServer& server, const std::string& accountId, const MailMessage& letter);
/// Hands out what was posted to this player, and the mail for everybody that he hasn't had yet.
void DeliverMail(GameServer& server, UserAccount& account);
