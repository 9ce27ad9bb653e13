#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"
#include "net/ServerCall.h"

class AccountManager;
class AnalyticsManager;
class MemoryMonitor;
struct AddAllianceStatueXPResponse;
struct AllianceInfo;
struct AllianceRaidBattleSelectionResponse;
struct AllianceRaidCancelResponse;
struct AllianceRaidDebugResponse;
struct AllianceStatueData;
struct AssignModBoardResponse;
struct BaseRequest;
struct BattleCompleteResponse;
struct BattleData;
struct BattleResult;
struct BattleResultsResponse;
struct BattleStartResponse;
struct BlitzCloneTowerResponse;
struct Character;
struct ChangeAllianceSettingsResponse;
struct ChangeAllianceStatueResponse;
struct CharacterBattleResult;
struct CheckNewsResponse;
struct ClaimAllianceStatueRewardsResponse;
struct ClaimContributionEventRewardsResponse;
struct ClaimLeaderboardRewardResponse;
struct ClaimMailResponse;
struct ClaimRedeemCodeResponse;
struct CloneTowerRefreshResponse;
struct CollectAchievementResponse;
struct CollectAllAchievementsResponse;
struct ContributeWorldEventResponse;
struct CreateAllianceResponse;
struct CreateMailResponse;
struct CurrencyData;
struct DebugServerTimeOffsetResponse;
struct DebugStorePurchaseLimitResetResponse;
struct DeleteMailResponse;
struct EmblemStorage;
struct EnergyData;
struct EnhanceModResponse;
struct EquipModResponse;
struct EquipmentData;
struct ExpeditionCancelResponse;
struct ExpeditionCollectResponse;
struct ExpeditionSpeedUpResponse;
struct ExpeditionStartResponse;
struct ExpeditionUpgradeResponse;
struct FarmBattleResponse;
struct FeatureUnlockData;
struct FindAccountsResponse;
struct FindAlliancesResponse;
struct FuseModResponse;
struct GameVersionResponse;
struct HandleJoinRequestResponse;
struct IntIntListDictionary;
struct JoinAllianceRaidResponse;
struct JoinAllianceResponse;
struct LeaderboardData;
struct LeaderboardHistoryResponse;
struct LeaveAllianceResponse;
struct LockModResponse;
struct LoginRewardResponse;
struct LootData;
struct MailMessage;
struct ManageAllianceRoleResponse;
struct Mod;
struct ModBoardData;
struct PlayerProfileResponse;
struct PurchaseMainTrackAchievementResponse;
struct PurchaseRotatingStoreItemResponse;
struct PurchaseStoreEntryResponse;
struct PvPMatchesRefreshResponse;
struct RecentBattleHistory;
struct ScheduledEventData;
struct SellItemInfo;
struct SellItemsResponse;
struct SkinData;
struct StartAllianceRaidResponse;
struct StoreEntryData;
struct StoreRefreshResponse;
struct StringIntDictionary;
struct StringStringArrayDictionary;
struct UnequipModResponse;
struct UnlockCharacterSkinResponse;
struct UpdateAllianceRaidNodeOfficerNoteResponse;
struct UpgradeAbilityResponse;
struct UpgradeModBoardResponse;
struct UserAccount;
enum class AllianceRaidNodeOfficerCommand : int;
enum class AllianceRoleManageAction : int;
enum class ClientActionType : int;
enum class ExpeditionUpgradeType : int;
enum class RotatingStoreType : int;

/// The game server, an operation for each thing that it can be asked. What the replies bring is up to whoever asks.
class HttpManager : public Component {
    OBJECT(HttpManager, Component)
public:
    using Properties = OrderedMap<std::string, std::string>;

    /// Once the player is signed in.
    void Initialize();
    /// While anybody keeps what this answers, a lost call that is asked again stays the same one, though the account has come
    /// meanwhile: the player hasn't seen that yet. What he has seen before is forgotten.
    std::shared_ptr<void> KeepCalls();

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
    /// may send it again. While he is asked about another call, one that changes something waits for its turn, and any other
    /// has failed.
    Task<AnyResponse> MakeRequest(ServerCall call, bool allowRetry);
    /// One try of it. Throws when the session has expired.
    Task<AnyResponse> SendOnce(ServerCall call);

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
    Task<HttpResponse<DebugServerTimeOffsetResponse>> DebugServerTimeOffset(double offset);

