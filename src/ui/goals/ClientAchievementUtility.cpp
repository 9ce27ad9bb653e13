/*
 * Turns an achievement's goal, or a battle, into a Link: an action, whether its screen is built,
 * and whether the achievement screens stay open. LinkOf chooses by the goal's calculation type,
 * with small functions that make links or wrap others; building a link opens nothing. The go
 * button's visibility comes from the same link that a press follows. MainQuestLinkOf is a second
 * table, without the feature checks.
 */
#include "ui/goals/ClientAchievementUtility.h"
#include "account/CommunityLinks.h"
#include "account/PlayerAccount.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/pvp/LeaderboardData.h"
#include "model/store/StoreGlobalsData.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

using enum AchievementCalculationType;
using Feature = FeatureUnlockDataReference FeatureUnlockGlobalsData::*;

namespace {

/// What a go button would do, known before it is pressed.
struct Link {
    // Does nothing rather than being null, so that it can be called without a check.
    Action Follow = [] {};
    bool IsBuilt = true;
    bool Stays = false;  // the screen of achievements stays open
};

// The way is held by reference and must outlive the link, while the arguments are copied.
// type_identity_t leaves the deduction to the way alone, so arguments convert to its types, as a
// null or a record reference does to a pointer.
template <class... Args> Link To(const Screens::Way<Args...>& way, std::type_identity_t<Args>... args) {
    return {[&way, args...] { way(args...); }, way.IsBuilt()};
}

Link Refusal(const char* header, const char* message) {
    // Only the pointers to the texts are captured, so the texts must live as long as the link, as
    // literals do.
    return {.Follow = [=] { MessageBoxPanel::ShowMessageBox(header, message); }, .Stays = true};
}

/// What it tells doesn't keep the player where he is.
Link Leaving(Link link) {
    link.Stays = false;
    return link;
}

Link FeatureRefusal() {
    return Refusal("Feature Not Unlocked!", "This feature is not yet unlocked. Progress further in the campaign to unlock it.");
}

// The feature is checked when the link is built, not when it is followed.
Link Behind(Feature feature, Link link, Link refusal = FeatureRefusal()) {
    if (ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->*feature))
        return link;
    // A locked feature thus keeps its go button, which then tells why, but a screen that isn't
    // built gets none, locked or not.
    refusal.IsBuilt = link.IsBuilt;
    return refusal;
}

// Outside the home state the action stays empty. Stays is false even then, so AchievementDeepLink
// still closes its screens.
Link AtHome(const Screens::Way<>& view) {
    auto* states = ServiceLocator::Get<GameStateManager>();
    return states && dynamic_cast<HomeState*>(states->CurrentState()) ? To(view) : Link{.IsBuilt = view.IsBuilt()};
}

/// The feats that lead there stand on the heroes' screen.
Link LeavingHeroes(Link link) {
    // The old action is copied into the new one before the assignment replaces it. Capturing the
    // link by reference would leave the action pointing at a parameter that is gone.
    link.Follow = [follow = link.Follow] {
        Screens::ManageCharacters.Close(true);
        follow();
    };
    return link;
}

// Null for an empty list, which callers take as no particular record.
template <class List> auto First(const List& records) { return records.list.empty() ? nullptr : records.list.front().Data(); }
const GlobalsData& Globals() { return *Records().Globals(); }
// Only the first goal decides where an achievement leads, so it must have one.
const AchievementGoal& GoalOf(const AchievementData* achievement) { return achievement->_goals.at(0); }

Link ToHighestBattle() { return To(Screens::CampaignBattle, CampaignUtility::GetHighestAvailableBattle(PlayerAccount())); }
Link ToWeaponQuests() { return To(Screens::CampaignMap, Globals()._weaponQuestCampaign); }
Link ToDailyDungeon() { return Behind(&FeatureUnlockGlobalsData::_dailyDungeon, To(Screens::DailyDungeon)); }
Link ToChallenges() { return Behind(&FeatureUnlockGlobalsData::_challenges, To(Screens::Challenges)); }
Link ToArena() { return Behind(&FeatureUnlockGlobalsData::_pvpArena, To(Screens::PvP)); }
Link ToShop(const IStoreData* tab) { return Behind(&FeatureUnlockGlobalsData::_itemShop, To(Screens::StoreTab, tab)); }
// Adds the check of the mod campaign's feature, or hands the link back unchanged.
Link ForStones(bool isForStones, Link link) { return isForStones ? Behind(&FeatureUnlockGlobalsData::_modCampaign, link) : link; }

Link ToAlliance() {
    // The feature is checked for members and others alike. The hall opens only from home, the
    // search from anywhere.
    return Behind(&FeatureUnlockGlobalsData::_alliances, ServiceLocator::Get<AccountManager>()->IsInAlliance()
                                                             ? AtHome(Screens::AllianceHall)
                                                             : To(Screens::AllianceSearch));
}

