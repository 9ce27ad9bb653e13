#pragma once
#include "model/achievements/AchievementDataList.h"
#include "model/battle/BattleData.h"
#include "model/loot/LootBoxData.h"
#include "model/store/RotatingStoreData.h"
#include "model/time/Schedule.h"

ENUM(ScheduledEventType, ConsecutiveLogin, CombatSequence, Achievements, WorldContribution, DoubleDrop, Leaderboard)
/// By which events with a part of their own are found.
ENUM(ScheduledEventLabel, None, FirstTimeEvent, MonthlyLogin, NewCharacter, SpecialBattle, SpecialLogin, FirstTimePurchaseEvent,
     BattlePass)
/// The panel that the event's card opens.
ENUM(EventCardLinkType, None, WorldContribution, CombatSequence, Achievements, CampaignSelect, MessageBox, MonthlyLogin,
     EventLogin, DailyAchievement, EventLeaderboard)
ENUM(ScheduledEventBattleRewardType, Normal, LootDrop, HighestDamage)
ENUM(ScheduleEventBattleUnlockType, SequentialUnlock, AllUnlocked)
ENUM(ScheduleEventPrioritySortingOrder, HighestPriority, HighPriority, MediumPriority, LowPriority, LowestPriority)

struct WorldEventContributionMilestoneGraphic {
    RECORD(WorldEventContributionMilestoneGraphic)
    AssetReference Graphic;
    float PostionOffsetX = 0.5f;
    float PostionOffsetY = 0;
};

struct WorldEventContributionLevelData {
    RECORD(WorldEventContributionLevelData)
    int _contributionAmountRequired = 0;
    LootBoxDataReference _loot;
    WorldEventContributionMilestoneGraphic _progressGraphic;
};

struct WorldEventContributionTierData {
    RECORD(WorldEventContributionTierData)
    std::vector<WorldEventContributionLevelData> _contributionLevels;
};

/// What all players reach together by contributing.
struct WorldEventContributionTierDataList {
    RECORD(WorldEventContributionTierDataList)
    AssetReference PanelProgressMeterSprite;
    std::string ContributionBoxHelpText;
    ScheduledEventDataReference LinkedAchievementEvent;
    Vec2 PanelProgressFillRange{0, 1};
    std::vector<WorldEventContributionTierData> List;
};

/// A timed feature: when it runs, what it is and what it offers.
struct ScheduledEventData : StaticData, ISpritePreloadable {
    RECORD(ScheduledEventData, StaticData)
    std::string _name;
    std::string _description;
    std::string _panelTitleName;
    AssetReference _panelBannerImageAsset;
    AssetReference _panelBGImageAsset;
    Gradient _panelBGGradient;
    Color _panelHeaderColor{0, 0, 0, 0};
    std::string _helpPopupText;
    std::string _helpTextShort;
    AssetReference _largeIconAsset;
    std::vector<FactionDataReference> _reccomendedFactions;
    ScheduleType _scheduleType = ScheduleType::Date;
    ScheduleStartDateType _scheduleStartDateType = ScheduleStartDateType::StartOfDay;
    ScheduleEndType _scheduleEndType = ScheduleEndType::Duration;
    CostData _startCost;
    bool _autoStartIfCanAfford = false;
    double _startDate = 0;
    int _durationHours = 0;
    double _endDate = 0;
    bool _isUnlimitedDuration = false;
    int _accountLevelRequirement = 0;
    bool _canShowFirstSession = false;
    bool _allowRepeat = false;
    int _numDaysToShowBeforeStart = 0;
    ScheduleEventPrioritySortingOrder _eventPrioritySortingOrder = ScheduleEventPrioritySortingOrder::HighestPriority;
    int _eventPrioritySecondarySortingOrder = 0;
    bool _showBannerOnHomeScreen = false;
    AssetReference _homeScreenBanner;
    AssetReference _finalLootImage_AchievementByDayEvent;
    bool _showCharacterDeepLinkButtonForAchievementByDayEvent = false;
    bool _showPurchaseIncentive = false;
    ScheduleCadence _cadence = ScheduleCadence::Never;
    ScheduledEventType _eventType = ScheduledEventType::ConsecutiveLogin;
    ScheduledEventLabel _eventLabel = ScheduledEventLabel::None;
    EventCardLinkType _eventCardLinkType = EventCardLinkType::None;
    bool _showPopupOnLaunch = false;
    bool _hideEventCardFromEventsPanel = false;
    LootBoxDataReferenceList _loginLoot;  // by day of the calendar
    bool _skipMissedLoginDays = false;    // the day follows the date, not the logins
    bool _allowClaimOfMissedLoginDays = false;
    bool _endEventOnceAllLoginRewardsClaimed = false;
    BattleDataList _eventBattles;
    ScheduledEventBattleRewardType _eventBattleRewardType = ScheduledEventBattleRewardType::Normal;
    ScheduleEventBattleUnlockType _eventBattleUnlockType = ScheduleEventBattleUnlockType::SequentialUnlock;
    bool _battleRewardsUseEventHistory = false;
    bool _resetPreviousEventBattleHistory = false;
    bool _canFarm = false;
    bool _showInDeeplinkWhenInactive = false;
    WorldEventContributionTierDataList _contributionTiers;
    CurrencyDataReference _contributionCurrency;
    CurrencyDataReference _contributionRewardCurrency;
    std::vector<std::string> _doubleDropLootTags;
    StringLootBoxDataReferenceDictionary _specialLoot;  // what boxes of a tag give besides
    int _endEventAfterXSpecialLootRolls = 0;            // 0 and less: never
    bool _hideBonusUXForSpecialLoot = false;
    AchievementDataList _achievements;
    std::vector<AchievementDataList> _achievementsByDay;
    AchievementGroupDataReference _achievementMainTrack;
    AchievementDataList _repeatableAchievementsPool;
    int _repeatableAchievementsAtOnce = 0;
    int _additionalPremiumRepeatableAchievementsAtOnce = 0;
    int _repeatableAchievementsRefreshEveryXHours = 0;
    AchievementDataReference _featuredAchievement;
    bool _resetAchievementsOnEventStart = false;
    CurrencyDataReference _battlePassUnlockCurrency;
    CurrencyDataReference _battlePassXPCurrency;
    CostCollection _battlePassLevelPurchaseCosts;  // by purchases since the last refresh; the last one repeats
    RotatingStoreData _rotatingEventStore;
    StoreCatalogDataReference _eventBundleStoreReference;
    bool _randomizeRotatingStoreSlots = false;
    LeaderboardDataReference _eventLeaderboard;
    bool _payoutLeaderboardOnEventFinish = false;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