    // Battles, the clone tower, the arena and leaderboards.
    Task<HttpResponse<BattleStartResponse>> BattleStart(BattleData* battle, std::vector<Shared<Character>> characters,
                                                        std::string opponentId);
    /// Reported again, however much later, it is the same call.
    Task<HttpResponse<BattleCompleteResponse>> BattleComplete(Shared<BattleResult> battleResult, bool allowRetry = true);
    Task<HttpResponse<BattleResultsResponse>> GetBattleResults(std::vector<std::string> battleResultIds);
    Task<HttpResponse<::RecentBattleHistory>> RecentBattleHistory(std::string battleId);
    Task<HttpResponse<PvPMatchesRefreshResponse>> RefreshPvPMatches();
    /// Without an id, the player's own.
    Task<HttpResponse<LeaderboardHistoryResponse>> LeaderboardHistory(const LeaderboardData* leaderboardData, int limitCount,
                                                                      std::string accountId = {});
    Task<HttpResponse<ClaimLeaderboardRewardResponse>> ClaimLeaderboardReward(const LeaderboardData* leaderboardData);
    Task<HttpResponse<FarmBattleResponse>> FarmBattle(BattleData* battle, int attempts);
    Task<HttpResponse<BlitzCloneTowerResponse>> BlitzCloneTower();
    Task<HttpResponse<CloneTowerRefreshResponse>> RefreshCloneTower(bool forceReset);

    // Expeditions.
    /// By the expedition's id, the unit ids of those who go.
    Task<HttpResponse<ExpeditionStartResponse>> ExpeditionStart(StringStringArrayDictionary expeditions);
    Task<HttpResponse<ExpeditionCollectResponse>> ExpeditionCollect(std::string expeditionId, bool collectAll);
    /// Throws, and sends nothing, for one that the player doesn't have.
    Task<HttpResponse<ExpeditionSpeedUpResponse>> ExpeditionSpeedUp(std::string expeditionId);
    Task<HttpResponse<ExpeditionCancelResponse>> ExpeditionCancel(std::string expeditionId);
    Task<HttpResponse<ExpeditionUpgradeResponse>> ExpeditionUpgrade(std::string expeditionId, ExpeditionUpgradeType type);

    // Characters, their gear and powerstones.
    Task<HttpResponse<UserAccount>> EquipCharacters(StringStringArrayDictionary charactersEquipmentMapping);
    Task<HttpResponse<SellItemsResponse>> SellItems(std::vector<SellItemInfo> sellItems, bool desythEquipment);
    Task<HttpResponse<UserAccount>> CraftItemAndEquipCharacter(Shared<Character> character, EquipmentData* equipment,
                                                               bool useGearCurrency);
    Task<HttpResponse<UserAccount>> AddTrainingXP(Shared<Character> character, int amount);
    Task<HttpResponse<UserAccount>> TierUpCharacter(Shared<Character> character);
    Task<HttpResponse<UpgradeAbilityResponse>> UpgradeAbility(Shared<Character> character, std::string abilityId);
    Task<HttpResponse<UserAccount>> AssignCharacterSkin(Shared<Character> character, const SkinData* skin);
    Task<HttpResponse<UnlockCharacterSkinResponse>> UnlockCharacterSkin(Shared<Character> character, const SkinData* skin,
                                                                        bool useCurrency);
    Task<HttpResponse<EquipModResponse>> EquipMod(Shared<Character> character, const ModBoardData* modBoard, Shared<Mod> mod,
                                                  int slotIndex);
    Task<HttpResponse<UnequipModResponse>> UnequipMod(Shared<Character> character, const ModBoardData* modBoard, int slotIndex);
    Task<HttpResponse<FuseModResponse>> FuseMods(IntIntListDictionary modsToFuse);
    Task<HttpResponse<EnhanceModResponse>> EnhanceMod(int modId, int modStatIndex);
    Task<HttpResponse<LockModResponse>> LockMod(Shared<Mod> mod, bool locked);
    Task<HttpResponse<AssignModBoardResponse>> AssignModboard(Shared<Character> character, const ModBoardData* modBoard);
    Task<HttpResponse<UpgradeModBoardResponse>> UpgradeModboard(Shared<Character> character, const ModBoardData* modBoard);
    Task<HttpResponse<UserAccount>> DebugCharacter(std::string unitDataId, int shards, int xp, int loyaltyHearts,
                                                   int gearTiersHead, int gearTiersBody, int gearTiersLegs, int gearTiersWeapon,
                                                   int gearTiersAccessory);

