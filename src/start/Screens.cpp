/*
 * Says how each screen is opened, so that other code can do it through a Way without knowing the
 * panel's class. Each Way pairs a name with a function that mostly reopens a panel and hands it
 * its data; a few change the home state instead. The functions look up their services and panels
 * when called, not when these global objects are constructed, as nothing may be running then. Ways
 * to the shop share GoShopping, which puts the open screens into the history first. The helpers at
 * the top close screens by name or by type.
 */
#include "ui/Screens.h"
#include "account/PlayerAccount.h"
#include "alliance/AllianceDetailsPanel.h"
#include "alliance/AlliancePanel.h"
#include "alliance/AllianceSearchPanel.h"
#include "battle_setup/arena/PVPPanel.h"
#include "battle_setup/leaderboards/LeaderboardEventPanel.h"
#include "characters/inventory/InventoryPanel.h"
#include "characters/powerstones/ModDetailsPanel.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "engine/base/Log.h"
#include "item_sources/ItemDeepLinkPopUpPanel.h"
#include "meta/achievements/AchievementPanel.h"
#include "meta/achievements/MainQuestAchievementPanel.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "meta/events/BattlePassPanel.h"
#include "meta/events/EventsPanel.h"
#include "meta/home/HomeState.h"
#include "meta/mail/MailboxPanel.h"
#include "meta/news/NewsPanel.h"
#include "meta/profile/AccountPanel.h"
#include "meta/profile/ProfilePanel.h"
#include "meta/settings/SettingsPanel.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "modes/challenges/ChallengePanel.h"
#include "modes/dungeon/DailyDungeonBuffWindow.h"
#include "modes/dungeon/DailyDungeonPanel.h"
#include "modes/events/BattleSequenceEventPanel.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "modes/FarmPanel.h"
#include "modes/weapons/WeaponDungeonPanel.h"
#include "store/BuyCurrencyPanel.h"
#include "store/BuyEnergyPanel.h"
#include "store/shop/RedeemCodePanel.h"
#include "store/shop/RotatingStorePanel.h"
#include "ui/BreadcrumbManager.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Reopen.h"

