#include "ui/controls/BadgeRules.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "model/account/AchievementInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/MailBox.h"
#include "model/account/MailUtility.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/achievements/TavernBookUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaid.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/costs/CostUtility.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"

using std::ranges::any_of;

static bool IsToday(DateTime date) { return date.Date() == UnixTimeUtility::Today(); }
static bool ViewedBefore(DateTime viewed, double unixTime) { return UnixTimeUtility::ToUnixTime(viewed) < unixTime; }

BadgeRules::BadgeRules(const AccountManager& accountManager, StaticDataManager& dataManager)
    : _accountManager(accountManager)
    , _dataManager(dataManager)
    , _account(*accountManager.UserAccount())
    , _prefs(*accountManager.UserPrefs())
    , _globals(*dataManager.Globals())
    , _features(*dataManager.Get<FeatureUnlockGlobalsData>()) {}

bool BadgeRules::Holds(BadgeQuery query) const {
    using enum BadgeQuery;
    const AllianceMemberInfo* own = _accountManager.AllianceMemberInfo();
    const bool hasOnlyAsked = own && own->GroupUserInfo.state == int(AllianceRole::PendingRequest);
    const AllianceRaid* raid = hasOnlyAsked ? nullptr : _accountManager.AllianceRaid();
    switch (query) {
    case NewItemShopInventory: return ItemShopNews() != ShopNews::None;
    case FreeGachaShopItem: return HasFreeGachaItem();

    case NewDailyDungeon: return Unlocked(_features._dailyDungeon) && !IsToday(_prefs.LastViewedDailyDungeon);
    case NewCloneTower: return Unlocked(_features._cloneTower) && !IsToday(_prefs.LastViewedCloneTower);
    case NewChallengeAvailable: return Unlocked(_features._challenges) && !IsToday(_prefs.LastViewedChallenge);
    case PvpBadge: return HasArenaFight();
    case ExpeditionSlotOpen: return Unlocked(_features._expeditions) && HasIdleExpedition();
    case ExpeditionReadyToCollect: return Unlocked(_features._expeditions) && HasFinishedExpedition();

    case CanCraftEquipment:
        return Unlocked(_features._crafting) && AnyCharacter([&](auto* character) {
                   return ClientCharacterUtility::CanCraftBetterEquipment(_account, character);
               });
    case CanSpendTrainingXP:
        return Unlocked(_features._trainingXP) && AnyCharacter([&](auto* character) {
                   return ClientCharacterUtility::CanLevelUpFromTrainingXP(_account, character);
               });
    case CanTierUp: return AnyCharacter([&](auto* character) { return CanPayTierUp(character); });
    case CanHeartUp:
        return AnyCharacter([&](auto* character) { return ClientCharacterUtility::CanHeartUp(_account, character); });
    case AbilityUpgradeAvailable:
        return AnyCharacter([&](auto* character) { return CharacterUtils::CanUpgradeAnyAbility(character, _account); });

    case AchievementReady: return Unlocked(_features._achievements) && HasDailyAchievement();
    case HomepageMQbubble: return HasMainQuestAchievement();
    case HomepageTavernBook: return Unlocked(_features._achievements) && HasTavernBookAchievement();
    case BattlePass: return Unlocked(_features._itemShop) && HasBattlePassNews();

    case CampaignBattleReady: return HasNextBattle();
    case WeaponQuestAvailable: return Unlocked(_features._weaponQuests) && HasWeaponQuest();
    case CampaignPanelStoryProgress: return IsWaiting(CampaignUtility::GetHighestAvailableBattle(_account));
    case CampaignPanelStoryHardProgress: return HasBattleIn(*_globals._mainCampaignHard);
    case CampaignPanelModMagicProgress: return HasBattleIn(*_globals._modCampaignMagic);
    case CampaignPanelModPhysicalProgress: return HasBattleIn(*_globals._modCampaignPhysical);
    case CampaignPanelEpicCharacterPorogress: return HasBattleIn(*_globals._epicCharactersCampaign);

    case FreeCampaignEnergy: return HasFreeEnergy(*_globals._campaignEnergy);
    case FreeRaidEnergy: return HasFreeEnergy(*_globals._raidEnergy);
    case FreeModEnergy: return HasFreeEnergy(*_globals._modEnergy);

    case NewMail: return HasNewMail();
    case AllianceMemberRequest: return HasMemberRequest();
    case AllianceRaidStarted:
        return raid && raid->State == AllianceRaidState::InProgress &&
               ViewedBefore(_prefs.LastViewedRaidStarted, raid->StartTime);
    case AllianceRaidScheduled:
        return raid && raid->State == AllianceRaidState::Scheduled &&
               ViewedBefore(_prefs.LastViewedRaidScheduled, raid->ScheduleStartTime);

    case NewActiveEvent:
        return any_of(_account.EventInfo->ActiveEvents, [&](auto& event) {
            return RecordOf(event.get()) && ViewedBefore(_prefs.LastViewedEvent, event->StartDate);
        });
    case EventEnergyAvailable:
        return AnyEvent([&](auto* event) {
            return any_of(event->_eventBattles.list, [&](const BattleData* battle) { return CanPayEventBattle(battle); });
        });
    case EventAchievementClaimable:
        return AnyEvent([&](auto* event) {
            return !event->_hideEventCardFromEventsPanel &&  // the pass has its own
                   any_of(event->_achievements.list, [&](const AchievementData* data) { return IsReadyToCollect(data); });
        });
    case EventLoginRewardsClaimable: return AnyEvent([&](auto* event) { return HasLoginRewardToClaim(event); });
    case EventWorldContributionClaimable: return AnyEvent([&](auto* event) { return HasContributionToClaim(event); });
    }
    return false;
}