    // Stores.
    Task<HttpResponse<PurchaseStoreEntryResponse>> PurchaseStoreEntry(StoreEntryData* storeEntry, std::string iapReceipt,
                                                                      std::string transactionId);
    Task<HttpResponse<StoreRefreshResponse>> RefreshRotatingStore(bool playerRefresh, RotatingStoreType storeType,
                                                                  std::string eventId);
    /// Throws, and sends nothing, for an item that isn't on the shelves.
    Task<HttpResponse<PurchaseRotatingStoreItemResponse>> PurchaseRotatingStoreItem(RotatingStoreType storeType, int itemIndex,
                                                                                    std::string eventId);
    Task<HttpResponse<ClaimRedeemCodeResponse>> ClaimRedeemCode(std::string redeemCode);
    Task<HttpResponse<UserAccount>> AddCurrency(CurrencyData* currency, int amount);
    Task<HttpResponse<UserAccount>> AddEnergy(EnergyData* energy, bool freeClaim);
    Task<HttpResponse<DebugStorePurchaseLimitResetResponse>> ResetStorePurchaseLimits();

    // Events and achievements.
    Task<HttpResponse<LoginRewardResponse>> ClaimLoginReward(const ScheduledEventData* eventData, double dateToClaim);
    Task<HttpResponse<ContributeWorldEventResponse>> ContributeWorldEvent(const ScheduledEventData* eventData);
    Task<HttpResponse<ClaimContributionEventRewardsResponse>> ClaimContributeEventRewards(const ScheduledEventData* eventData);
    Task<HttpResponse<PurchaseMainTrackAchievementResponse>> PurchaseMainTrackAchievement(const ScheduledEventData* eventData);
    Task<HttpResponse<UserAccount>> RefreshDailyAchievements(bool forceReset);
    Task<HttpResponse<CollectAchievementResponse>> AchievementCollect(std::string achievementId, bool collectPremium);
    Task<HttpResponse<CollectAllAchievementsResponse>> AchievementCollectAll(bool collectPremium, std::string eventToCollect);

