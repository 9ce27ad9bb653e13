#pragma once
#include "engine/base/Common.h"
#include "model/time/DateTime.h"
#include <set>

class HttpManager;
class StaticDataManager;
class StoredDate;
struct Achievement;
struct AchievementInfo;
struct Alliance;
struct AllianceInfo;
struct AllianceMemberInfo;
struct AllianceRaid;
struct AllianceStatueData;
struct BattleCompleteResponse;
struct BattleData;
struct BattleResult;
struct BattleStartResponse;
struct Character;
struct ClaimLeaderboardRewardResponse;
struct Complaint;
struct CurrencyData;
struct EmblemStorage;
struct EnergyData;
struct EquipmentData;
struct FeatureUnlockData;
struct IntIntListDictionary;
struct LeaderboardData;
struct LootData;
struct MailBox;
struct MailMessage;
struct Mod;
struct ModBoardData;
struct ModInventory;
struct News;
struct Pet;
struct PlayerProfileResponse;
struct PrefsWrapper;
struct ScheduledEventData;
struct SellItemInfo;
struct SkinData;
struct SquadLoadout;
struct StoreEntryData;
struct StringIntDictionary;
struct StringStringArrayDictionary;
struct TutorialData;
struct UserAccount;
enum class AchievementState : int;
enum class AllianceRaidNodeOfficerCommand : int;
enum class AllianceRoleManageAction : int;
enum class ChatMessageType : int;
enum class ClientActionType : int;
enum class ExpeditionUpgradeType : int;
enum class RotatingStoreType : int;
template <class T> struct HttpResponse;

/// The client's copy of the player's account, and all that changes it: what the game server answers, and what is remembered on
/// this device. Screens ask here, and hear of changes by its signals.
class AccountManager {
public:
    static constexpr const char* UserPrefsKey = "UserPrefs";

    AccountManager();
    ~AccountManager();

    Signal<> OnUserAccountAnythingUpdated;  // before all others, but after them when the whole account is new
    Signal<> DayBegan;                      // the server's date has changed, and the account is up to date
    Signal<> CurrencyUpdated;
    Signal<> EnergyUpdated;
    Signal<Shared<Character>> CharacterUnlocked;
    Signal<> OnModsUpdate;
    Signal<int, bool> ModMarkedAsNew;  // its id; marked, or no longer
    Signal<Shared<Pet>> PetUnlocked;
    Signal<> OnCharacterEquipmentUpdated;
    Signal<> OnCharacterXPUpdated;
    Signal<> OnCharacterTierUpdated;
    Signal<> OnCharacterAbilityUpgraded;
    Signal<> OnCharacterModsUpdated;
    Signal<> OnRotatingStoreUpdated;
    Signal<> OnAchievementsUpdated;
    Signal<const std::vector<int>&, const Achievement&> OnAchievementProgressUpdated;  // the old progress
    Signal<AchievementState, const Achievement&> OnAchievementStateChanged;            // the old state
    Signal<> OnCloneTowerRefresh;
    Signal<const ::UserAccount&> OnUserAccountUpdated;  // all of it, or the player's name
    Signal<> OnUserPrefsUpdated;
    Signal<> OnUserInfoUpdated;
    Signal<> OnFeatureUnlock;
    Signal<> OnExpeditionsUpdated;
    Signal<> OnBattleComplete;
    Signal<> OnCraftItemInventoryUpdated;
    Signal<> OnMailboxUpdated;
    Signal<> OnAllianceUpdated;  // another one, or none
    Signal<Shared<Alliance>> OnAllianceDataUpdated;
    Signal<> OnChatPreferencesUpdated;
    Signal<> OnHomeStatePreferencesUpdate;

    /// Finds its services and reads what this device remembers.
    void Initialize();

    /// False from midnight on, until the account has been refreshed.
    bool IsOfToday() const;
    /// After midnight, and when the server may know more, unless it is being asked.
    bool NeedsRefresh() const { return !IsFetching() && (_isBehind || !IsOfToday()); }
    /// The server may have done what isn't known here.
    bool IsBehind() const { return _isBehind; }
    /// Quietly asks for all of the account. If it fails, again after the next action, and at home.
    void CatchUp();
    /// The account is on its way.
    bool IsFetching() const { return _fetches > 0; }
    /// Waits for the account that is on its way, or asks for it. False if it didn't come.
    Task<bool> BringUpToDate();
    /// Grows with each change, also with one that the server may have made unheard.
    int Changes() const { return _changes; }
    /// Nothing before the first one has come. It has all its sections.
    const ::UserAccount* UserAccount() const { return _userAccount.get(); }
    /// Every account that the server sends goes this way. One of the same player replaces the sections that it brings; the first
    /// one, or a forced one, replaces everything.
    void UpdateUserAccount(std::shared_ptr<::UserAccount> account, bool forceUpdate = false, bool allowTimeSync = false);

