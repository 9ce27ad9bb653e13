/*
 * Sorts the achievements of the content into lists by category, by what their goals count and by
 * groups of such kinds, so that callers needn't search all records. MakeIndex builds the three
 * maps in one go, and the getters reach them through Current. Getters for one key return a
 * reference into the index, while those for several keys merge lists into a new one.
 */
#include "model/achievements/AchievementCache.h"
#include "model/data/StaticDataIndex.h"
#include <unordered_set>

using List = AchievementCache::List;

namespace {

// The maps hold pointers to the content's records and don't own them. A key that no achievement
// uses may be absent, which Listed and Union both allow for.
struct Index {
    OrderedMap<AchievementCalculationType, List> _cache;
    OrderedMap<AchievementCategory, List> _cacheCategories;
    OrderedMap<AchievementCalculationGroup, List> _cacheCalculationGroup;
};

}  // namespace

/// Of the lists under these keys, each achievement where it comes first.
template <class Key> static List Union(const OrderedMap<Key, List>& lists, const std::vector<Key>& keys) {
    List all;
    // The views borrow the ids from the records, which outlive this set, so no string is copied.
    std::unordered_set<std::string_view> seen;
    for (Key key : keys)
        if (const List* list = lists.Find(key))
            std::ranges::copy_if(*list, std::back_inserter(all), [&](auto* item) { return seen.insert(item->_guid).second; });
    return all;
}

// The first record with a guid wins and later ones with the same guid are skipped. Groups come
// last, because they are merged from the finished lists by type.
static Index MakeIndex() {
    Index index;
    std::unordered_set<std::string_view> seen;
    for (AchievementData* achievement : AllRecords<AchievementData>()) {
        if (!seen.insert(achievement->_guid).second)
            continue;
        index._cacheCategories[achievement->_category].push_back(achievement);
        // An achievement joins the list of each type that its goals count, but once per list.
        // Comparing with the last entry is enough, since achievements are handled one after the
        // other: with goals WinBattle, DefeatEnemies, WinBattle, the third finds the achievement
        // at the end of the WinBattle list and adds nothing.
        for (const AchievementGoal& goal : achievement->_goals)
            if (List& list = index._cache[goal._calculationType]; list.empty() || list.back() != achievement)
                list.push_back(achievement);
    }
    // A group's list follows the order of its types first and the content's order within each
    // type. For EquipGear, those that count EquipmentCrafted precede those found just under
    // EquipmentTierReached.
    for (auto& [group, types] : AchievementCache::CreateCalculationGroups())
        index._cacheCalculationGroup[group] = Union(index._cache, types);
    return index;
}

static const Index& Current() { return StaticDataIndex<MakeIndex>(); }

// The empty list is static because a reference is returned, which must stay valid after the call.
template <class Key> static const List& Listed(const OrderedMap<Key, List>& lists, Key key) {
    static const List NONE;
    const List* list = lists.Find(key);
    return list ? *list : NONE;
}

// Asks for the index and drops the result, so that the work of building it is done now and not at
// the first lookup.
void AchievementCache::UpdateAchievementCache() { Current(); }

const List& AchievementCache::GetAchievementsForCalculationType(AchievementCalculationType calculationType) {
    return Listed(Current()._cache, calculationType);
}

const List& AchievementCache::GetAchievementsForCategory(AchievementCategory category) {
    return Listed(Current()._cacheCategories, category);
}

const List& AchievementCache::GetAchievementsForCalculationGroup(AchievementCalculationGroup calculationGroup) {
    return Listed(Current()._cacheCalculationGroup, calculationGroup);
}

// Returned by value, as the merged list exists nowhere in the index. The order of the given types
// decides the order of the result.
List AchievementCache::GetAchievementsForCalculationTypes(const std::vector<AchievementCalculationType>& calculationTypes) {
    return Union(Current()._cache, calculationTypes);
}

List AchievementCache::GetAchievementsForCategories(const std::vector<AchievementCategory>& categories) {
    return Union(Current()._cacheCategories, categories);
}

// Maps what happened to the types of goals that it can move. A type may stand in several groups:
// SkinUnlocked is in Retroactive and in SkinUnlock. None and AllAchievementsCompleted are in no
// group, so an achievement with just such goals isn't found by group. A new type has to be added
// here to be found that way.
AchievementCache::CalculationGroups AchievementCache::CreateCalculationGroups() {
    using enum AchievementCalculationType;
    using Group = AchievementCalculationGroup;
    // The groups are written with Group:: because both enums share names, such as JoinAlliance and
    // FuseMod.
    return {
        {Group::Retroactive,
         {JoinAlliance, UpgradeAbility, TotalCharacters, EarnLoyaltyHearts, CharacterTierReached, CharacterLevelReached,
          CharacterTierUp, EquipmentTierReached, SkinUnlocked}},
        {Group::CloneTowerBlitz, {BlitzCloneTower}},
        {Group::BattleAttempt,
         {AttemptBattle, WinBattle, WorldStarsAchieved, CampaignDungeonsCompleted, CloneTowerBattleAttempts,
          DailyDungeonTotalFloorsCompleted, ChallengeAttempts, CloneTowerFloorReached, DailyDungeonFloorReached,
          DailyDungeonBuffsSelected, DailyDungeonSkipAheadUsed, DailyDungeonAttempts, RaidsCompleted, WeaponDungeonAttempts,
          DefeatEnemies, UseAbility, HealAmount, DealDamageAmount, ReceiveDamageAmount}},
        {Group::AllianceRaidComplete, {WinAllianceRaid}},
        {Group::CurrencyChanged, {SpendCurrency, EarnedTotalCurrency}},
        {Group::EnergyChanged, {SpendEnergy}},
        {Group::EnergyRefreshed, {RefreshEnergy}},
        {Group::EquipGear, {EquipmentCrafted, EquipmentTierReached, CraftOrNeedOrGreedEquipment}},
        {Group::SellItem, {CraftOrNeedOrGreedEquipment}},
        {Group::ExpeditionStarted, {ExpeditionStarted}},
        {Group::ExpeditionCollected, {ExpeditionCollected}},
        {Group::Login, {LoginOncePerDay}},
        {Group::JoinAlliance, {JoinAlliance}},
        {Group::ChangeProfilePicture, {ChangeProfilePicture}},
        {Group::ChangeTitle, {ChangeTitle}},
        {Group::ClientAction, {ClientAction}},
        {Group::SkinUnlock, {SkinUnlocked}},
        {Group::RotatingShopPurchase, {RotatingStoreItemsPurchased, ShardShopPurchases}},
        {Group::BundlePurchase, {RecruitShopPurchases}},
        {Group::LeaderboardClaim, {LeaderboardClaims, LeaderboardPrizeTierAchieved}},
        {Group::FuseMod, {FuseMod}},
        {Group::ExpeditionSlotsChanged, {ExpeditionSlotsUnlocked, ExpeditionSlotUpgraded}},
        {Group::CharacterProgress,
         {UpgradeAbility, TotalCharacters, EarnLoyaltyHearts, CharacterTierReached, CharacterLevelReached, CharacterPowerReached,
          TrainingXPSpent, CharacterTierUp}},
        {Group::EnhanceMod, {EnhanceMod}},
    };
}