Link ToPromotion() {
    auto canTierUp = [](const Shared<Character>& hero) { return CharacterUtils::CanTierUp(hero.get()); };
    // One hero who can tier up now is enough for the heroes' screen.
    return std::ranges::any_of(PlayerAccount().UnlockedCharacters(), canTierUp) ? To(Screens::ManageCharacters)
                                                                                : AtHome(Screens::Recruit);
}

/// Without a battle, any that has some.
Link ToEventOf(const BattleData* battle) {
    // The first running event that fits wins. Without a battle, an event with an empty list is
    // passed over for the next one that has battles.
    for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
        if (battle ? Holds(event->_eventBattles.list, battle) : !event->_eventBattles.list.empty())
            return To(Screens::OneEvent, event);
    return Refusal("Event Not Found", "Event is unavailable or not found at this time. Check back later.");
}

// Only Campaign and Event look at the battle, and both accept null; the other types lead to their
// mode as a whole. A type without a case goes to the highest available battle.
Link ToBattle(BattleType type, const BattleData* battle) {
    switch (type) {
    case BattleType::Campaign:
        return battle ? ForStones(CampaignUtility::IsModCampaign(nullptr, nullptr, battle), To(Screens::CampaignBattle, battle))
                      : ToHighestBattle();
    case BattleType::WeaponDungeon:
        return Behind(&FeatureUnlockGlobalsData::_weaponQuests, ToWeaponQuests(),
                      Refusal("Feature Locked", "Weapon Quests are locked. Continue the Campaign to unlock more game modes"));
    case BattleType::DailyDungeon: return ToDailyDungeon();
    case BattleType::CloneTower: return Behind(&FeatureUnlockGlobalsData::_cloneTower, To(Screens::CloneTower));
    case BattleType::Challenge: return ToChallenges();
    case BattleType::AllianceRaid: return ToAlliance();
    case BattleType::Event: return ToEventOf(battle);
    case BattleType::PvPArena: return ToArena();
    default: return ToHighestBattle();
    }
}

Link ToBattle(const BattleData* battle) { return ToBattle(BattleUtility::GetBattleType(battle), battle); }

// The most exact hint wins: a battle, then a campaign, then a world, and last the battle type.
// Links to battles go through Leaving, so even a refusal among them closes the achievement
// screens; the campaign's refusal keeps them open.
Link ToBattleOf(const AchievementGoal& goal) {
    if (const BattleData* battle = First(goal._validBattles))
        return Leaving(ToBattle(battle));
    if (const CampaignData* campaign = First(goal._validCampaigns)) {
        auto isForStones = [](const CampaignData* one) { return CampaignUtility::IsModCampaign(one); };
        // The first campaign is opened, but a mod campaign anywhere in the list is enough to ask
        // for the feature.
        return ForStones(std::ranges::any_of(goal._validCampaigns.list, isForStones), To(Screens::CampaignMap, campaign));
    }
    // A world without battles falls through to the type, as front() needs at least one.
    if (const WorldData* world = First(goal._validWorlds); world && !world->_battles.empty())
        return Leaving(ToBattle(world->_battles.front()));
    return Leaving(ToBattle(goal._validBattleType, nullptr));
}

Link ToWorld(const WorldData* world) {
    // The order matters: null has to be caught before the battles are read, and the empty list
    // before front() below.
    if (!world || world->_battles.empty() || CampaignUtility::IsWorldLocked(PlayerAccount(), world))
        return Refusal("World Locked", "World not available yet!");
    return To(Screens::CampaignBattle, world->_battles.front());
}

Link ToEnemies(const std::vector<UnitData*>& enemies) {
    // An empty list must not reach the search, which can't match anything against it and would
    // return null.
    return LeavingHeroes(enemies.empty()
                             ? ToHighestBattle()
                             : To(Screens::CampaignBattle, ClientAchievementUtility::GetFirstBattleWithUnits(enemies)));
}

Link ToUseOf(const AbilityDataList& abilities) {
    if (abilities.list.empty())  // any will do
        return LeavingHeroes(ToHighestBattle());
    // One unlocked hero with one of the abilities unlocked is enough, and the battle offered is
    // the highest one, whichever ability it was.
    for (const Shared<Character>& hero : PlayerAccount().UnlockedCharacters())
        for (const AbilityData* ability : abilities.list)
            if (const IUnlockableAbility* own = CharacterUtils::GetUnlockableAbility(hero.get(), ability);
                own && ClientCharacterUtility::IsAbilityUnlocked(hero.get(), own))
                return LeavingHeroes(ToHighestBattle());
    // Not wrapped in LeavingHeroes, so the heroes' screen stays open under the message.
    return Refusal("Ability Locked", "The required ability or guild member is still locked. Open scrolls to unlock new guild "
                                     "members or tier up to unlock more abilities.");
}

