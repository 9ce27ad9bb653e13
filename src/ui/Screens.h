#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class AchievementCategory : int;
struct BattleBuffWrapper;
struct BattleData;
struct CampaignData;
struct CurrencyData;
struct DeepLinkReward;
struct EnergyData;
struct IStoreData;
struct LeaderboardData;
struct LootData;
struct Mod;
struct ScheduledEventData;
struct StoreEntryData;
struct UnitData;

/// The ways from one screen into another, so that no screen has to know the others.
namespace Screens {

void LogUnbuilt(std::string_view screen);
/// By its name, if there is such a panel and it is open.
void Close(std::string_view screen, bool canBreadcrumb);
/// Whatever fills the screen, with history, and the boxes over it, before a way leads on from there.
void CloseFullScreens();

/// Is called like a function. A way to a screen that isn't built only logs, and its button belongs out of the layout.
template <class... Args> struct Way {
    std::string_view Screen;
    std::function<void(Args...)> Open = nullptr;

    bool IsBuilt() const { return bool(Open); }
    void operator()(Args... args) const { IsBuilt() ? Open(args...) : LogUnbuilt(Screen); }
    void Close(bool canBreadcrumb) const { Screens::Close(Screen, canBreadcrumb); }
};

extern Way<const CampaignData*> CampaignMap;
/// The map, at this battle.
extern Way<const BattleData*> CampaignBattle;
extern Way<BattleData*, std::shared_ptr<const DeepLinkReward>> Farm;
extern Way<> PvP, Challenges, DailyDungeon, Expeditions;
/// Between two phases of the daily dungeon: whether the player may skip ahead, the buffs to choose from, and who hears his
/// choice.
extern Way<bool, const std::vector<BattleBuffWrapper>&, std::function<void(const BattleBuffWrapper&, bool skipAhead)>>
    DailyDungeonBuffs;

extern Way<> ManageCharacters, Inventory;
/// The same, at the hero of this unit id.
extern Way<const std::string&> ManageCharacter;
/// The weapons of the founders, at the hero of this unit id.
extern Way<const std::string&> LostArms;
extern Way<std::shared_ptr<const Mod>> ModDetails;
/// Where an item is found, and what it is sought for. Without the flag, one that is shown already stays.
extern Way<const LootData&, std::shared_ptr<const DeepLinkReward>, bool> ItemSources;
/// What that box shows, while it is open.
std::optional<LootData> SoughtItem();
extern Way<AchievementCategory> Achievements;
/// Its next step alone.
extern Way<> MainQuest;
extern Way<const UnitData*> TavernBookPage;
/// Of the player with this account id. With the flag, others can be muted there.
extern Way<const std::string&, bool> Profile;
extern Way<> TavernBook, BattlePass, Events, News, Mail, Account, Settings, RedeemCode, AllianceSearch;
// The player's own alliance: its members, its raids, and the map of the one that it rides.
extern Way<> Alliance, AllianceRaids, AllianceRaidMap;
/// The charter of any alliance.
extern Way<const std::string&> AllianceDetails;
/// The panel that suits the event; its battles.
extern Way<const ScheduledEventData*> OneEvent, EventBattles;
/// Who leads on these boards.
extern Way<const std::vector<LeaderboardData*>&> Leaderboards;

extern Way<const IStoreData*> StoreTab;
extern Way<> Store, StoreSpecials, StoreXPBundles;
/// The store, at the bundles that sell this currency.
extern Way<const CurrencyData*> StoreBundles;
/// The special offers, at this one if there is any.
extern Way<const StoreEntryData*> StoreEntry;
extern Way<CurrencyData*> BuyCurrency;
extern Way<EnergyData*> BuyEnergy;

// The other views of the home state.
extern Way<> CloneTower, Recruit, AllianceHall;
extern Way<const StoreEntryData*> RecruitEntry;

}  // namespace Screens
