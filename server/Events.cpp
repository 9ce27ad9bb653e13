#include "server/Events.h"
#include "engine/base/Random.h"
#include "model/account/AchievementInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/data/ListUtility.h"
#include "model/events/BattlePassUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Caller.h"
#include "server/Rewards.h"
#include "server/Stores.h"

static bool StartsWithPlayer(const ScheduledEventData& event) {
    return event._scheduleType == ScheduleType::Immediate || event._scheduleType == ScheduleType::Currency;
}

/// When the round began that is on now. All days of an event begin at midnight, as their countdowns say.
static double CurrentRound(const ScheduledEventData& event, const UserAccount& account) {
    if (!StartsWithPlayer(event))
        return UnixTimeUtility::ToUnixTime(ScheduledEventUtility::GetLastStartTime(&event, account));
    return event._achievementsByDay.empty() ? UnixTimeUtility::Now() : UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
}

static bool IsOver(const ScheduledEventData& event, const UserEvent& own, const UserAccount& account) {
    return ScheduledEventUtility::ShouldEventBeEnded(&event, account) ||
           !ScheduledEventUtility::IsEventTimeActive(&event, account) ||
           (!StartsWithPlayer(event) && own.StartDate != CurrentRound(event, account));
}

std::vector<LootData> OpenReward(Caller& player, const AchievementData& quest, bool isPremium) {
    Achievement& own = player.Account.AchievementInfo.Edit().Achievements[quest._guid];
    own.AchievementId = quest._guid;
    if (isPremium)
        own.PremiumClaimed = true;
    else
        own.State = AchievementState::Claimed;
    return OpenBox(player, isPremium ? quest._premiumLoot : quest._loot);
}

static std::vector<LootData> ClaimMissions(Caller& player, const ScheduledEventData& event) {
    std::vector<LootData> loot;
    for (const AchievementData* mission : event._repeatableAchievementsPool.list)
        if (AchievementUtility::StateOf(player.Account, mission->_guid) == AchievementState::ReadyToCollect &&
            BattlePassUtility::IsMissionOpen(player.Account, &event, mission->_guid))
            std::ranges::move(OpenReward(player, *mission, false), std::back_inserter(loot));
    return loot;
}

std::vector<LootData> ClaimEarned(Caller& player, const ScheduledEventData& event, bool withPremium) {
    std::vector<LootData> loot = ClaimMissions(player, event);
    for (const AchievementData* quest : event._achievements.list) {
        if (AchievementUtility::StateOf(player.Account, quest->_guid) == AchievementState::ReadyToCollect)
            std::ranges::move(OpenReward(player, *quest, false), std::back_inserter(loot));
        if (withPremium && BattlePassUtility::CanCollectPremium(player.Account, quest))
            std::ranges::move(OpenReward(player, *quest, true), std::back_inserter(loot));
    }
    return loot;
}

std::vector<LootData> ClaimContributions(Caller& player, const ScheduledEventData& event) {
    std::vector<LootBoxData*> boxes;
    if (ScheduledEventUtility::ContributionRewardsToClaim(player.Account, &event, boxes) < 1)
        return {};
    auto& own = static_cast<WorldContributionUserEvent&>(player.EditEvent(event._guid));
    own.LastRewardCollectedTier = own.WorldEvent->ContributionInfo.CurrentTier;
    own.LastRewardCollectedIndex = own.WorldEvent->ContributionInfo.CurrentContributionLevel;
    std::vector<LootData> loot;
    for (const LootBoxData* box : boxes)
        std::ranges::move(OpenBox(player, box), std::back_inserter(loot));
    return loot;
}

/// Experience counts where it was earned: it may open another level.
static void CountLastExperience(Caller& player, const ScheduledEventData& event, std::vector<LootData>& loot) {
    const std::string& experience = event._battlePassXPCurrency._guid;
    if (experience.empty())
        return;
    for (const LootData& entry : loot)
        if (entry._data._guid == experience)
            AddSaturating(player.Account.Currencies.Edit().Items[experience], entry._amount);
    std::erase_if(loot, [&](const LootData& entry) { return entry._data._guid == experience; });
    for (const AchievementData* level : event._achievements.list)
        if (AchievementUtility::StateOf(player.Account, level->_guid) == AchievementState::InProgress &&
            BattlePassUtility::IsLevelUnlocked(player.Account, level))
            player.Account.AchievementInfo.Edit().Achievements[level->_guid].State = AchievementState::ReadyToCollect;
}

