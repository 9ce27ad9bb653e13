/*
 * Casts class abilities once at level 0 and once at their last level, and compares the gain with
 * the percentage that the last level's description states. ExpectItsPromiseKept reads from that
 * text whether to heal the Friend or hurt the Foe, then has EffectOf measure both levels. EffectOf
 * sets health, powers and places anew each time, so the two casts start alike.
 */
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "tests/combat/abilities/PracticeGround.h"

namespace {

struct AbilityLevelsTest : PracticeGround {
    static constexpr int HEALTH = 1'000'000;

    /// What one cast takes from the foe or gives to the friend, with all that lingers.
    int EffectOf(std::shared_ptr<Ability> ability, bool heals) {
        for (StatType power : {StatType::PhysicalPower, StatType::MagicalPower, StatType::HealPower})
            SetStat(Caster, power, 1000);
        Unit* target = heals ? Friend : Foe;
        SetStat(target, StatType::HitPoints, HEALTH);
        // Three quarters leave room both ways: 250,000 to heal and 750,000 to lose. The missing
        // quarter is taken off again in the result.
        target->Stats.Stat(StatType::HitPoints)->SetCurrent(HEALTH * 3 / 4);
        Move(Caster, {0, 0, 0});
        Move(Foe, {1.5f, 0, 0});
        Caster->SetForward({1, 0, 0});
        Preload(ability->Data());
        Cast(Caster, std::move(ability), {target});
        Ticks(80);
        return std::abs(Lost(target) - HEALTH / 4);
    }

    template <class Make> void ExpectItsPromiseKept(const IUnlockableAbility& entry, Make atLevel) {
        if (entry.LevelData().empty() || entry.LevelData().back()._statValueDelta == 1)
            return;
        const std::string& promise = entry.LevelData().back()._description;  // "+50% damage"
        const bool heals = promise.ends_with("healing");
        const int learned = EffectOf(atLevel(0), heals), mastered = EffectOf(atLevel(int(entry.LevelData().size())), heals);
        // Going from 2000 to 3000 is a gain of 50, which fits "+50% damage", since stoi stops at
        // the percent sign. An ability without effect at level 0 divides by zero and fails here.
        EXPECT_NEAR(100. * (mastered - learned) / learned, std::stoi(promise), 1) << entry.Ability()->_guid;
        Tried++;
    }

    Unit *Caster = Post({0, 0, 0}, true), *Friend = Post({0, 0, 2}, true), *Foe = Post({1.5f, 0, 0});
    int Tried = 0;
};

}  // namespace

TEST_F(AbilityLevelsTest, AMasteredAbilityDoesAsMuchMoreAsItsLevelSays) {
    for (const CharacterClassData* heroClass : AllRecords<CharacterClassData>()) {
        for (const UnlockableAbilityWrapper& entry : heroClass->_unlockableAbilities)
            ExpectItsPromiseKept(entry, [&](int level) { return std::make_shared<Ability>(entry, true, 1.f, true, level); });
        for (const ActiveAbilityDataEntry* entry : {&heroClass->_activeAbility, &heroClass->_epicAbility})
            ExpectItsPromiseKept(*entry, [&](int level) { return std::make_shared<Ability>(*entry, true, 1.f, level); });
    }
    // Keeps the test from passing when every entry was skipped.
    EXPECT_GT(Tried, 0);
}