    /// Unit ids of those that the player hasn't been shown yet.
    const std::set<std::string>& PendingCharacterUnlocks() const { return _pendingCharacterUnlocks; }
    void MarkCharacterUnlockAsSeen(const std::string& id) { _pendingCharacterUnlocks.erase(id); }

    // The player's alliance as last loaded, and his own entry in it.
    const ::AllianceInfo* AllianceInfo() const { return _allianceInfo.get(); }
    const ::AllianceMemberInfo* AllianceMemberInfo() const { return _allianceMemberInfo.get(); }
    const ::AllianceRaid* AllianceRaid() const;
    /// Unless forced, one that the player has left meanwhile is dropped.
    void UpdateAllianceInfo(std::shared_ptr<::AllianceInfo> alliance, bool forceUpdate = false);
    Task<Shared<::AllianceInfo>> GetAlliance(bool includeMembers);

    // Questions.

    Shared<Character> GetCharacterByUnitID(const std::string& unitID, bool unlockedOnly) const;
    int GetCurrencyAmount(const CurrencyData* currency) const;
    Shared<Pet> GetPetById(const std::string& petId) const;
    Shared<Mod> GetMod(int id) const;
    /// What it has grown to since the server wrote it down.
    int GetEnergyAmount(const EnergyData* energy) const;
    int GetEnergyMax(const EnergyData* energy) const;
    /// By skin, the copies beyond the first.
    StringIntDictionary FindDuplicateSkins() const;
    /// By unit id, the shards that no tier is left for.
    StringIntDictionary FindOverflowShards() const;
    bool IsFeatureUnlocked(const FeatureUnlockData* featureUnlock) const;
    /// As a member, not as one who waits to be let in.
    bool IsInAlliance() const;
    bool IsAllianceOfficer() const;
    bool IsOnAllianceJoinCooldown() const;
    bool HasAllianceLeaderNotLoggedInRecently() const;
    /// Of the last check that succeeded.
    const std::vector<Shared<News>>& CurrentNews() const { return _currentNews; }

    // What the server is asked for. Each answers when the account holds the result. If the server refuses, the player has been
    // told why, and the answer is false or nothing.

    Task<> RefreshAccount();
    Task<bool> ChangeUserName(std::string username);
    Task<> ChangePortrait(std::string iconId);
    Task<> ChangeTitle(std::string titleId);
    Task<> ClientAction(ClientActionType actionType, int actionAmount);
    /// Of any player.
    Task<std::shared_ptr<PlayerProfileResponse>> GetPlayerProfile(std::string userId);
    Task<> UpdateFeatureUnlocks(std::vector<FeatureUnlockData*> featureUnlocks);
    Task<> ResetEvents();

    Task<bool> CheckNews();
    Task<Shared<MailBox>> GetMail();
    Task<std::optional<std::vector<LootData>>> ClaimMail(std::string mailGuid, bool deleteAfterClaim);
    Task<std::optional<std::vector<LootData>>> ClaimAllMail(bool deleteAfterClaim);
    Task<> DeleteMail(std::string mailGuid);

    Task<Shared<BattleStartResponse>> BattleStart(BattleData* battleData, std::vector<Shared<Character>> characters,
                                                  std::string opponentId = {});
    Task<Shared<BattleCompleteResponse>> BattleComplete(Shared<BattleResult> battleResult);
    Task<std::optional<std::vector<LootData>>> FarmBattle(BattleData* battleData, int attempts);
    Task<std::optional<std::vector<LootData>>> BlitzCloneTower();
    Task<Shared<ClaimLeaderboardRewardResponse>> ClaimLeaderboardReward(const LeaderboardData* leaderboardData);
    Task<bool> RefreshCloneTower(bool forceReset);

    /// By the expedition's id, the unit ids of those who go.
    Task<bool> StartExpedition(StringStringArrayDictionary expeditions);
    Task<std::optional<std::vector<LootData>>> CollectExpedition(std::string expeditionId, bool collectAll);
    // Whether these succeeded, the account tells.
    Task<> SpeedUpExpedition(std::string expeditionId);
    Task<> CancelExpedition(std::string expeditionId);
    /// One more slot has no id.
    Task<> UpgradeExpeditionLevel(std::string expeditionId, ExpeditionUpgradeType type);

