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
    ScheduleStartDateType _scheduleStartDateType = ScheduleStartDateType::StartOfDay;  // nothing reads it
    ScheduleEndType _scheduleEndType = ScheduleEndType::Duration;
    CostData _startCost;
    bool _autoStartIfCanAfford = false;  // Currency: begins as soon as the player has _startCost
    double _startDate = 0;               // seconds since 1970, as _endDate
    int _durationHours = 0;
    double _endDate = 0;
    bool _isUnlimitedDuration = false;  // has no end, unless its _scheduleEndType is Date
    int _accountLevelRequirement = 0;
    bool _canShowFirstSession = false;  // its pop-up may come in the session in which _orcBossBattle is won
    bool _allowRepeat = false;          // else there is one round, at _startDate
    int _numDaysToShowBeforeStart = 0;  // 0: not before it begins
    ScheduleEventPrioritySortingOrder _eventPrioritySortingOrder = ScheduleEventPrioritySortingOrder::HighestPriority;
    int _eventPrioritySecondarySortingOrder = 0;
    bool _showBannerOnHomeScreen = false;
    AssetReference _homeScreenBanner;
    AssetReference _finalLootImage_AchievementByDayEvent;
    bool _showCharacterDeepLinkButtonForAchievementByDayEvent = false;
    bool _showPurchaseIncentive = false;                // nothing reads it
    ScheduleCadence _cadence = ScheduleCadence::Never;  // how far its rounds lie apart
    ScheduledEventType _eventType = ScheduledEventType::ConsecutiveLogin;
    ScheduledEventLabel _eventLabel = ScheduledEventLabel::None;
    EventCardLinkType _eventCardLinkType = EventCardLinkType::None;
    bool _showPopupOnLaunch = false;
    bool _hideEventCardFromEventsPanel = false;
    LootBoxDataReferenceList _loginLoot;        // by day of the calendar
    bool _skipMissedLoginDays = false;          // the day follows the date, not the logins
    bool _allowClaimOfMissedLoginDays = false;  // with _skipMissedLoginDays
    bool _endEventOnceAllLoginRewardsClaimed = false;
    BattleDataList _eventBattles;
    ScheduledEventBattleRewardType _eventBattleRewardType = ScheduledEventBattleRewardType::Normal;
    ScheduleEventBattleUnlockType _eventBattleUnlockType = ScheduleEventBattleUnlockType::SequentialUnlock;
    bool _battleRewardsUseEventHistory = false;     // nothing reads it
    bool _resetPreviousEventBattleHistory = false;  // nothing reads it
    bool _canFarm = false;
    bool _showInDeeplinkWhenInactive = false;  // as a source of items
    WorldEventContributionTierDataList _contributionTiers;
    CurrencyDataReference _contributionCurrency;
    CurrencyDataReference _contributionRewardCurrency;
    std::vector<std::string> _doubleDropLootTags;       // boxes with one of these are opened twice
    StringLootBoxDataReferenceDictionary _specialLoot;  // what boxes of a tag give besides
    int _endEventAfterXSpecialLootRolls = 0;            // 0 and less: never
    bool _hideBonusUXForSpecialLoot = false;
    AchievementDataList _achievements;
    std::vector<AchievementDataList> _achievementsByDay;  // open from the event's first, second and further day on
    AchievementGroupDataReference _achievementMainTrack;
    AchievementDataList _repeatableAchievementsPool;  // missions, of which some are drawn
    int _repeatableAchievementsAtOnce = 0;
    int _additionalPremiumRepeatableAchievementsAtOnce = 0;  // for those who have _battlePassUnlockCurrency
    int _repeatableAchievementsRefreshEveryXHours = 0;
    AchievementDataReference _featuredAchievement;
    bool _resetAchievementsOnEventStart = false;  // else progress of the last round stays
    CurrencyDataReference _battlePassUnlockCurrency;
    CurrencyDataReference _battlePassXPCurrency;   // is taken away when a round begins, as the one above
    CostCollection _battlePassLevelPurchaseCosts;  // by purchases since the last refresh; the last one repeats
    RotatingStoreData _rotatingEventStore;
    StoreCatalogDataReference _eventBundleStoreReference;
    bool _randomizeRotatingStoreSlots = false;  // shows its wares in an order of the player's own
    LeaderboardDataReference _eventLeaderboard;
    bool _payoutLeaderboardOnEventFinish = false;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
