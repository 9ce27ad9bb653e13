/*
 * Feeds one tracker by hand and checks its sums of damage and healing, received and dealt, with
 * the part that exceeded the effect kept apart.
 */
#include "model/units/UnitDataTracker.h"
#include "tests/Test.h"

TEST(UnitDataTrackerTest, TellsExcessFromEffect) {
    UnitDataTracker tracker;
    // The first number is what took effect, the second the full amount: -50 of -120 leaves an
    // excess of 70. The flagged hit adds its 30 to the damage, but its excess of 60 stays out of
    // the sum.
    tracker.TrackStatRecieved(StatType::HitPoints, -50, -120, false);
    tracker.TrackStatRecieved(StatType::HitPoints, -50, -50, false);
    tracker.TrackStatRecieved(StatType::HitPoints, -30, -90, true);
    tracker.TrackStatRecieved(StatType::HitPoints, 10, 30, true);
    int times = 0;
    EXPECT_EQ(tracker.GetOverDamageAmountRecieved(StatType::HitPoints, &times), 70);
    EXPECT_EQ(times, 1);
    EXPECT_EQ(tracker.GetDamageAmountRecieved(StatType::HitPoints), 130);
    EXPECT_EQ(tracker.GetDamageAmountRecieved(StatType::HitPoints, true), 30);
    EXPECT_EQ(tracker.GetBestDamageAmountRecieved(StatType::HitPoints), 50);
    EXPECT_EQ(tracker.GetOverHealingAmountRecieved(StatType::HitPoints), 20);

    // The least int has no positive counterpart, and 5 more come on top, so the sum has to stop at
    // the greatest int.
    tracker.TrackStatDealt(StatType::HitPoints, std::numeric_limits<int>::min(), false);
    tracker.TrackStatDealt(StatType::HitPoints, -5, false);
    EXPECT_EQ(tracker.GetDamageAmountDealt(StatType::HitPoints), 2147483647);
    tracker.TrackStatDealt(StatType::ManaPoints, 0, false);
    EXPECT_EQ(tracker.TrackedDealtStats.size(), 2u) << "also no change shows that there was something";
    EXPECT_EQ(tracker.GetHealingAmountDealt(StatType::ShieldPoints), 0);
}
