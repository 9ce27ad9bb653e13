/*
 * Names the fields of a bundle, offers its pictures for preloading, and can refill an entry from a
 * rotating store's set, so that the set can be handled like an ordinary bundle.
 */
#include "model/store/StoreEntryData.h"
#include "model/data/PreloadableUtility.h"
#include "model/store/RotatingStoreSetData.h"
#include "model/time/UnixTimeUtility.h"

FIELDS(StoreEntryData, _lootBox, _title, _description, _additionalInfo, _bannerText, _iconAsset, _detailsSplashImage,
       _purchaseCategory, _useIAP, _iapIdentifier, _cost, _iapCost, _achievementCurrencySpoofed,
       _achievementCurrencySpoofedAmount, _showIfChallengeActive, _showIfEventActive, _hideIfEventActive,
       _hideIfCharacterNotOwned, _accountLevelRequirement, _bannerType, _prefabType, _showDetailsButton, _purchaseLimit,
       _resetPurchaseLimit, _scheduleType, _scheduleEndType, _startDate, _endDate, _durationHours, _onlyAvailableIfInAlliance,
       _unlock, _showSale, _forceShowSaleWhenUnlocked, _showIfOverPurchaseLimit, _showIfCantAfford, _disableButtonIfCantAfford,
       _allowAutoPurchase, _sortToFrontIfCanAfford, _rewardDisplayType, _allowMultiPurchase, _multiPurchaseLimit, _everyNumDays,
       _gachaDisplayShardsEarnedThresholds)
NOT_IN_JSON(StoreEntryData, _purchaseCategory)

DateTime StoreEntryData::StartDateTime() const { return UnixTimeUtility::FromUnixTime(_startDate); }

// Overwrites only the fields assigned here; others, such as _purchaseLimit and the dates, keep
// what they held.
void StoreEntryData::SetData(const RotatingStoreSetData& set, LootBoxData* lootBox) {
    // The title becomes the set's _guid, while the description is its real text.
    _title = set._guid;
    _description = set._descriptionText;
    _bannerType = StoreCardBannerType::None;
    _additionalInfo.clear();
    _bannerText.clear();
    // Takes the first price only, not those for slots bought later. An empty list fails here,
    // after the fields above have already changed.
    _cost = set._overrideCostData._costs.at(0);
    _everyNumDays = 0;
    _prefabType = StoreCardPrefabType::Small;
    _iapIdentifier.clear();
    _lootBox = lootBox;
    _unlock = set._requiredFeatureUnlock;
}

// A bundle has two pictures, its icon and the large one for its details.
void StoreEntryData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_iconAsset, set);
    PreloadableUtility::PopulateAsset(_detailsSplashImage, set);
}

std::string_view StoreEntryData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_STORE;
}