void SendLetter(Caller& player, const ScheduledEventData& event, const std::string& message, const std::vector<LootData>& loot) {
    if (loot.empty())
        return;
    auto letter = std::make_shared<MailMessage>();
    letter->Guid = NewGuid();
    letter->SenderName = letter->Subject = event._name;
    letter->Message = message;
    letter->ItemsToClaim = LootUtility::AggregateLoot(loot);
    auto& inbox = player.Account.MailBox.Edit().Inbox;
    inbox.insert(inbox.begin(), letter);  // as the post lays them
}

static void SendEarned(Caller& player, const ScheduledEventData& event) {
    std::vector<LootData> loot = ClaimMissions(player, event);
    CountLastExperience(player, event, loot);
    std::ranges::move(ClaimEarned(player, event, true), std::back_inserter(loot));
    std::ranges::move(ClaimContributions(player, event), std::back_inserter(loot));
    SendLetter(player, event, "It is over, and you left this behind. You have earned it.", loot);
}

void EndEvents(Caller& player) {
    const std::vector<Shared<UserEvent>> active = player.Account.EventInfo->ActiveEvents;
    for (const Shared<UserEvent>& own : active) {
        const auto* event = RecordNamedBy<ScheduledEventData>(own->EventId);
        if (event && !IsOver(*event, *own, player.Account))
            continue;
        if (event)
            SendEarned(player, *event);
        UserEventInfo& info = player.Account.EventInfo.Edit();
        std::erase_if(info.EventHistory, [&](const Shared<UserEvent>& past) { return past->EventId == own->EventId; });
        info.EventHistory.push_back(own);
        std::erase_if(info.ActiveEvents, [&](const Shared<UserEvent>& other) { return other->EventId == own->EventId; });
    }
}

static std::shared_ptr<UserEvent> NewUserEvent(const ScheduledEventData& event) {
    switch (event._eventType) {
    case ScheduledEventType::ConsecutiveLogin: {
        auto calendar = std::make_shared<ConsecutiveLoginUserEvent>();
        calendar->LoginRewardsClaimed.resize(event._loginLoot.list.size());
        return calendar;
    }
    case ScheduledEventType::CombatSequence: return std::make_shared<BattleSequenceEvent>();
    case ScheduledEventType::WorldContribution: return std::make_shared<WorldContributionUserEvent>();
    default: return std::make_shared<UserEvent>();
    }
}

static bool MayBegin(const ScheduledEventData& event, const UserAccount& account) {
    if (ScheduledEventUtility::GetActiveEvent(&event, account) || !ScheduledEventUtility::CanBeActive(&event, account))
        return false;
    const double round = CurrentRound(event, account);
    if (!StartsWithPlayer(event) && !event._allowRepeat && round != event._startDate)
        return false;
    const bool isOnceInALife =
        event._scheduleType == ScheduleType::Immediate || (event._scheduleType == ScheduleType::Currency && !event._allowRepeat);
    return std::ranges::none_of(account.EventInfo->EventHistory, [&](const Shared<UserEvent>& past) {
        return past->EventId == event._guid && (isOnceInALife || past->StartDate == round);
    });
}

static void ForgetLastSeason(UserAccount& account, const ScheduledEventData& event) {
    if (event._resetAchievementsOnEventStart)
        for (const AchievementData* quest : event._achievements.list)
            if (account.AchievementInfo->Achievements.Contains(quest->_guid))
                account.AchievementInfo.Edit().Achievements.Remove(quest->_guid);
    for (const CurrencyDataReference& currency : {event._battlePassXPCurrency, event._battlePassUnlockCurrency})
        if (account.Currencies->Items.Get(currency._guid) > 0)
            account.Currencies.Edit().Items[currency._guid] = 0;
}

static void Begin(Caller& player, const ScheduledEventData& event) {
    if (event._scheduleType == ScheduleType::Currency)
        player.Pay(event._startCost);
    ForgetLastSeason(player.Account, event);
    const std::shared_ptr<UserEvent> own = NewUserEvent(event);
    own->EventId = event._guid;
    own->StartDate = CurrentRound(event, player.Account);
    own->EventRandomSeed = Random::Default().Next(1, std::numeric_limits<int>::max());
    player.Account.EventInfo.Edit().ActiveEvents.push_back(own);
    FillStall(player, event);  // alone: this may be a purchase, of what lies in another store
}

