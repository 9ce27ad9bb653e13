/*
 * Keeps count, stat by stat, of what a unit does to others and what is done to it. Both Track
 * methods pass their change to AddChange, which sorts it by sign: gains go to the Added amounts,
 * losses, turned positive, to the Removed ones. The getters read these back through Read and Sum,
 * and call losses damage and gains healing whatever the stat is. Special changes have totals of
 * their own but share the best amounts with the others.
 */
#include "model/units/UnitDataTracker.h"

FIELDS(StatData, Added, Removed, AddedSpecial, RemovedSpecial, BestAdded, BestRemoved, OverRemoved, OverAdded, OverRemovedCount)
FIELDS(UnitDataTracker, TrackedDealtStats, TrackedReceivedStats, NumDeaths, NumResurrects, NumFramesUndead)

static void AddChange(StatData& data, int64_t statDelta, bool special) {
    // A change of 0 counts as neither a gain nor a loss.
    if (statDelta > 0) {
        data.BestAdded = std::max(data.BestAdded, int(statDelta));
        AddSaturating(special ? data.AddedSpecial : data.Added, statDelta);
    } else if (statDelta < 0) {
        // The lowest int turned positive is 2147483648, one more than an int holds. Hence the 64
        // bits of statDelta, and ToInt instead of a plain cast.
        data.BestRemoved = std::max(data.BestRemoved, ToInt(double(-statDelta)));
        AddSaturating(special ? data.RemovedSpecial : data.Removed, -statDelta);
    }
}

void UnitDataTracker::TrackStatDealt(StatType stat, int statDelta, bool special) {
    AddChange(TrackedDealtStats[stat], statDelta, special);
}

// Expects the change that took effect in statDelta and the full one in rawValue; the difference
// between them is what went to waste.
void UnitDataTracker::TrackStatRecieved(StatType stat, int statDelta, int rawValue, bool special) {
    StatData& data = TrackedReceivedStats[stat];
    AddChange(data, statDelta, special);
    // A raw 500 of which 300 took effect adds 200 to OverAdded, special or not. If nothing took
    // effect, nothing is counted.
    if (statDelta > 0)
        AddSaturating(data.OverAdded, int64_t(rawValue) - statDelta);
    // With a raw -500 and a change of -300, over is 200: one more time, and 200 more in
    // OverRemoved. Special losses are left out, and so is a blow that fits exactly. The values are
    // widened first because the lowest int has no positive counterpart.
    if (int64_t over = std::abs(int64_t(rawValue)) - std::abs(int64_t(statDelta)); statDelta < 0 && !special && over >= 1) {
        AddSaturating(data.OverRemovedCount, 1);
        AddSaturating(data.OverRemoved, over);
    }
}

// Looks the stat up with Find, so that asking changes nothing; a stat that was never tracked reads
// as 0. The member pointer picks the amount.
static int Read(const StatTypeStatDataDictionary& stats, StatType stat, int StatData::* amount) {
    const StatData* data = stats.Find(stat);
    return data ? data->*amount : 0;
}

// Special and other changes are stored apart, so a total needs both. Each half can be close to the
// limit of an int, hence no plain addition.
static int Sum(const StatTypeStatDataDictionary& stats, StatType stat, int StatData::* amount, int StatData::* specialAmount) {
    int sum = Read(stats, stat, amount);
    AddSaturating(sum, Read(stats, stat, specialAmount));
    return sum;
}

int UnitDataTracker::GetDamageAmountDealt(StatType stat) const {
    return Sum(TrackedDealtStats, stat, &StatData::Removed, &StatData::RemovedSpecial);
}

// Gives one half of the total: with special false, the special damage is left out, not included.
int UnitDataTracker::GetDamageAmountDealt(StatType stat, bool special) const {
    return Read(TrackedDealtStats, stat, special ? &StatData::RemovedSpecial : &StatData::Removed);
}

// The greatest single loss, special or not, since AddChange keeps one best amount for both.
int UnitDataTracker::GetBestDamageAmountDealt(StatType stat) const {
    return Read(TrackedDealtStats, stat, &StatData::BestRemoved);
}

int UnitDataTracker::GetHealingAmountDealt(StatType stat) const {
    return Sum(TrackedDealtStats, stat, &StatData::Added, &StatData::AddedSpecial);
}

int UnitDataTracker::GetHealingAmountDealt(StatType stat, bool special) const {
    return Read(TrackedDealtStats, stat, special ? &StatData::AddedSpecial : &StatData::Added);
}

int UnitDataTracker::GetBestHealingAmountDealt(StatType stat) const {
    return Read(TrackedDealtStats, stat, &StatData::BestAdded);
}

int UnitDataTracker::GetDamageAmountRecieved(StatType stat) const {
    return Sum(TrackedReceivedStats, stat, &StatData::Removed, &StatData::RemovedSpecial);
}

int UnitDataTracker::GetDamageAmountRecieved(StatType stat, bool special) const {
    return Read(TrackedReceivedStats, stat, special ? &StatData::RemovedSpecial : &StatData::Removed);
}

int UnitDataTracker::GetBestDamageAmountRecieved(StatType stat) const {
    return Read(TrackedReceivedStats, stat, &StatData::BestRemoved);
}

// The caller may pass null for numTimes if the amount is enough; otherwise it is always written,
// with 0 if there was no excess.
int UnitDataTracker::GetOverDamageAmountRecieved(StatType stat, int* numTimes) const {
    if (numTimes)
        *numTimes = Read(TrackedReceivedStats, stat, &StatData::OverRemovedCount);
    return Read(TrackedReceivedStats, stat, &StatData::OverRemoved);
}

int UnitDataTracker::GetHealingAmountRecieved(StatType stat) const {
    return Sum(TrackedReceivedStats, stat, &StatData::Added, &StatData::AddedSpecial);
}

int UnitDataTracker::GetHealingAmountRecieved(StatType stat, bool special) const {
    return Read(TrackedReceivedStats, stat, special ? &StatData::AddedSpecial : &StatData::Added);
}

int UnitDataTracker::GetBestHealingAmountRecieved(StatType stat) const {
    return Read(TrackedReceivedStats, stat, &StatData::BestAdded);
}

// Unlike the excess damage, this includes special changes and has no count of times.
int UnitDataTracker::GetOverHealingAmountRecieved(StatType stat) const {
    return Read(TrackedReceivedStats, stat, &StatData::OverAdded);
}