    // Alliances, their altars and raids.
    Task<HttpResponse<FindAlliancesResponse>> FindAlliances(std::string searchString, int pageNumber, int pageCount,
                                                            bool publicOnly);
    Task<HttpResponse<CreateAllianceResponse>> CreateAlliance(std::string allianceName);
    Task<HttpResponse<AllianceInfo>> GetAllianceInfo(bool includeMembers);
    /// Of any alliance.
    Task<HttpResponse<AllianceInfo>> GetAllianceInfoById(std::string groupId, bool includeMembers);
    Task<HttpResponse<JoinAllianceResponse>> JoinAlliance(std::string allianceId);
    Task<HttpResponse<LeaveAllianceResponse>> LeaveAlliance();
    Task<HttpResponse<UserAccount>> DebugSetAllianceJoinCooldown();
    /// What is none stays as it is.
    Task<HttpResponse<ChangeAllianceSettingsResponse>> ChangeAllianceSettings(std::optional<std::string> motto,
                                                                              Shared<EmblemStorage> emblem,
                                                                              std::optional<bool> useRaidWaitTime);
    Task<HttpResponse<ManageAllianceRoleResponse>> ManageAllianceRole(std::string memberId, AllianceRoleManageAction action);
    Task<HttpResponse<HandleJoinRequestResponse>> HandleAllianceJoinRequest(std::string requestUserId, bool accept);
    Task<HttpResponse<ChangeAllianceStatueResponse>> ChangeAllianceStatue(std::string statueSlotId,
                                                                          const AllianceStatueData* statueData);
    Task<HttpResponse<AddAllianceStatueXPResponse>> AddAllianceStatueXP(std::string statueSlotId,
                                                                        std::optional<StringIntDictionary> craftingMats,
                                                                        std::optional<StringIntDictionary> currencies,
                                                                        bool isDebug);
    Task<HttpResponse<ClaimAllianceStatueRewardsResponse>> ClaimAllianceStatueRewards();
    Task<HttpResponse<StartAllianceRaidResponse>> StartAllianceRaid(std::string raidId, bool isSimmed);
    Task<HttpResponse<JoinAllianceRaidResponse>> JoinAllianceRaid();
    Task<HttpResponse<AllianceRaidCancelResponse>> AllianceRaidCancel();
    Task<HttpResponse<AllianceRaidBattleSelectionResponse>> AllianceRaidBattleSelection(std::string raidNodeId, bool cancel);
    Task<HttpResponse<UpdateAllianceRaidNodeOfficerNoteResponse>> UpdateAllianceRaidNote(std::string nodeId, std::string text,
                                                                                         AllianceRaidNodeOfficerCommand iconId);
    Task<HttpResponse<AllianceRaidDebugResponse>> AllianceRaidDebug(std::string raidNodeId, bool forceRaidTimeout,
                                                                    bool resetCharacters, int allianceRaidCurrency);

private:
    /// What exactly gave the loot of an answer.
    struct LootOrigin {
        std::string Id;
        std::string SubType;
    };

    // How every operation goes: the question is sent, and analytics hear of its success before anybody merges the answer.
    template <class Response>
    Task<HttpResponse<Response>> Ask(ServerCall call, Properties properties = {}, LootOrigin origin = {});
    /// Fills in who asks.
    template <class Request, class Response>
    Task<HttpResponse<Response>> Ask(const Endpoint<Request, Response>& endpoint, Request request, Properties properties = {},
                                     LootOrigin origin = {}) {
        Identify(request);
        return Ask<Response>(CallOf(endpoint, request), std::move(properties), std::move(origin));
    }
    /// The same for an event that tells of the alliance as it is when the answer comes, before anybody merges that.
    template <class Request, class Response>
    Task<HttpResponse<Response>> AskInAlliance(Endpoint<Request, Response> endpoint, Request request,
                                               std::function<Properties()> properties);
    /// The same endpoint, but its event is told only if `told`.
    template <class Endpoint> static Endpoint ToldIf(bool told, Endpoint endpoint) {
        if (!told)
            endpoint.Event = nullptr;
        return endpoint;
    }
    Task<AnyResponse> Send(ServerCall call);
    Task<AnyResponse> SendAwaited(ServerCall call);
    void ForgetWhatWasSeen();

    static const ::UserAccount& CurrentAccount();
    static void Identify(BaseRequest& request);
    /// An error in what analytics are told must never cost the answer that the server has given.
    static void Report(const std::function<void()>& tell);
    void Track(const char* event, const Properties& properties) const;
    void TrackBattleComplete(const BattleResult& result, const std::vector<LootData>& loot) const;

    Optional<MemoryMonitor> _ramMonitor;
    Properties _unanswered;  // questions and their ids: until the player sees what came of one, he means the same call
    const std::shared_ptr<bool> _keepsCalls = std::make_shared<bool>();
    int _era = 1;  // ends when a call is given up: once the server has heard of the next, it does nothing of a past one
    AccountManager* _accountManager = nullptr;
    AnalyticsManager* _analyticsManager = nullptr;
};

template <class Response>
Task<HttpResponse<Response>> HttpManager::Ask(ServerCall call, Properties properties, LootOrigin origin) {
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
                    AddLootAnalytics(response.Value->Loot, *endpoint.LootFrom, origin.Id, origin.SubType);
        });
    }
    co_return response;
}
