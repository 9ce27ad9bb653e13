/*
 * Defines ways between screens as global objects that start with nothing but a name. Until a
 * function is assigned to its Open, calling a way just logs a warning with that name.
 */
#include "ui/Screens.h"
#include "engine/base/Log.h"

namespace Screens {

void LogUnbuilt(std::string_view screen) { Log::Warn("{0} isn't built yet", screen); }

// A screen that is built adds how it is opened here, and its buttons appear wherever they are.
Way<const CampaignData*> CampaignMap{"CampaignPanelCombo"};
Way<> PvP{"PVPPanel"};
Way<> Challenges{"ChallengePanel"};
Way<> DailyDungeon{"DailyDungeonPanel"};
// Takes its long type from the declaration in the header, so the two can't differ.
decltype(DailyDungeonBuffs) DailyDungeonBuffs{"DailyDungeonBuffWindow"};
Way<> Expeditions{"ExpeditionPanel"};

Way<> ManageCharacters{"ManageCharactersPanel"};
Way<> Inventory{"InventoryPanel"};
Way<std::shared_ptr<const Mod>> ModDetails{"ModDetailsPanel"};
Way<const LootData&, std::shared_ptr<const DeepLinkReward>, bool> ItemSources{"ItemDeepLinkPopUpPanel"};
Way<AchievementCategory> Achievements{"AchievementPanel"};
Way<> TavernBook{"TavernBookPanel"};
Way<> BattlePass{"BattlePassPanel"};
Way<> Events{"EventsPanel"};
Way<> News{"NewsPanel"};
Way<> Mail{"MailboxPanel"};
Way<> Account{"AccountPanel"};
Way<> Settings{"SettingsPanel"};
Way<> AllianceSearch{"AllianceSearchPanel"};

Way<> Store{"RotatingStorePanel"};
// Has the same name as Store, so Close on either of them means the same panel.
Way<const CurrencyData*> StoreBundles{"RotatingStorePanel"};
Way<const EnergyData*> BuyEnergy{"BuyEnergyPanel"};

// These three hold words for the log instead of a panel's name: "The clone tower isn't built yet".
Way<> CloneTower{"The clone tower"};
Way<> Recruit{"The recruit hall"};
Way<> AllianceHall{"The alliance hall"};

}  // namespace Screens