    using CharacterEquipment = std::vector<std::pair<Shared<Character>, std::vector<EquipmentData*>>>;
    Task<bool> EquipCharacter(Shared<Character> character, EquipmentData* equipment);
    Task<bool> EquipCharacters(CharacterEquipment characterEquipment);
    Task<bool> CraftEquipment(Shared<Character> character, EquipmentData* data, bool useGearCurrency);
    Task<std::optional<std::vector<LootData>>> SellItems(std::vector<SellItemInfo> sellItems, bool desythEquipment);
    Task<bool> AddTrainingXP(Shared<Character> character, int amount);
    Task<bool> TierUpCharacter(Shared<Character> character);
    Task<bool> UpgradeAbility(Shared<Character> character, std::string abilityId);
    Task<bool> AssignCharacterSkin(Shared<Character> character, const SkinData* skin);
    Task<bool> UnlockCharacterSkin(Shared<Character> character, const SkinData* skin, bool useCurrency);
    Task<bool> EquipMod(Shared<Character> character, const ModBoardData* modBoard, Shared<Mod> mod, int slotIndex);
    Task<bool> UnequipMod(Shared<Character> character, const ModBoardData* modBoard, int slotIndex);
    Task<bool> AssignModBoard(Shared<Character> character, const ModBoardData* modBoard);
    Task<bool> UpgradeModBoard(Shared<Character> character, const ModBoardData* modBoard);
    Task<bool> FuseMods(IntIntListDictionary modsToFuse);
    Task<bool> EnhanceMod(int modId, int modStatIndex);
    Task<bool> LockMod(Shared<Mod> mod, bool locked);
    Task<std::optional<std::vector<LootData>>> SellMod(Shared<Mod> mod);
    Task<bool> DebugCharacter(std::string unitDataId, int shards, int xp, int loyaltyhearts, int gearTiersHead, int gearTiersBody,
                              int gearTiersLegs, int gearTiersWeapon, int gearTiersAccessory);

    Task<std::optional<std::vector<LootData>>> PurchaseStoreEntry(StoreEntryData* storeEntry, std::string iapReceipt = {},
                                                                  std::string transactionId = {});
    Task<bool> RefreshRotatingStore(bool playerRefresh, RotatingStoreType storeType, std::string eventId);
    Task<std::optional<std::vector<LootData>>> PurchaseRotatingStoreItem(RotatingStoreType storeType, int itemIndex,
                                                                         std::string eventId);
    Task<std::optional<std::vector<LootData>>> ClaimRedeemCode(std::string redeemCode);
    /// What the player has now, whatever the server said.
    Task<int> AddCurrency(CurrencyData* currency, int amount);
    /// What the player has now, or -1.
    Task<int> AddEnergy(EnergyData* energy, bool freeClaim);

    Task<std::optional<std::vector<LootData>>> ClaimLoginReward(const ScheduledEventData* eventData, double dateToClaim);
    Task<std::optional<std::vector<LootData>>> ContributeWorldEvent(const ScheduledEventData* eventData);
    Task<std::optional<std::vector<LootData>>> ClaimContributeEventRewards(const ScheduledEventData* eventData);
    Task<std::optional<std::vector<LootData>>> PurchaseMainTrackAchievement(const ScheduledEventData* eventData);
    Task<bool> RefreshDailyAchievements(bool forceReset);
    Task<std::optional<std::vector<LootData>>> CollectAchievement(std::string achievementId, bool collectPremium);
    Task<std::optional<std::vector<LootData>>> CollectAllAchievements(bool collectPremium, std::string eventToCollect = {});

    Task<bool> CreateNewAlliance(std::string allianceName);
    Task<bool> JoinAlliance(std::string allianceId);
    Task<bool> LeaveAlliance();
    /// What is none stays as it is. An empty motto is a motto.
    Task<> ChangeAllianceSettings(std::optional<std::string> motto, Shared<EmblemStorage> emblem,
                                  std::optional<bool> useRaidWaitTime);
    /// Without a member, the player makes himself leader.
    Task<bool> ManageAllianceRole(std::string memberId, AllianceRoleManageAction action);
    Task<bool> HandleAllianceJoinRequest(std::string joinRequestUserId, bool accept);
    Task<> ChangeAllianceStatue(std::string statueSlotId, const AllianceStatueData* statueData);
    Task<> AddAllianceStatueXP(std::string statueSlotId, std::optional<StringIntDictionary> craftingmats,
                               std::optional<StringIntDictionary> currencies, bool isDebug);
    Task<std::optional<std::vector<LootData>>> ClaimAllianceStatueRewards();
    Task<> StartAllianceRaid(std::string raidId, bool isSimmed);
    Task<> JoinAllianceRaid();
    Task<> AllianceRaidCancel();
    /// Holds a node for the player's battle, or gives it back.
    Task<bool> AllianceRaidNodeInProgress(std::string nodeId, bool cancel);
    Task<bool> UpdateAllianceRaidNote(std::string nodeId, std::string text, AllianceRaidNodeOfficerCommand iconId);
    Task<bool> DebugSetAllianceJoinTime();