bool BadgeRules::Unlocked(const FeatureUnlockData* feature) const { return _accountManager.IsFeatureUnlocked(feature); }

// Stores.

BadgeRules::ShopNews BadgeRules::ItemShopNews() const {
    if (!Unlocked(_features._itemShop))
        return ShopNews::None;
    const StoreGlobalsData& stores = *_dataManager.Get<StoreGlobalsData>();

    auto givesAway = [&](const StoreCatalogData* catalog) { return StoreUtility::GivesAway(catalog, _account); };
    if (any_of(stores._specialsStoreTabs, givesAway) ||
        AnyEvent([&](auto* event) { return givesAway(event->_eventBundleStoreReference); }))
        return ShopNews::FreeItem;

    const RotatingStoreData& shop = *StoreUtility::GetStoreData(RotatingStoreType::ItemShop);
    bool isNew = StoreUtility::HasFirstPurchaseOffer(_account) ||
                 ViewedBefore(_prefs.LastViewedItemShop, StoreUtility::GetStoreInventory(_account, shop)->LastRefreshTime) ||
                 StoreUtility::TimeUntilNextStoreRefresh(_account, shop) <= 0;
    return isNew ? ShopNews::NewOffers : ShopNews::None;
}

/// Free is what the player can pay with something else than gold and gems.
bool BadgeRules::HasFreeGachaItem() const {
    auto isFree = [&](const StoreEntryData& entry) {
        const CurrencyData* currency = entry._cost._currency;
        return StoreUtility::ShouldShowStoreCard(&entry, _account) && currency != _globals._hardCurrency.Data() &&
               currency != _globals._softCurrency.Data() && CostUtility::CanAfford(_account, entry._cost);
    };
    return any_of(_dataManager.Get<StoreGlobalsData>()->_gachaStoreTabs,
                  [&](const StoreCatalogData* catalog) { return StoreUtility::AnyAvailableEntry(catalog, _account, isFree); });
}

bool BadgeRules::HasFreeEnergy(const EnergyData& energy) const {
    const UserEnergy* held = _account.Energies->UserEnergies.Find(energy._guid);
    return held && EnergyUtils::FreeEnergyAvailable(*held, &_account);
}

// Characters.

