#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"
#include "net/ServerCall.h"

class AccountManager;
class AnalyticsManager;
class MemoryMonitor;
struct AllianceInfo;
struct BaseRequest;
struct BattleData;
struct BattleResult;
struct CharacterBattleResult;
struct CheckNewsResponse;
struct ClaimMailResponse;
struct CreateMailResponse;
struct DeleteMailResponse;
struct FeatureUnlockData;
struct FindAccountsResponse;
struct GameVersionResponse;
struct LootData;
struct MailMessage;
struct PlayerProfileResponse;
struct UserAccount;
enum class ClientActionType : int;

/// The game server, an operation for each thing that it can be asked. What the replies bring is up to whoever asks.
class HttpManager : public Component {
    OBJECT(HttpManager, Component)
public:
    using Properties = OrderedMap<std::string, std::string>;

    /// Once the player is signed in.
    void Initialize();

    /// What every event that analytics are told begins with.
    Properties CreateAnalyticsBaseProperties() const;
    /// An event for each currency in it. Empty texts are left out.
    void AddLootAnalytics(const std::vector<LootData>& lootEarned, RewardSource rewardSource, const std::string& rewardSourceId,
                          const std::string& secondarySourceType) const;
    void AddAllianceRaidVictoryAnalytics(const BattleData* battleData, const BattleResult& battleResult) const;
    /// "ab,NULL,c,": NULL for an empty one. `truncateIndividualStrings` keeps five characters of each.
    static std::string UnwrapListToString(const std::vector<std::string>& stringList, bool truncateIndividualStrings);
    /// For each character how often it used its active ability, or its epic one: "2,0,1,".
    static std::string BuildActiveAbilitiesUsedString(const std::vector<CharacterBattleResult>& characters, bool epicAbility);

    /// Sends it, and sees to what holds for every call: an expired session ends the game, and where the network fails the player
    /// may send it again. Throws when there is no answer that could be handed on.
    Task<AnyResponse> MakeRequest(ServerCall call, bool allowRetry);

    // News and mail.
    Task<HttpResponse<CheckNewsResponse>> CheckNews(bool allowRetry);
    Task<HttpResponse<UserAccount>> GetMail();
    Task<HttpResponse<ClaimMailResponse>> ClaimMail(std::string mailGuid, bool claimAll, bool deleteAfterClaim);
    Task<HttpResponse<DeleteMailResponse>> DeleteMail(std::string mailGuid);
    Task<HttpResponse<CreateMailResponse>> CreateMail(Shared<MailMessage> mail, std::string recipientId);

    // Sign-in, account and profile.
    Task<HttpResponse<UserAccount>> Login(std::string loginId, bool createNew, bool allowRetry, std::string sessionId = {});
    Task<HttpResponse<UserAccount>> CreateAccount(std::string newId, std::string oldAccount);
    Task<HttpResponse<GameVersionResponse>> GameVersion(bool allowRetry);
    /// No value when the server can't be asked.
    Task<std::optional<bool>> GetMaintenanceMode();
    Task<HttpResponse<bool>> IsAdmin(std::string id);
    Task<HttpResponse<UserAccount>> ChangeUserName(std::string username);
    Task<HttpResponse<PlayerProfileResponse>> GetPlayerProfile(std::string userId);
    Task<HttpResponse<UserAccount>> ChangePortrait(std::string iconId);
    Task<HttpResponse<UserAccount>> ChangeTitle(std::string titleId);
    Task<HttpResponse<UserAccount>> ClientAction(ClientActionType actionType, int actionAmount);
    Task<HttpResponse<UserAccount>> FeatureUnlock(std::vector<FeatureUnlockData*> featureUnlocks);
    Task<HttpResponse<FindAccountsResponse>> FindAccounts(std::string search);
    Task<HttpResponse<UserAccount>> ResetEvents(std::string id);

    // Alliances.
    Task<HttpResponse<AllianceInfo>> GetAllianceInfo(bool includeMembers);

private:
    // How every operation goes: the question is sent, and analytics hear of its success before anybody merges the answer.
    template <class Response> Task<HttpResponse<Response>> Ask(ServerCall call, Properties properties = {});
    /// Fills in who asks.
    template <class Request, class Response>
    Task<HttpResponse<Response>> Ask(const Endpoint<Request, Response>& endpoint, Request request, Properties properties = {}) {
        Identify(request);
        return Ask<Response>(CallOf(endpoint, request), std::move(properties));
    }
    Task<AnyResponse> Send(ServerCall call);

    static const ::UserAccount& CurrentAccount();
    static void Identify(BaseRequest& request);
    /// An error in what analytics are told must never cost the answer that the server has given.
    static void Report(const std::function<void()>& tell);
    void Track(const char* event, const Properties& properties) const;

    Optional<MemoryMonitor> _ramMonitor;
    AccountManager* _accountManager = nullptr;
    AnalyticsManager* _analyticsManager = nullptr;
};

template <class Response> Task<HttpResponse<Response>> HttpManager::Ask(ServerCall call, Properties properties) {
    EndpointTraits endpoint = call.Endpoint;
    AnyResponse any = co_await Send(std::move(call));
    HttpResponse<Response> response{any};
    if (response.IsSuccessful()) {
        response.Value = std::move(*std::static_pointer_cast<decltype(response.Value)>(any.Value));
        Report([&] {
            if (endpoint.Event)
                Track(endpoint.Event, properties);
            if constexpr (requires { response.Value->Loot; })
                if (endpoint.LootFrom && response.Value)
                    AddLootAnalytics(response.Value->Loot, *endpoint.LootFrom, "", "");
        });
    }
    co_return response;
}