/// None comes again while there are others left.
static std::vector<std::string> DrawMissions(const ScheduledEventData& event, const UserAccount& account,
                                             std::vector<std::string>& recent) {
    std::vector<std::string> drawn;
    const int wanted = event._repeatableAchievementsAtOnce + event._additionalPremiumRepeatableAchievementsAtOnce;
    while (int(drawn.size()) < wanted) {
        std::vector<std::string> left;
        for (const AchievementData* mission : event._repeatableAchievementsPool.list)
            if (!std::ranges::count(recent, mission->_guid) && AchievementUtility::CanBeAchieved(account, mission))
                left.push_back(mission->_guid);
        if (!left.empty())
            recent.push_back(drawn.emplace_back(ListUtility::TakeRandom(left)));
        else if (recent.size() > drawn.size())
            recent = drawn;
        else
            break;
    }
    return drawn;
}

/// What was done counts, though nobody came for it. The price of levels goes back, too.
static void RenewMissions(Caller& player, const ScheduledEventData& event) {
    const double due = ScheduledEventUtility::GetLastRepeatableAchievementRefreshTime(
        event._startDate, UnixTimeUtility::Now(), event._repeatableAchievementsRefreshEveryXHours);
    if (ScheduledEventUtility::GetActiveEvent(&event, player.Account)->LastActiveRepeatableAchievementRefresh == due)
        return;
    Grant(player, ClaimMissions(player, event));
    UserEvent& own = player.EditEvent(event._guid);
    own.LastActiveRepeatableAchievementRefresh = own.LastMainTrackPurchaseRefresh = due;
    own.MainTrackPurchasesSinceRefresh = 0;
    own.ActiveRepeatableAchievements = DrawMissions(event, player.Account, own.RecentRepeatableAchievementsHistory);
    for (const AchievementDataReference& mission : event._repeatableAchievementsPool.list)
        player.Account.AchievementInfo.Edit().Achievements.Remove(mission._guid);
}

void BeginEvents(Caller& player) {
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>()) {
        if (MayBegin(*event, player.Account))
            Begin(player, *event);
        if (!event->_repeatableAchievementsPool.list.empty() && ScheduledEventUtility::GetActiveEvent(event, player.Account))
            RenewMissions(player, *event);
    }
}

void ForgetFutureVisits(Caller& player) {
    const double now = UnixTimeUtility::Now();
    const std::vector<Shared<UserEvent>> active = player.Account.EventInfo->ActiveEvents;
    for (const Shared<UserEvent>& own : active)
        if (auto calendar = std::dynamic_pointer_cast<const ConsecutiveLoginUserEvent>(own);
            calendar && calendar->LastLoginDate > now)
            static_cast<ConsecutiveLoginUserEvent&>(player.EditEvent(own->EventId)).LastLoginDate = now;
}

std::vector<const AchievementData*> EventQuests(const UserAccount& account) {
    std::vector<const AchievementData*> quests;
    for (const Shared<UserEvent>& own : account.EventInfo->ActiveEvents) {
        const auto* event = RecordNamedBy<ScheduledEventData>(own->EventId);
        if (!event)
            continue;
        for (const AchievementData* quest : event->_achievements.list)
            if (event->_achievementsByDay.empty() || quest->_guid == event->_featuredAchievement._guid ||
                ScheduledEventUtility::IsEventAchievementUnlocked(account, event, quest))
                quests.push_back(quest);
        for (const std::string& id : own->ActiveRepeatableAchievements)
            if (const auto* mission = RecordNamedBy<AchievementData>(id))
                quests.push_back(mission);
    }
    return quests;
}

std::vector<LootData> OpenBox(Caller& player, const LootBoxData* box) {
    std::vector<LootData> loot = LootUtility::OpenLootBox(box, player.Account);
    if (!box || box->_tags.empty())
        return loot;
    auto add = [&](const LootBoxData* more) {
        for (LootData& bonus : LootUtility::OpenLootBox(more, player.Account)) {
            bonus._isBonusLoot = true;
            loot.push_back(std::move(bonus));
        }
    };
    const std::vector<Shared<UserEvent>> active = player.Account.EventInfo->ActiveEvents;
    for (const Shared<UserEvent>& own : active)
        if (const auto* event = RecordNamedBy<ScheduledEventData>(own->EventId))
            for (const std::string& tag : box->_tags) {
                const int most = event->_endEventAfterXSpecialLootRolls;
                if (const auto* special = event->_specialLoot.Find(tag);
                    special && (most < 1 || player.EditEvent(own->EventId).SpecialLootRolls < most)) {
                    add(*special);
                    player.EditEvent(own->EventId).SpecialLootRolls++;
                }
                if (std::ranges::count(event->_doubleDropLootTags, tag))
                    add(box);
            }
    return loot;
}