namespace Screens {

// Only leaves a warning in the log; nothing is opened.
void LogUnbuilt(std::string_view screen) { Log::Warn("{0} isn't built yet", screen); }

void Close(std::string_view screen, bool canBreadcrumb) {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    // Only a name on the list of templates reaches Class::Find, whose result is dereferenced.
    // Before the panels exist, or with an unknown name, the call does nothing.
    if (uiManager->PanelsInstantiated() && std::ranges::count(uiManager->GetPanelTemplates(), screen) > 0)
        uiManager->Get(*Class::Find(screen))->Close(canBreadcrumb);
}

/// The lowest first. Panels that are there from the start, such as messages, belong to no screen.
static std::vector<Panel*> OpenPanels(PanelType type) {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    std::vector<Panel*> open;
    // The result is a list of its own in the order of the templates, so callers can close its
    // panels while they walk through it.
    for (const std::string& name : uiManager->GetPanelTemplates())
        if (Panel* panel = uiManager->Get(*Class::Find(name));
            panel->PanelType() == type && panel->State() == PanelState::Open && !panel->CloseAllExempt())
            open.push_back(panel);
    return open;
}

/// Boxes last: the heroes come back with that of an item's sources, if it is still open.
void CloseFullScreens() {
    // OpenPanels is asked again for the boxes once the full screens are closed, so a box that
    // appeared or vanished through that is treated as it is by then.
    for (PanelType type : {PanelType::FullScreen, PanelType::Modal})
        for (Panel* panel : OpenPanels(type))
            panel->Close(true);
}

/// One comes back from the shop to all screens as they lay, also to those that leave no step in the history otherwise.
static RotatingStorePanel* GoShopping() {
    // Taken before anything closes, as the breadcrumb needs the screens that were open.
    const std::vector<Panel*> screens = OpenPanels(PanelType::FullScreen);
    // With the shop already open no step is added, so moving from one tab to another doesn't pile
    // up returns to the shop itself.
    if (!screens.empty() && !ServiceLocator::Get<UIManager>()->IsOpen<RotatingStorePanel>()) {
        // With two screens open, one breadcrumb holds both, the lowest first.
        ServiceLocator::Get<BreadcrumbManager>()->AddBreadcrumb(std::make_shared<BreadcrumbStack>(screens));
        // Closed with false, because the breadcrumb above already covers them and each would
        // otherwise be able to add a step of its own.
        for (Panel* screen : screens)
            screen->Close(false);
    }
    // Boxes are closed whether or not the shop was open, and they aren't part of the breadcrumb.
    for (Panel* box : OpenPanels(PanelType::Modal))
        box->Close(false);
    // The panel is returned so that the Ways below can go on to a tab or an item.
    return Reopen<RotatingStorePanel>();
}

// A screen that is built adds how it is opened here, and its buttons appear wherever they are.
Way<const CampaignData*> CampaignMap{"CampaignPanelCombo",
                                     [](auto campaign) { Reopen<CampaignPanelCombo>()->Initialise(campaign); }};
// Shares its panel with CampaignMap, but goes straight to one battle.
Way<const BattleData*> CampaignBattle{"CampaignPanelCombo",
                                      [](auto battle) { Reopen<CampaignPanelCombo>()->SelectBattle(battle, false); }};
// decltype takes the type from the earlier declaration, so the parameters are spelled out in one
// place. The same is done for the other Ways with longer signatures.
decltype(Farm) Farm{"FarmPanel", [](auto battle, auto link) { Reopen<FarmPanel>()->Init(battle, link); }};
// A screen that needs no data can pass Reopen itself as its function.
Way<> PvP{"PVPPanel", Reopen<PVPPanel>};
Way<> Challenges{"ChallengePanel", Reopen<ChallengePanel>};
Way<> DailyDungeon{"DailyDungeonPanel", Reopen<DailyDungeonPanel>};
decltype(DailyDungeonBuffs) DailyDungeonBuffs{"DailyDungeonBuffWindow", [](bool canSkip, auto& buffs, auto onChosen) {
                                                  auto* window = Reopen<DailyDungeonBuffWindow>();
                                                  // The window is reused: a listener from an earlier
                                                  // opening that ended without a choice would
                                                  // otherwise be called along with the new one.
                                                  window->OnDailyDungeonBuffSelection = {};
                                                  // Added before the buffs are shown, so that no
                                                  // choice can be missed, and called for one choice
                                                  // only.
                                                  window->OnDailyDungeonBuffSelection.AddListenerOneShot(onChosen);
                                                  window->OpenDDBuffWindow(canSkip, buffs);
                                              }};
Way<> Expeditions{"ExpeditionPanel", Reopen<ExpeditionPanel>};

Way<> ManageCharacters{"ManageCharactersPanel", [] { Reopen<ManageCharactersPanel>(); }};
Way<const std::string&> ManageCharacter{"ManageCharactersPanel",
                                        [](auto& id) { Reopen<ManageCharactersPanel>()->SelectCharacter(id); }};
Way<const std::string&> LostArms{"WeaponDungeonPanel", [](auto& id) { Reopen<WeaponDungeonPanel>()->SelectCharacter(id); }};
Way<> Inventory{"InventoryPanel", [] { Reopen<InventoryPanel>(); }};
Way<std::shared_ptr<const Mod>> ModDetails{"ModDetailsPanel", [](auto mod) { Reopen<ModDetailsPanel>()->Setup(mod); }};
decltype(ItemSources) ItemSources{"ItemDeepLinkPopUpPanel", ItemDeepLinkPopUpPanel::Show};
// The item whose sources are being shown, or nothing when that box isn't open. The panel can be
// fetched while closed, so its state has to be checked before its item means anything.
std::optional<LootData> SoughtItem() {
    const auto* sources = ServiceLocator::Get<UIManager>()->Get<ItemDeepLinkPopUpPanel>();
    return sources->State() == PanelState::Open ? std::optional(sources->LootItem()) : std::nullopt;
}
// Init is a task that isn't awaited, so the caller gets control back while the panel may still be
// filling.
Way<AchievementCategory> Achievements{"AchievementPanel",
                                      [](auto category) { Start(Reopen<AchievementPanel>()->Init(category)); }};
Way<> MainQuest{"MainQuestAchievementPanel", Reopen<MainQuestAchievementPanel>};
Way<> TavernBook{"TavernBookPanel", Reopen<TavernBookPanel>};
Way<const UnitData*> TavernBookPage{"TavernBookPanel", [](auto unit) { Reopen<TavernBookPanel>()->ShowCharacterPage(unit); }};
Way<> BattlePass{"BattlePassPanel", Reopen<BattlePassPanel>};
Way<> Events{"EventsPanel", Reopen<EventsPanel>};
// No class name here, because the panel depends on the event and is picked by OpenEventPanel.
Way<const ScheduledEventData*> OneEvent{"An event's panel",
                                        [](auto event) { ClientScheduledEventUtility::OpenEventPanel(event, false); }};
Way<const ScheduledEventData*> EventBattles{"BattleSequenceEventPanel",
                                            [](auto event) { Reopen<BattleSequenceEventPanel>()->Init(event); }};
decltype(Leaderboards) Leaderboards{"LeaderboardEventPanel",
                                    [](auto& boards) { Reopen<LeaderboardEventPanel>()->Initialize(boards); }};
Way<> News{"NewsPanel", [] { Reopen<NewsPanel>()->Init(nullptr); }};
Way<> Mail{"MailboxPanel", [] { Reopen<MailboxPanel>()->Init(nullptr, true); }};
Way<> Account{"AccountPanel", [] { Reopen<AccountPanel>(); }};
// Muting is offered only if the caller allows it and the profile is someone else's: with mayMute
// true and the player's own id, InitAsync gets false. The own id is read at each call, so it
// follows a change of account.
decltype(Profile) Profile{"ProfilePanel", [](auto& id, bool mayMute) {
                              Start(Reopen<ProfilePanel>()->InitAsync(id, mayMute && id != PlayerAccount().Id));
                          }};
Way<> Settings{"SettingsPanel", [] { Reopen<SettingsPanel>(); }};
Way<> AllianceSearch{"AllianceSearchPanel", Reopen<AllianceSearchPanel>};
Way<> Alliance{"AlliancePanel", Reopen<AlliancePanel>};
Way<> AllianceRaids{"AlliancePanel", [] { Reopen<AlliancePanel>()->OpenRaidInfoTab(); }};
// The raid map is a state of the home, not a panel to reopen. Where there is no current HomeState,
// nothing happens; the clone tower, the recruiting and the alliance hall work the same way.
Way<> AllianceRaidMap{"AllianceRaidMapPanel", [] {
                          if (HomeState* home = HomeState::Current())
                              home->ChangeToAllianceRaidState();
                      }};
Way<const std::string&> AllianceDetails{"AllianceDetailsPanel",
                                        [](auto& id) { Start(Reopen<AllianceDetailsPanel>()->Initialize(id)); }};

Way<> Store{"RotatingStorePanel", GoShopping};
// Goes through GoShopping like the plain Store, so the way back to the earlier screens is kept
// whichever tab is asked for.
Way<const IStoreData*> StoreTab{"RotatingStorePanel", [](auto store) { GoShopping()->OpenStore(store); }};
Way<> StoreSpecials{"RotatingStorePanel", [] { GoShopping()->OpenSpecialTab(nullptr); }};
Way<> StoreXPBundles{"RotatingStorePanel", [] { GoShopping()->ShowXPBundles(); }};
Way<const CurrencyData*> StoreBundles{"RotatingStorePanel",
                                      [](auto currency) { GoShopping()->ShowBundlesForCurrency(currency); }};
Way<const StoreEntryData*> StoreEntry{"RotatingStorePanel", [](auto entry) { GoShopping()->ScrollToItem(entry); }};
Way<CurrencyData*> BuyCurrency{"BuyCurrencyPanel", [](auto currency) { Reopen<BuyCurrencyPanel>()->Init(currency); }};
Way<EnergyData*> BuyEnergy{"BuyEnergyPanel", [](auto energy) { Reopen<BuyEnergyPanel>()->Init(energy); }};
Way<> RedeemCode{"RedeemCodePanel", Reopen<RedeemCodePanel>};

Way<> CloneTower{"CloneTowerPanel", [] {
                     if (HomeState* home = HomeState::Current())
                         home->ChangeToCloneTowerState();
                 }};
Way<const StoreEntryData*> RecruitEntry{"GachaShopPanel", [](auto entry) {
                                            if (HomeState* home = HomeState::Current())
                                                home->ChangeToRecruitState(entry);
                                        }};
// The same way as RecruitEntry, with null for no particular entry.
Way<> Recruit{"GachaShopPanel", [] { RecruitEntry(nullptr); }};
Way<> AllianceHall{"AllianceHallHudPanel", [] {
                       if (HomeState* home = HomeState::Current())
                           home->ChangeToAllainceHallState();
                   }};

}  // namespace Screens
