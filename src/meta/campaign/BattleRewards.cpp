/*
 * Works out what a battle can give and how that loot is ranked and pictured. Loot comes from the
 * battle's first-win box, its win box and the events now running, and is computed afresh from the
 * account and the records on each call, with nothing kept between calls. OfEveryWin joins the win
 * box with event loot and folds gear by tier, while Headline weighs both boxes, leaves events out,
 * and ranks with OrderForLootType and TierOf. A battle already complete yields no first-win loot,
 * features or weapon.
 */
#include "meta/campaign/BattleRewards.h"
#include "account/PlayerAccount.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModData.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "model/loot/LootUtility.h"
#include "model/units/UnitData.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include <climits>
#include <map>

namespace BattleRewards {

static constexpr size_t MOST_PIECES_OF_A_TIER = 3;

// Null when the record is missing or of another type, so callers can test a loot's kind by trying
// one cast after another, as TierOf does.
template <class Record> static const Record* RecordOf(const LootData& loot) {
    return dynamic_cast<const Record*>(loot._data.Data());
}

// A null box counts as an empty one, which lets OfFirstWin pass null for a battle already won.
static std::vector<LootData> Contents(const LootBoxData* box) {
    return box ? LootUtility::AllPossibleLoot(box, true, false) : std::vector<LootData>();
}

// Works on a copy, so the account's own list stays as it is. An event goes when its record is
// missing, or when it has a start date and is over by the clock; one with StartDate 0 stays
// whatever IsOver would say.
std::vector<Shared<UserEvent>> RunningEvents() {
    std::vector<Shared<UserEvent>> events = PlayerAccount().EventInfo->ActiveEvents;
    std::erase_if(events, [](const Shared<UserEvent>& own) {
        const auto* event = Records().Get<ScheduledEventData>(own->EventId, true);
        return !event || (own->StartDate != 0 && ClientScheduledEventUtility::IsOver(event));  // 0: until the server ends it
    });
    return events;
}

// The loot is computed for a scratch account that holds the running events and nothing else of the
// player's, because the real account may still list events that have ended.
static std::vector<LootData> EventLoot(const BattleData& battle, bool* isBonus) {
    UserAccount now;
    now.EventInfo.Edit().ActiveEvents = RunningEvents();
    return LootUtility::AllPossibleEventLoot(battle._winLootBox, now, Records(), isBonus, true, false);
}

// Null for other loot, for a missing record and for a feature not marked for display.
// OrderForLootType relies on this to rank an unannounced feature last.
static const FeatureUnlockData* AnnouncedFeature(const LootData& loot) {
    const auto* feature = loot._lootType == LootType::FeatureUnlock ? RecordOf<FeatureUnlockData>(loot) : nullptr;
    return feature && feature->_displayUnlockFeature ? feature : nullptr;
}

std::vector<LootData> OfFirstWin(const BattleData& battle) {
    return Contents(CampaignUtility::IsBattleComplete(PlayerAccount(), &battle) ? nullptr : battle._firstTimeLootBox.Data());
}

std::vector<const FeatureUnlockData*> Features(const BattleData& battle) {
    std::vector<const FeatureUnlockData*> features;
    for (const LootData& loot : OfFirstWin(battle))
        if (const FeatureUnlockData* feature = AnnouncedFeature(loot))
            features.push_back(feature);
    return features;
}

const EquipmentData* Weapon(const BattleData& battle) {
    EquipmentData* weapon = nullptr;
    if (CampaignUtility::IsBattleComplete(PlayerAccount(), &battle) || !BattleUtility::DoesUnlocksWeapon(&battle, &weapon))
        return nullptr;
    return weapon;
}

// The sort is stable, so entries of equal rank stay in the order they came. This rank is the one
// for cards; OrderForLootType is a separate one that serves Headline.
void SortForCards(std::vector<LootData>& loot) {
    std::ranges::stable_sort(loot, {},
                             [](const LootData& entry) { return LootUtility::GetUISortOrderForLootType(entry._lootType); });
}

std::vector<LootData> OfEveryWin(const BattleData& battle) {
    bool isBonus = false;
    std::vector<LootData> possible = Contents(battle._winLootBox), shown;
    std::ranges::move(EventLoot(battle, &isBonus), std::back_inserter(possible));
    // An ordered map, so gear joins the list from the lowest tier up, whatever order the boxes
    // had.
    std::map<int, std::vector<LootData>> gearByTier;
    // Gear is rebuilt with a 1 and its record, dropping whatever else the entry carried. Equipment
    // without a record can't be put in a tier and is shown as it came.
    for (const LootData& loot : possible)
        if (const auto* piece = loot._lootType == LootType::Equipment ? RecordOf<EquipmentData>(loot) : nullptr)
            gearByTier[piece->_equipmentTier].emplace_back(LootType::Equipment, 1, loot._data.Data());
        else
            shown.push_back(loot);
    // With three pieces of tier 2 and five of tier 4, the tier 2 pieces are listed one by one and
    // tier 4 becomes a single GuaranteedGear entry.
    for (const auto& [tier, pieces] : gearByTier)
        if (pieces.size() <= MOST_PIECES_OF_A_TIER)
            shown.insert(shown.end(), pieces.begin(), pieces.end());
        else {
            LootData& any = shown.emplace_back(LootType::GuaranteedGear, 1);
            // Equal bounds make GenericGearIcon look for a generic piece of exactly this tier.
            any._gearTierMin = any._gearTierMax = tier;
        }
    SortForCards(shown);
    return shown;
}

bool HasEventBonus(const BattleData& battle) {
    bool isBonus = false;
    EventLoot(battle, &isBonus);
    return isBonus;
}

// Loot that is neither gear, mod nor craft item counts as tier 0.
static int TierOf(const LootData& loot) {
    if (const auto* piece = RecordOf<EquipmentData>(loot))
        return piece->_equipmentTier;
    if (const auto* stone = RecordOf<ModData>(loot))
        return stone->_tier;
    const auto* material = RecordOf<CraftItemData>(loot);
    return material ? material->_rarityTier : 0;
}

std::optional<LootData> Headline(const BattleData& battle) {
    std::vector<LootData> candidates = OfFirstWin(battle);
    std::ranges::move(Contents(battle._winLootBox), std::back_inserter(candidates));
    // This must come before the choice, or a high-ranking entry without a picture could win and
    // leave the map with nothing to show.
    std::erase_if(candidates, [](const LootData& loot) { return !GetIcon(loot).HasPath(); });  // such as shards for anybody
    if (candidates.empty())
        return {};
    // The lowest pair wins: a craft item of tier 1 is (6, -1) and beats gear of tier 5 at (10,
    // -5), while among gear (10, -5) beats (10, -3). On a full tie the earlier entry wins, so
    // first-win loot goes before the win box.
    return std::ranges::min(candidates, {},
                            [](const LootData& loot) { return std::pair(OrderForLootType(loot), -TierOf(loot)); });
}

// Lower is better, and kinds without a case come last with INT_MAX.
int OrderForLootType(const LootData& loot) {
    if (const FeatureUnlockData* feature = AnnouncedFeature(loot))
        return feature->_iconAsset.HasPath() ? 1 : 2;
    switch (loot._lootType) {
    case LootType::Character:
    case LootType::CharacterShards: return 3;
    case LootType::Currency: return loot._data._guid == Records().Globals()->_hardCurrency._guid ? 4 : 60;
    case LootType::Mod: return 5;
    case LootType::CraftItem: return 6;
    case LootType::GuaranteedGear: return 8;
    case LootType::Equipment: return 10;
    case LootType::Energy: return 40;
    case LootType::LootBox: return 50;
    case LootType::Skin: return 100;
    default: return INT_MAX;
    }
}

template <class Record> static AssetReference IconOf(const LootData& loot) {
    const Record* record = RecordOf<Record>(loot);
    return record ? record->_iconAsset : AssetReference();
}

// Takes the first generic piece in record order whose tier lies within the bounds, both included;
// without one the icon is empty.
static AssetReference GenericGearIcon(const LootData& loot) {
    for (const EquipmentData* piece : AllRecords<EquipmentData>())
        if (piece->_isGeneric && piece->_equipmentTier >= loot._gearTierMin && piece->_equipmentTier <= loot._gearTierMax)
            return piece->_iconAsset;
    return {};
}

// An empty reference means there is no picture, and Headline drops such loot.
AssetReference GetIcon(const LootData& loot) {
    switch (loot._lootType) {
    case LootType::Character:
    case LootType::CharacterShards: return IconOf<UnitData>(loot);
    case LootType::Currency:
    case LootType::AllianceCurrency: return IconOf<CurrencyData>(loot);
    case LootType::Equipment: return IconOf<EquipmentData>(loot);
    case LootType::CraftItem: return IconOf<CraftItemData>(loot);
    case LootType::LootBox: return IconOf<LootBoxData>(loot);
    case LootType::FeatureUnlock: return IconOf<FeatureUnlockData>(loot);
    case LootType::Energy: return IconOf<EnergyData>(loot);
    case LootType::TrainingXP: return Records().Globals()->_globalAssetsData->_trainingXPIconAsset;
    case LootType::GuaranteedGear: return GenericGearIcon(loot);
    case LootType::Skin: return IconOf<SkinData>(loot);
    case LootType::ProfilePortrait: return IconOf<ProfilePortraitData>(loot);
    case LootType::Mod: return IconOf<ModData>(loot);
    default: return {};
    }
}

}  // namespace BattleRewards
