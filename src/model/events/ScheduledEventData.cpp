/*
 * Lists the fields of a timed event and of its nested contribution records, and gathers the
 * pictures that an event needs. The pictures come from three places: the event's own store, its
 * direct picture fields, and the milestone graphics nested in its contribution tiers. They all go
 * into the one set that the caller passes in, and they share one preferred sprite sheet.
 */
#include "model/events/ScheduledEventData.h"

// Each list names the members of its struct in the order in which the header declares them, with
// spellings such as PostionOffsetX kept as they are there. Keep both sides in step when a member
// is added, renamed or removed.
FIELDS(WorldEventContributionMilestoneGraphic, Graphic, PostionOffsetX, PostionOffsetY)
FIELDS(WorldEventContributionLevelData, _contributionAmountRequired, _loot, _progressGraphic)
FIELDS(WorldEventContributionTierData, _contributionLevels)
FIELDS(WorldEventContributionTierDataList, PanelProgressMeterSprite, ContributionBoxHelpText, LinkedAchievementEvent,
       PanelProgressFillRange, List)
FIELDS(ScheduledEventData, _name, _description, _panelTitleName, _panelBannerImageAsset, _panelBGImageAsset, _panelBGGradient,
       _panelHeaderColor, _helpPopupText, _helpTextShort, _largeIconAsset, _reccomendedFactions, _scheduleType,
       _scheduleStartDateType, _scheduleEndType, _startCost, _autoStartIfCanAfford, _startDate, _durationHours, _endDate,
       _isUnlimitedDuration, _accountLevelRequirement, _canShowFirstSession, _allowRepeat, _numDaysToShowBeforeStart,
       _eventPrioritySortingOrder, _eventPrioritySecondarySortingOrder, _showBannerOnHomeScreen, _homeScreenBanner,
       _finalLootImage_AchievementByDayEvent, _showCharacterDeepLinkButtonForAchievementByDayEvent, _showPurchaseIncentive,
       _cadence, _eventType, _eventLabel, _eventCardLinkType, _showPopupOnLaunch, _hideEventCardFromEventsPanel, _loginLoot,
       _skipMissedLoginDays, _allowClaimOfMissedLoginDays, _endEventOnceAllLoginRewardsClaimed, _eventBattles,
       _eventBattleRewardType, _eventBattleUnlockType, _battleRewardsUseEventHistory, _resetPreviousEventBattleHistory, _canFarm,
       _showInDeeplinkWhenInactive, _contributionTiers, _contributionCurrency, _contributionRewardCurrency, _doubleDropLootTags,
       _specialLoot, _endEventAfterXSpecialLootRolls, _hideBonusUXForSpecialLoot, _achievements, _achievementsByDay,
       _achievementMainTrack, _repeatableAchievementsPool, _repeatableAchievementsAtOnce,
       _additionalPremiumRepeatableAchievementsAtOnce, _repeatableAchievementsRefreshEveryXHours, _featuredAchievement,
       _resetAchievementsOnEventStart, _battlePassUnlockCurrency, _battlePassXPCurrency, _battlePassLevelPurchaseCosts,
       _rotatingEventStore, _eventBundleStoreReference, _randomizeRotatingStoreSlots, _eventLeaderboard,
       _payoutLeaderboardOnEventFinish)
NEVER_NULL_IN_JSON(ScheduledEventData, _achievementMainTrack)

void ScheduledEventData::PopulateSpriteAssets(AssetSet& set) const {
    _rotatingEventStore.PopulateSpriteAssets(set);
    // Pointers keep the loop from copying the references. The list deduces a single element type,
    // so a picture added here has to be an AssetReference too.
    for (auto* picture : {&_largeIconAsset, &_panelBannerImageAsset, &_panelBGImageAsset, &_homeScreenBanner,
                          &_finalLootImage_AchievementByDayEvent, &_contributionTiers.PanelProgressMeterSprite})
        PreloadableUtility::PopulateAsset(*picture, set);
    // Milestone graphics sit two levels down, one per contribution level. Only the graphic is
    // taken; the level's loot is not asked for pictures. An event without tiers adds nothing.
    for (const WorldEventContributionTierData& tier : _contributionTiers.List)
        for (const WorldEventContributionLevelData& level : tier._contributionLevels)
            PreloadableUtility::PopulateAsset(level._progressGraphic.Graphic, set);
}

// The parameter has no name because the answer does not depend on the picture asked about.
std::string_view ScheduledEventData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_HOME;
}