    // What this device remembers of the guild that plays on it. Each change is stored at once.

    /// Nothing before Initialize. Who changes a field calls SaveUserPrefs.
    PrefsWrapper* UserPrefs() const { return _userPrefs.get(); }
    void SaveUserPrefs();

    void SetAutplaySetting(bool isOn);
    void SetCombatSpeedSetting(int index);
    void SetLastBattleDataId(std::string id);
    /// Without a character, the slot was emptied.
    void SetCharacterExpeditionSlot(int index, const Character* character);
    void SetCharactersOnHomeScreen(bool isSet, const std::vector<std::string>& ids);
    void SetHomeScreenShowNameTags(bool show);
    void SetHomeScreenMaxCharacters(int count);

    bool IsChatUserBlocked(const std::string& userId) const;
    void SetChatUserIdsBlocked(bool isBlocked, const std::string& id, std::string displayName);
    bool IsChatTypeHidden(int messageType) const;
    void SetChatMessageTypeHidden(bool isHidden, const std::vector<ChatMessageType>& types);

    void MarkNewsAsViewed(const News& news);
    void MarkMailAsViewed(const MailMessage& mail);
    void SetItemsAsNew(bool isNew, const std::vector<std::string>& ids);
    void SetModsAsNew(bool isNew, const std::vector<int>& ids);
    void SaveTutorialView(const TutorialData* tutorial);
    void SaveEventViewed(const std::string& eventId);
    void SaveSaleViewed(const StoreEntryData& sale);
    void SaveLastRateUsView(bool neverAgain);
    void SaveLastAllianceLevelUp();
    void SaveLastDailyDungeonView();
    void SaveLastPvPArenaView();
    void SaveLastCloneTowerView();
    void SaveLastChallengeView();
    void SaveLastRaidScheduledView();
    void SaveLastRaidStartedView();
    void SaveLastEventViewed();
    void SaveLastViewedBattlePassMissions();
    void SaveLastItemShopView();
    void SaveLastGachaShopView();

    // Saved squads lie in ten tabs, whose place in the list of names is their index.
    std::vector<std::string> GetSavedSquadTabNames();
    void SaveSavedSquadTabNames(const std::vector<std::string>& names);
    const std::vector<SquadLoadout>* GetSquadsInTab(int tabIndex) const;
    /// And remembers the tab for battles like this one.
    void SaveSquadTab(std::vector<SquadLoadout> squadList, int tabIndex, const BattleData* battle);
    int GetSaveSquadTabForBattle(const BattleData* battle) const;
    /// Without those whom a battle lends.
    SquadLoadout GetSquadLoadout(const std::vector<Shared<Character>>& comp, std::string formationId,
                                 std::string tacticsId) const;
    /// The squads last sent into battles like this one.
    void SaveComp(const std::vector<std::vector<Shared<Character>>>& squads, const BattleData* battle,
                  const std::vector<std::string>& formationIds, const std::vector<std::string>& tacticsIds);
    const std::vector<SquadLoadout>* LastUsedComp(const BattleData* battle) const;

    void SaveEmblem(Shared<EmblemStorage> emblem);
    void RemoveEmblem(const std::string& id);

private:
    void ReplaceAccount(std::shared_ptr<::UserAccount> account, bool allowTimeSync);
    void MergeAccount(const ::UserAccount& sent, bool allowTimeSync);
    void CheckNewMods(const ModInventory& oldState, const ModInventory& newState);
    void CheckAchievementDeltas(const AchievementInfo& oldState, const AchievementInfo& newState);
    void FindOwnMember();
    Task<HttpResponse<::UserAccount>> FetchAccount();
    void LoadUserPrefs();
    void SaveView(StoredDate PrefsWrapper::* field, DateTime date);

    // How every server action ends, in ServerAction.h.
    template <class T> bool Finish(const HttpResponse<T>& reply, const Complaint& complaint);
    template <class T>
    std::optional<std::vector<LootData>> FinishWithLoot(const HttpResponse<T>& reply, const Complaint& complaint);

    StaticDataManager* _dataManager = nullptr;
    HttpManager* _networkManager = nullptr;
    std::shared_ptr<::UserAccount> _userAccount;
    DateTime _day;  // the server's date when all of the account last came
    int _changes = 0, _fetches = 0;
    bool _isBehind = false, _isTrading = false;
    std::shared_ptr<::AllianceInfo> _allianceInfo;
    int _allianceClock = 0;                       // counts questions and news
    int _allianceToldAt = 0, _membersToldAt = 0;  // when what is known of them was true
    Shared<::AllianceMemberInfo> _allianceMemberInfo;
    std::shared_ptr<PrefsWrapper> _userPrefs;
    std::vector<Shared<News>> _currentNews;
    std::set<std::string> _pendingCharacterUnlocks;
};