Link ToLeaderboard(const LeaderboardData* leaderboard) {
    // A missing leaderboard counts as NoneSpecified, so the default covers it together with boards
    // of other battle types.
    switch (leaderboard ? BattleUtility::GetBattleType(leaderboard->_battle) : BattleType::NoneSpecified) {
    case BattleType::PvPArena: return ToArena();
    case BattleType::DailyDungeon: return ToDailyDungeon();
    default: return Leaving(Refusal("Leaderboard Not Found", "Leaderboard not found for the achievement"));
    }
}

Link ToSpendingOf(const CurrencyData* currency) {
    // The nullptr makes a goal without a particular currency lead to the shop as well.
    const CurrencyData* ofShop[] = {nullptr, Globals()._softCurrency, Globals()._allianceCoinCurrency,
                                    Globals()._battleCoinCurrency, Globals()._extraShardCurrency};
    if (std::ranges::count(ofShop, currency))
        return Behind(&FeatureUnlockGlobalsData::_itemShop, To(Screens::Store));
    const IStoreData* ofEvent = nullptr;
    // The condition is evaluated before either branch, so `ofEvent` already holds what the call
    // wrote when To copies it.
    return ClientScheduledEventUtility::IsEventCurrency(currency, PlayerAccount(), &ofEvent) ? To(Screens::StoreTab, ofEvent)
                                                                                             : AtHome(Screens::Recruit);
}

Link ToWebsite(ClientActionType action) {
    if (action != ClientActionType::VisitDiscord && action != ClientActionType::VisitForums)
        return {};
    return {[action] { CommunityLinks::Visit(action); }};
}

// Types without a case get the default link, which does nothing but counts as built. A new type
// that leads nowhere therefore also belongs in `placeless` of CanDisplayGoButton.
Link LinkOf(const AchievementGoal& goal) {
    switch (goal._calculationType) {
    case WorldStarsAchieved: return ToWorld(goal._worldData);
    case DailyDungeonAttempts:
    case DailyDungeonFloorReached:
    case DailyDungeonTotalFloorsCompleted:
    case DailyDungeonBuffsSelected:
    case DailyDungeonSkipAheadUsed: return ToDailyDungeon();
    case CloneTowerBattleAttempts:
    case CloneTowerFloorReached:
    // From home only, whereas ToBattle opens the same screen from any state.
    case BlitzCloneTower: return Behind(&FeatureUnlockGlobalsData::_cloneTower, AtHome(Screens::CloneTower));
    case WeaponDungeonAttempts: return Behind(&FeatureUnlockGlobalsData::_weaponQuests, ToWeaponQuests());
    case RotatingStoreItemsPurchased: return ToShop(&Records().Get<StoreGlobalsData>()->_rotatingItemShop);
    case ShardShopPurchases: return ToShop(&Records().Get<StoreGlobalsData>()->_rotatingExtraShardShop);
    case CampaignDungeonsCompleted:
    case RaidsCompleted:
    case AttemptBattle:
    case WinBattle:
    case DealDamageAmount:
    case HealAmount:
    case ReceiveDamageAmount: return ToBattleOf(goal);
    case EquipmentCrafted:
    case EquipmentTierReached:
    case TrainingXPSpent:
    case CharacterLevelReached:
    case EarnLoyaltyHearts:
    case UpgradeAbility:
    case CraftOrNeedOrGreedEquipment:
    case SkinUnlocked:
    case CharacterPowerReached: return To(Screens::ManageCharacters);
    case AllAchievementsCompleted:
        // CanDisplayGoButton shows no button for this type; the message serves a caller who
        // follows the link without asking.
        return Refusal("Complete All Achievements!",
                       "Earn this achievement by completing all other achievements from this group.");
    case ExpeditionStarted:
    case ExpeditionSlotUpgraded:
    case ExpeditionSlotsUnlocked:
    case ExpeditionCollected: return Behind(&FeatureUnlockGlobalsData::_expeditions, To(Screens::Expeditions));
    case DefeatEnemies: return ToEnemies(goal._validUnits.AsUnitDataList());
    case UseAbility: return ToUseOf(goal._validAbilities);
    case TotalCharacters:
    case RecruitShopPurchases: return AtHome(Screens::Recruit);
    case CharacterTierReached:
    case CharacterTierUp: return ToPromotion();
    case RefreshEnergy: {
        // A goal without an energy of its own means the campaign's.
        EnergyData* energy = goal._energy.Data() ? goal._energy : Globals()._campaignEnergy;
        return ForStones(energy == Globals()._modEnergy, To(Screens::BuyEnergy, energy));
    }
    case ChallengeAttempts: return ToChallenges();
    case LeaderboardClaims:
    case LeaderboardPrizeTierAchieved: return ToLeaderboard(goal._leaderboard);
    case SpendEnergy:
        // Only the first energy is looked at; another one, or an empty list, leads to the highest
        // battle.
        return First(goal._energies) == Globals()._modEnergy
                   ? ForStones(true, To(Screens::CampaignMap, Globals()._modCampaignMagic))
                   : ToHighestBattle();
    case SpendCurrency: return ToSpendingOf(First(goal._currencies));
    case FuseMod:
    case EnhanceMod: return Behind(&FeatureUnlockGlobalsData::_mods, To(Screens::ManageCharacters));
    case WinAllianceRaid:
    case JoinAlliance: return ToAlliance();
    case ChangeProfilePicture:
    case ChangeTitle: return To(Screens::Account);
    case ClientAction: return ToWebsite(goal._clientActionType);
    default: return {};
    }
}

