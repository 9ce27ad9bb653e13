#include "server/LocalBackend.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"
#include "model/net/AccountRequests.h"
#include "model/net/MailRequests.h"
#include "model/net/StoreRequests.h"
#include "server/ContentFolder.h"
#include "server/GameServer.h"
#include "server/NeighbourTalk.h"
#include "server/RaidBattles.h"
#include "server/RealtimeServer.h"
#include "server/WorldEvents.h"
#include <openssl/crypto.h>

namespace {

/// The rules ask for nothing but records. The server has its own, even beside a client in one program.
struct ServerServices : IServiceProvider {
    explicit ServerServices(const std::filesystem::path& folder) {
        CatalogReader reader;
        reader.ReadFolder(folder);
        for (const std::string& fault : reader.Faults())
            Log::Error(fault);
        Records.Populate(reader.Records());
    }
    void* GetService(std::string_view className) override { return className == "StaticDataManager" ? &Records : nullptr; }

    StaticDataManager Records;
};

}  // namespace

struct BackendParts {
    explicit BackendParts(const LocalBackend::Options& options)
        : Services(options.Built / "content/records")
        , Game(options.AccountsFile, Neighbours(options.HasNeighbours ? options.Built / "content/neighbours.json" : ""))
        , Realtime(Game.Data, options.RealtimeKey, std::bind_front(&Alliances::IsMember, &Game.Groups))
        , Talk(Game.People, Realtime.Chat(), options.Seed.value_or(ToInt(Clock::Now()))) {
        Game.Announce = [this](const std::string& userId, const std::string& allianceId, const ChatMessage& news) {
            const std::string channel = allianceId.empty() ? RealtimeChat::GLOBAL_ROOM : RealtimeChat::ChannelOf(allianceId);
            Realtime.Chat().Say(userId, channel, ToJson(news, ClassNames::Left));
        };
        Realtime.Chat().Sign = [this](const std::string& userId, ChatMessage& message) {
            const auto sender = Game.Find(userId);
            Require(sender != nullptr, 403, "Only guilds write here.");
            Game.Sign(*sender, message);
        };
        Talk.AllianceOf = std::bind_front(&Alliances::NameFor, &Game.Groups);
        Realtime.Chat().Listener = std::bind_front(&NeighbourTalk::Hear, &Talk);
    }

    void UseRecords() { CommonServiceProvider::Provider = &Services; }  // on this thread

    void MoveNeighboursIn() {
        UseRecords();
        Transaction transaction(Game.Data);
        Game.People.MoveIn(Game);
        transaction.Commit();
    }

    /// What nobody can ask for any more.
    void Forget() {
        UseRecords();
        Game.Boards.ForgetPaidCycles();
        Realtime.Chat().ForgetLostGroups();
        ForgetLostRaids(Game);
        ForgetLostRounds(Game);
    }

    ServerServices Services;
    GameServer Game;
    RealtimeServer Realtime;
    NeighbourTalk Talk;
};

LocalBackend::LocalBackend(const Options& options)
    : LocalServer(options.Port, options.Secure)
    , _operatorKey(options.OperatorKey)
    , _parts(std::make_unique<BackendParts>(options)) {
    _parts->Game.IsForDevelopers = options.IsForDevelopers;
    _parts->Game.Seed = options.Seed.value_or(0);
    if (const auto rivals = options.Built / "content/rivals.json"; std::filesystem::exists(rivals))
        _parts->Game.MadeUpGuilds = FromJson<std::vector<std::string>>(ReadFile(rivals));
    const auto films = options.Built / "content/films";
    for (const char* label : {"Development", "Staging", "Production"}) {
        Handle(Format("/content/{0}/", label), ContentFolder(options.Built / "bundles"));
        if (std::filesystem::exists(films))
            Handle(Format("/content/{0}/films/", label), ContentFolder(films));
    }
    Handle("/pictures/post/", SheetOfPictures(options.Built / "content/pictures/post.sheet"));
    if (const auto post = options.Built / "content/post"; options.HasPost && std::filesystem::exists(post))
        PublishPost(_parts->Game, post);
    auto game = [this](const ServerRequest& request) {
        _parts->UseRecords();
        _parts->Game.Address = Url();  // known once it runs
        return _parts->Game.Answer(request);
    };
    Handle("/api/", [game, seed = options.Seed](const ServerRequest& request) mutable {
        if (seed)
            Random::Default() = Random(*std::exchange(seed, {}));
        return game(request);
    });
    for (const char* path :
         {CREATE_MAIL.Path, CREATE_GLOBAL_MAIL.Path, CREATE_NEWS.Path, CREATE_REDEEM_CODE.Path, SET_MAINTENANCE_MODE.Path})
        HandleForOperator(Format("/{0}", path), game);
    Handle("/v2/", [this](const ServerRequest& request) { return _parts->Realtime.Answer(request); });
    HandleSocket("/ws", [this](const ServerRequest& request) { return _parts->Realtime.Open(request, *this); });
    Every(3600, [this] { _parts->Forget(); });
    if (options.HasNeighbours)
        Every(1, [this, areHere = false]() mutable {
            if (!std::exchange(areHere, true))
                _parts->MoveNeighboursIn();
            _parts->Talk.GoOn(std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count());
        });
}

void LocalBackend::HandleForOperator(std::string prefix, Handler handler) {
    Handle(std::move(prefix), [this, handler](const ServerRequest& request) -> ServerReply {
        std::string key = request.Header("Operator-Key");
        if (key.empty() || key.size() != _operatorKey.size() || CRYPTO_memcmp(key.data(), _operatorKey.data(), key.size()))
            return {403, "That needs the operator's key"};
        return handler(request);
    });
}

LocalBackend::~LocalBackend() { Stop(); }  // before what its thread works with is gone
