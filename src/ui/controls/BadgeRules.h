#pragma once
#include "ui/controls/BadgeQuery.h"
#include <functional>

class AccountManager;
class StaticDataManager;
struct AchievementData;
struct BattleData;
struct CampaignData;
struct Character;
struct EnergyData;
struct FeatureUnlockData;
struct FeatureUnlockGlobalsData;
struct GlobalsData;
struct PrefsWrapper;
struct ScheduledEventData;
struct UserAccount;
struct UserEvent;

/// Answers badge queries from the account as it is now, without asking the server. Make one for each question.
class BadgeRules {
public:
    enum class ShopNews { None, NewOffers, FreeItem };

    BadgeRules(const AccountManager& accountManager, StaticDataManager& dataManager);

    bool Holds(BadgeQuery query) const;
    ShopNews ItemShopNews() const;

private:
    bool Unlocked(const FeatureUnlockData* feature) const;
    bool AnyCharacter(const std::function<bool(const Character*)>& test) const;
    const ScheduledEventData* RecordOf(const UserEvent* event) const;
    bool AnyEvent(const std::function<bool(const ScheduledEventData*)>& test) const;
    bool IsReadyToCollect(const AchievementData* achievement) const;
    bool IsWaiting(const BattleData* battle) const;

    bool CanPayTierUp(const Character* character) const;
    bool CanPayEventBattle(const BattleData* battle) const;
    bool HasLoginRewardToClaim(const ScheduledEventData* event) const;
    bool HasContributionToClaim(const ScheduledEventData* event) const;
    bool HasFreeEnergy(const EnergyData& energy) const;
    bool HasFreeGachaItem() const;
    bool HasIdleExpedition() const;
    bool HasFinishedExpedition() const;
    bool HasDailyAchievement() const;
    bool HasMainQuestAchievement() const;
    bool HasTavernBookAchievement() const;
    bool HasBattlePassNews() const;
    bool HasNextBattle() const;
    bool HasBattleIn(const CampaignData& campaign) const;
    bool HasWeaponQuest() const;
    bool HasArenaFight() const;
    bool HasNewMail() const;
    bool HasMemberRequest() const;

    const AccountManager& _accountManager;
    StaticDataManager& _dataManager;
    const UserAccount& _account;
    const PrefsWrapper& _prefs;
    const GlobalsData& _globals;
    const FeatureUnlockGlobalsData& _features;
};