/// None while the player can't manage them.
bool BadgeRules::AnyCharacter(const std::function<bool(const Character*)>& test) const {
    return Unlocked(_features._manageCharactersPanel) &&
           any_of(_account.UnlockedCharacters(), [&](auto& character) { return test(character.get()); });
}

bool BadgeRules::CanPayTierUp(const Character* character) const {
    const std::vector<CostData>& costs = _globals._characterTierUpCosts._costs;
    size_t tier = size_t(character->CurrentTier);
    return tier < costs.size() && CharacterUtils::CanTierUp(character) && CostUtility::CanAfford(_account, costs[tier]);
}

/// A slot of his from which nobody is away.
bool BadgeRules::HasIdleExpedition() const {
    const ExpeditionInfo& info = *_account.ExpeditionInfo;
    return std::ranges::count_if(info.Expeditions, [](auto& expedition) {
               return expedition && expedition->State != ExpeditionState::Available;
           }) < info.CurrentMaxExpeditions;
}

bool BadgeRules::HasFinishedExpedition() const {
    return any_of(_account.ExpeditionInfo->Expeditions, [&](auto& expedition) {
        return expedition && ExpeditionUtils::GetSimulatedState(*expedition, _account) == ExpeditionState::ReadyToCollect;
    });
}

// Achievements.

bool BadgeRules::IsReadyToCollect(const AchievementData* achievement) const {
    return achievement && AchievementUtility::GetAchievement(_account, achievement)->State == AchievementState::ReadyToCollect;
}

bool BadgeRules::HasDailyAchievement() const {
    for (auto& [id, achievement] : _account.AchievementInfo->Achievements)
        if (achievement.State == AchievementState::ReadyToCollect)
            if (auto* data = _dataManager.Get<AchievementData>(id, true); data && data->_category == AchievementCategory::Daily)
                return true;
    return false;
}

bool BadgeRules::HasMainQuestAchievement() const {
    const QuestLineData* line = AchievementUtility::GetActiveMainQuestLine(_account);
    return line && any_of(line->_achievements.list, [&](const AchievementData* data) {
               return data && AchievementUtility::AchievementReady(_account, data) &&
                      AchievementUtility::GetAchievement(_account, data)->State != AchievementState::Claimed;
           });
}

bool BadgeRules::HasTavernBookAchievement() const {
    using enum AchievementCategory;
    return TavernBookUtility::GuildMemberAchievementReadytoCollect(_account) ||
           any_of(std::array{Alliance, Campaign, Economy, Gameplay, Progression},
                  [&](auto category) { return TavernBookUtility::AchievementCategoryReadytoCollect(category, _account); }) ||
           TavernBookUtility::PetAchivementReadytoCollect(_account);
}

bool BadgeRules::HasBattlePassNews() const {
    Shared<UserEvent> event = ScheduledEventUtility::GetActiveEventByLabel(_account, ScheduledEventLabel::BattlePass);
    const ScheduledEventData* pass = RecordOf(event.get());
    if (!pass)
        return false;
    bool premium = _account.Currencies->Items.Get(pass->_battlePassUnlockCurrency._guid) >= 1;

    for (const AchievementData* data : pass->_achievements.list) {
        if (!data)
            continue;
        Shared<Achievement> step = AchievementUtility::GetAchievement(_account, data);
        if (step->State == AchievementState::ReadyToCollect ||
            (premium && step->State == AchievementState::Claimed && !step->PremiumClaimed))
            return true;
    }
    for (auto& mission :
         AchievementUtility::GetSortedListofBattlePassAchievementData(event->ActiveRepeatableAchievements, pass, _account))
        if (IsReadyToCollect(mission.AchievementData) && (premium || !mission.IsPremium))
            return true;
    return !IsToday(_prefs.LastViewedBattlePassMissions);
}

// Battles.

/// Not won yet, and the player has the characters for it.
bool BadgeRules::IsWaiting(const BattleData* battle) const {
    return battle && !CampaignUtility::IsBattleComplete(_account, battle) &&
           CampaignUtility::MeetsBattleRequirements(_account, battle);
}