// The default is the reverse of LinkOf's: a type without a case isn't built, so MainQuestLink
// returns null for it. No case here checks a feature, so a locked one isn't refused.
Link MainQuestLinkOf(const AchievementGoal& goal) {
    switch (goal._calculationType) {
    case DailyDungeonAttempts: return To(Screens::DailyDungeon);
    case CloneTowerBattleAttempts:
    case CloneTowerFloorReached: return AtHome(Screens::CloneTower);
    case WeaponDungeonAttempts: return ToWeaponQuests();
    case RotatingStoreItemsPurchased: return To(Screens::Store);
    case EquipmentCrafted:
    case EquipmentTierReached:
    case TrainingXPSpent:
    case CharacterLevelReached:
    case EarnLoyaltyHearts:
    case UpgradeAbility: return To(Screens::ManageCharacters);
    case ExpeditionStarted:
    case ExpeditionSlotUpgraded:
    case ExpeditionSlotsUnlocked: return To(Screens::Expeditions);
    case WinBattle: return To(Screens::CampaignBattle, First(goal._validBattles));
    case TotalCharacters: return AtHome(Screens::Recruit);
    case CharacterTierReached: return ToPromotion();
    case RefreshEnergy: return To(Screens::BuyEnergy, goal._energy.Data() ? goal._energy : Globals()._campaignEnergy);
    case ChallengeAttempts: return To(Screens::Challenges);
    default: return {.IsBuilt = false};
    }
}

}  // namespace

bool ClientAchievementUtility::CanDisplayGoButton(const AchievementData* achievementData) {
    const AchievementGoal& goal = GoalOf(achievementData);
    const AchievementCalculationType placeless[] = {None, AllAchievementsCompleted, EarnedTotalCurrency, LoginOncePerDay};
    // The placeless types are tested first, because the link alone wouldn't rule them out.
    return !std::ranges::count(placeless, goal._calculationType) && LinkOf(goal).IsBuilt;
}

void ClientAchievementUtility::AchievementDeepLink(const AchievementData* achievementData) {
    const Link link = LinkOf(GoalOf(achievementData));
    // Follows before closing anything. Stays was settled when the link was built, so what the
    // action changes can't alter it.
    link.Follow();
    Screens::TavernBook.Close(true);  // after the shop has kept the way back to its page
    // A refusal is just a message, and the screen it was asked from stays under it. The tavern
    // book is closed either way.
    if (link.Stays)
        return;
    for (const char* screen :
         {"AchievementPanel", "AchievementEventPanel", "DailyAchievementEventPanel", "EventsPanel", "BattlePassPanel"})
        Screens::Close(screen, true);
}

// Ignores Stays and closes no screens; that is left to the caller.
void ClientAchievementUtility::BattleDeepLink(const BattleData* battleData) { ToBattle(battleData).Follow(); }

void ClientAchievementUtility::BattleDeepLink(BattleType battleType, const BattleData* battleData) {
    ToBattle(battleType, battleData).Follow();
}

// Null tells the caller that there is nothing to open. The player's state is read now and not when
// the action runs, so an action kept for later may be out of date: one made outside the home state
// stays empty after the return there.
Action ClientAchievementUtility::MainQuestLink(const AchievementData* achievementData) {
    const Link link = MainQuestLinkOf(GoalOf(achievementData));
    return link.IsBuilt ? link.Follow : nullptr;
}

// Goes through the main campaign in order and takes the first battle with any one of the units:
// looking for A and B, a battle with B alone wins over a later one with both. Other campaigns
// aren't searched, and null means that no battle fits.
BattleData* ClientAchievementUtility::GetFirstBattleWithUnits(const std::vector<UnitData*>& enemies) {
    for (const WorldData* world : Globals()._mainCampaign->_worlds)
        for (BattleData* battle : world->_battles)
            if (const auto met = BattleUtility::GetAllPossibleEnemies(battle, true);
                std::ranges::find_first_of(met, enemies) != met.end())
                return battle;
    return nullptr;
}
