/*
 * Answers what a player may do in a battle pass, judged by the currencies in the account.
 * Experience and premium access are both currency amounts; nothing is changed here.
 */
#include "model/events/BattlePassUtility.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/events/ScheduledEventUtility.h"

static bool Owns(const UserAccount& account, const CurrencyDataReference& currency) {
    return account.Currencies->Items.Get(currency._guid) > 0;
}

bool BattlePassUtility::HasPremium(const UserAccount& account, const ScheduledEventData* event) {
    return Owns(account, event->_battlePassUnlockCurrency);
}

bool BattlePassUtility::IsMissionOpen(const UserAccount& account, const ScheduledEventData* event, const std::string& missionId) {
    const auto own = ScheduledEventUtility::GetActiveEvent(event, account);
    if (!own)
        return false;
    const auto& missions = own->ActiveRepeatableAchievements;
    // The position decides: with three missions at once and five active, positions 0 to 2 are open
    // to everyone, 3 and 4 only with premium. An unknown mission gets the position past the end
    // and isn't open.
    const auto place = std::ranges::find(missions, missionId) - missions.begin();
    return place < std::ssize(missions) && (place < event->_repeatableAchievementsAtOnce || HasPremium(account, event));
}

// Only the first goal counts. A level without goals needs 0 and ExperienceFor gives 0, so it is
// unlocked from the start.
int BattlePassUtility::ThresholdOf(const AchievementData* level) {
    return level->_goals.empty() ? 0 : level->_goals.front()._currencyAmount;
}

int BattlePassUtility::ExperienceFor(const UserAccount& account, const AchievementData* level) {
    return level->_goals.empty() ? 0 : account.Currencies->Items.Get(level->_goals.front()._currency._guid);
}

bool BattlePassUtility::IsLevelUnlocked(const UserAccount& account, const AchievementData* level) {
    return ExperienceFor(account, level) >= ThresholdOf(level);
}

bool BattlePassUtility::IsPremiumUnlocked(const UserAccount& account, const AchievementData* level) {
    return level->_premiumLoot && IsLevelUnlocked(account, level) && Owns(account, level->_premiumCurrency);
}

bool BattlePassUtility::CanCollectPremium(const UserAccount& account, const AchievementData* level) {
    // Without an entry for the level, nothing has been claimed yet.
    const Achievement* own = account.AchievementInfo->Achievements.Find(level->_guid);
    return IsPremiumUnlocked(account, level) && !(own && own->PremiumClaimed);
}
