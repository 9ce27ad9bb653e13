#pragma once
#include "model/costs/CostData.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/time/Schedule.h"

struct DateTime;
struct LootBoxData;
struct RotatingStoreSetData;

ENUM(StoreEntryCategory, Other, Gems, CraftingAndGear, Characters, Cosmetics, Coins, PowerUps, Energy)
ENUM(StoreCardBannerType, None, Hot, Best)
ENUM(StoreCardPrefabType, Small, Large, SmallStepUp)
ENUM(RewardDisplayType, Default, RewardsScreenAndAutoConsumeGachaScrolls, SilentAutoConsumeGachaScrolls, CharacterGacha,
     ShowEvent)
ENUM(GachaRarityTrack, Stage1, Stage2, Stage3, Stage4)
DICTIONARY(IntGachaRarityDictionary, int, GachaRarityTrack)

/// A bundle: what it gives, for which price, to whom and when.
struct StoreEntryData : StaticData, ISpritePreloadable {
    RECORD(StoreEntryData, StaticData)
    LootBoxDataReference _lootBox;
    std::string _title;
    std::string _description;
    std::string _additionalInfo;  // behind a button of its details
    std::string _bannerText;
    AssetReference _iconAsset;
    AssetReference _detailsSplashImage;
    StoreEntryCategory _purchaseCategory = StoreEntryCategory::Other;
    bool _useIAP = false;  // bought with real money
    std::string _iapIdentifier;
    CostData _cost;
    float _iapCost = 0;
    CurrencyDataReference _achievementCurrencySpoofed;  // for quests that count what is spent: so much of it
    int _achievementCurrencySpoofedAmount = 0;
    ChallengeDataReference _showIfChallengeActive;
    ScheduledEventDataReference _showIfEventActive;
    ScheduledEventDataReference _hideIfEventActive;
    UnitDataReference _hideIfCharacterNotOwned;
    int _accountLevelRequirement = 0;
    StoreCardBannerType _bannerType = StoreCardBannerType::None;
    StoreCardPrefabType _prefabType = StoreCardPrefabType::Small;
    bool _showDetailsButton = false;
    int _purchaseLimit = 0;                                        // 0 and less: none
    ScheduleCadence _resetPurchaseLimit = ScheduleCadence::Never;  // when _purchaseLimit begins anew
    ScheduleType _scheduleType = ScheduleType::Forever;
    ScheduleEndType _scheduleEndType = ScheduleEndType::Duration;
    double _startDate = 0;  // seconds since 1970, as _endDate
    double _endDate = 0;
    int _durationHours = 0;  // from its start, with a _scheduleEndType of Duration
    bool _onlyAvailableIfInAlliance = false;
    FeatureUnlockDataReference _unlock;
    bool _showSale = false;                   // pops up at home
    bool _forceShowSaleWhenUnlocked = false;  // also when another one has popped up already
    bool _showIfOverPurchaseLimit = false;    // as sold out
    bool _showIfCantAfford = false;
    bool _disableButtonIfCantAfford = false;
    bool _allowAutoPurchase = false;  // the tavern may go on buying it by itself
    bool _sortToFrontIfCanAfford = false;
    RewardDisplayType _rewardDisplayType = RewardDisplayType::Default;
    bool _allowMultiPurchase = false;
    int _multiPurchaseLimit = 0;                                   // nothing reads it
    int _everyNumDays = 0;                                         // between its sale pop-ups, at least 1
    IntGachaRarityDictionary _gachaDisplayShardsEarnedThresholds;  // nothing reads it

    DateTime StartDateTime() const;
    /// Makes it sell `lootBox` in the place of a rotating store's set, which must have a price.
    void SetData(const RotatingStoreSetData& set, LootBoxData* lootBox);
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