bool BadgeRules::HasBattleIn(const CampaignData& campaign) const {
    return Unlocked(campaign._featureUnlock) && IsWaiting(CampaignUtility::GetHighestAvailableBattle(_account, &campaign));
}

bool BadgeRules::HasWeaponQuest() const {
    const CampaignData& quests = *_globals._weaponQuestCampaign;
    return any_of(quests._worlds, [&](const WorldData* world) {
        return IsWaiting(CampaignUtility::GetHighestAvailableBattle(_account, &quests, world));
    });
}

/// Worlds after an empty one aren't finished.
static const BattleData* LastBattleOf(const CampaignData& campaign) {
    const BattleData* last = nullptr;
    for (const WorldDataReference& world : campaign._worlds) {
        if (world->_battles.empty())
            break;
        last = world->_battles.back();
    }
    return last;
}

bool BadgeRules::HasNextBattle() const {
    const BattleData* battle = CampaignUtility::GetHighestAvailableBattle(_account);
    return battle && (battle->_showCampaignBadgeIfReady || !CampaignUtility::HasBattleBeenAttempted(_account, battle)) &&
           CampaignUtility::MeetsBattleRequirements(_account, battle) && battle != LastBattleOf(*_globals._mainCampaign);
}

bool BadgeRules::HasArenaFight() const {
    if (const UserLeaderboard* arena = _account.LeaderboardInfo->Leaderboards.Find(_globals._pvpArenaLeaderboard._guid))
        if (IsToday(UnixTimeUtility::FromUnixTime(arena->LastClaimedRewardDateTime)) || arena->HighestRankSinceLastClaim < 1)
            return false;
    return _accountManager.GetEnergyAmount(_dataManager.Get<PvPGlobalsData>()->_pvpArenaEnergy) >= 1;
}

// Other players.

bool BadgeRules::HasNewMail() const {
    return any_of(_account.MailBox->Inbox, [&](auto& mail) {
        return mail && MailUtility::IsValid(*mail) && std::ranges::count(_prefs.ViewedMail, mail->Guid) == 0;
    });
}

bool BadgeRules::HasMemberRequest() const {
    const AllianceInfo* alliance = _accountManager.AllianceInfo();
    return alliance && alliance->AllianceMembers && _accountManager.IsAllianceOfficer() &&
           any_of(*alliance->AllianceMembers,
                  [](auto& member) { return member && member->GroupUserInfo.state == int(AllianceRole::PendingRequest); });
}

// Events.

const ScheduledEventData* BadgeRules::RecordOf(const UserEvent* event) const {
    return event ? _dataManager.Get<ScheduledEventData>(event->EventId) : nullptr;
}

/// Of those that run.
bool BadgeRules::AnyEvent(const std::function<bool(const ScheduledEventData*)>& test) const {
    return any_of(_account.EventInfo->ActiveEvents, [&](auto& event) {
        const ScheduledEventData* data = RecordOf(event.get());
        return data && test(data);
    });
}

bool BadgeRules::CanPayEventBattle(const BattleData* battle) const {
    return battle && CampaignUtility::MeetsBattleRequirements(_account, battle) && battle->_cost._energy.Data() &&
           _accountManager.GetEnergyAmount(battle->_cost._energy) >= battle->_cost._amount;
}

bool BadgeRules::HasLoginRewardToClaim(const ScheduledEventData* event) const {
    double today = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
    return event->_eventType == ScheduledEventType::ConsecutiveLogin &&
           ScheduledEventUtility::TotalLoginRewardsToClaim(event, _account, today) >= 1;
}

bool BadgeRules::HasContributionToClaim(const ScheduledEventData* event) const {
    std::vector<LootBoxData*> loot;
    return event->_eventType == ScheduledEventType::WorldContribution &&
           (ScheduledEventUtility::ContributionAmountOwned(_account, event) >= 1 ||
            ScheduledEventUtility::ContributionRewardsToClaim(_account, event, loot) >= 1);
}
