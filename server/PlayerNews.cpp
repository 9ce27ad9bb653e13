/*
 * Compares an account before and after a call and writes a chat message for each milestone that
 * only the later state has reached. Nothing is remembered between calls: a milestone is news
 * because it fails the test on the old account and passes it on the new one, so both states must
 * be whole and passed in the right order. The messages come out grouped as heroes, worlds, level
 * and events.
 */
#include "server/PlayerNews.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/units/UnitData.h"

static constexpr int GREAT_HERO_STARS = 3, ROUND_LEVEL = 5;

static bool HasJoined(const UserAccount& account, const std::string& unitId) {
    return std::ranges::any_of(account.UnlockedCharacters(), [&](auto& hero) { return hero->UnitDataID == unitId; });
}

/// The one for everything, the last place of a pass, or the last gift of a calendar, which may end with it.
static bool HasLastReward(const UserAccount& account, const ScheduledEventData& event) {
    const AchievementGroupData* levels = event._achievementMainTrack;
    // The main track decides if it has places, otherwise the featured achievement does. Only an
    // event with neither is judged by its login calendar below.
    const std::string& last = levels && !levels->_achievements.list.empty() ? levels->_achievements.list.back()._guid
                                                                            : event._featuredAchievement._guid;
    if (!last.empty())
        return AchievementUtility::StateOf(account, last) == AchievementState::Claimed;
    auto isFull = [&](const Shared<UserEvent>& own) {
        const auto* calendar = own->EventId == event._guid ? dynamic_cast<const ConsecutiveLoginUserEvent*>(own.get()) : nullptr;
        // A zero marks a day whose gift is still unclaimed, so a calendar counts as full only if
        // it has days and none is zero.
        return calendar && !calendar->LoginRewardsClaimed.empty() && !std::ranges::count(calendar->LoginRewardsClaimed, 0);
    };
    return std::ranges::any_of(account.EventInfo->ActiveEvents, isFull) ||
           std::ranges::any_of(account.EventInfo->EventHistory, isFull);
}

std::vector<ChatMessage> NewsOf(const UserAccount& before, const UserAccount& after) {
    std::vector<ChatMessage> news;
    const std::string& name = after.UserInfo->GuildName;
    if (name == after.Id)  // who has no name yet isn't talked of
        return news;
    auto tell = [&](ChatMessageType type, std::string text) {
        ChatMessage& message = news.emplace_back();
        message.MessageType = type;
        message.Message = std::move(text);
    };
    // Only heroes that are new to the account count: one who was there already and rises to three
    // stars is no news.
    for (const auto& hero : after.UnlockedCharacters())
        if (hero->CurrentTier >= GREAT_HERO_STARS && !HasJoined(before, hero->UnitDataID))
            tell(ChatMessageType::Gacha, Format("{0} has recruited {1}!", name, CharacterUtils::GetUnitData(hero.get())->_name));
    for (const WorldData* world : AllRecords<WorldData>())
        if (CampaignUtility::IsWorldComplete(after, world) && !CampaignUtility::IsWorldComplete(before, world))
            tell(ChatMessageType::Progression, Format("{0} has finished {1}!", name, world->_name));
    const int level = after.AccountProgress->AccountLevel;
    // Whole steps of five are compared, so a jump over several gives one message with the highest.
    // From 9 to 16 the steps are 1 and 3, and level 15 is told; from 6 to 9 both are 1 and nothing
    // is.
    if (level / ROUND_LEVEL > before.AccountProgress->AccountLevel / ROUND_LEVEL)
        tell(ChatMessageType::Progression, Format("{0} has reached level {1}!", name, level / ROUND_LEVEL * ROUND_LEVEL));
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>())
        if (HasLastReward(after, *event) && !HasLastReward(before, *event))
            tell(ChatMessageType::Event, Format("{0} has won the last reward of {1}!", name, event->_name));
    return news;
}
