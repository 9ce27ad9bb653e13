/*
 * Holds the rules for alliance names, roles, waiting times and altars. The checks read the records
 * they are given and the global settings, compare times as Unix seconds and change nothing.
 * Claiming altar rewards depends on the join cooldown as well as on the last claim.
 */
#include "model/alliance/AllianceUtility.h"
#include "engine/base/Format.h"
#include "engine/base/Sign.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "model/time/UnixTimeUtility.h"

static constexpr double HOUR = 3600, DAY = 24 * HOUR;
static constexpr size_t SHORTEST_NAME = 5, LONGEST_NAME = 30;

// The first failed check decides the message. Length is counted in signs rather than bytes, and
// lengths of exactly 5 and 30 pass.
std::string AllianceUtility::GetNameObjection(std::string_view name) {
    const size_t length = Sign::Count(name);
    if (length < SHORTEST_NAME)
        return Format("Name must be atleast {0} characters.", SHORTEST_NAME);
    if (length > LONGEST_NAME)
        return Format("Name must be less than {0} characters", LONGEST_NAME);
    if (name.find('%') != name.npos)
        return "Name cannot conain characters: %";
    return Sign::HasHidden(name) ? "Name cannot contain invisible characters" : "";
}

/// Lower roles stand higher.
bool AllianceUtility::CanPromote(AllianceRole own, AllianceRole other) { return own < other; }
bool AllianceUtility::CanLower(AllianceRole own, AllianceRole other) { return own < other || own == AllianceRole::Leader; }

bool AllianceUtility::IsOnCooldown(const UserAllianceInfo& user, StaticDataManager& dataManager) {
    return user.JoinTimestamp > UnixTimeUtility::Now() - dataManager.Globals()->_allianceJoinCooldownTimerHours * HOUR;
}

bool AllianceUtility::NoLeaderHasLoggedInRecently(const AllianceInfo& alliance) {
    int days = Records().Globals()->_allianceLeaderDaysBeforeMemberPromotion;
    return alliance.Alliance->LastLeaderLoginTime < UnixTimeUtility::Now() - days * DAY;
}

bool AllianceUtility::CanClaimAllianceStatueRewards(const UserAllianceInfo& user) {
    if (IsOnCooldown(user, Records()))
        return false;
    // Measured against the current day, not 24 hours: a claim late yesterday doesn't block one
    // early today.
    return user.LastStatueClaimTime < UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
}

bool AllianceUtility::IsAllianceStatueSlotBuildable(int index, const AllianceStatueGlobalsData* globals,
                                                    int* allianceLevelToUnlock) {
    auto& available = globals->_allianceLevelTotalAvailableStatues;
    // Finds the first level whose total is exactly this number, not at least this number.
    auto levelOf = [&](int total) { return std::ranges::find(available, total, [](auto& entry) { return entry.second; }); };
    // `index` counts from 0, so altar `index` needs a total of index + 1, and the table must also
    // list the total `index` itself. With totals 0, 1 and 2 at levels 1, 5 and 10, index 1 gives
    // level 10 and index 2 gives 0, not buildable.
    auto unlocking = levelOf(index) == available.end() ? available.end() : levelOf(index + 1);
    int level = unlocking == available.end() ? 0 : unlocking->first;
    if (allianceLevelToUnlock)
        *allianceLevelToUnlock = level;
    return level != 0;
}

// A null item fails both casts and is worth 0.
int AllianceUtility::AltarXPOf(const StaticData* item) {
    if (auto* material = dynamic_cast<const CraftItemData*>(item))
        return material->_softCurrencyValue;
    auto* currency = dynamic_cast<const CurrencyData*>(item);
    return currency && !currency->_hideInInventory && !currency->_dontAllowSelling ? currency->_softCurrencyConversion : 0;
}

/// A level beyond the last of its rewards brings that one.
const LootBoxData* AllianceUtility::DailyRewardOf(const AllianceStatueData& function, int level) {
    const auto& rewards = function._rewardsPerUpgrade;
    // The empty check must come first, since std::clamp needs its upper bound to be no less than
    // 1. With 3 rewards, level 0 gives the first and level 5 the third.
    return rewards.empty() ? nullptr : rewards[size_t(std::clamp(level, 1, int(rewards.size())) - 1)].Data();
}
