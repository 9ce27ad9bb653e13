/*
 * Fights up to Brother Clapper, waits for his bell to swing and records whom it strikes. The
 * constructor does all of that, so a test begins with the swing under way. Run puts the two heroes
 * back in their places before each step, and a listener adds a hero to Struck whenever the bell's
 * kind of damage reaches him.
 */
#include "combat/effects/StatEffect.h"
#include "engine/animation/ClipPlayer.h"
#include "model/abilities/BuffData.h"
#include "services/SceneUtility.h"
#include "tests/battle/session/FightTest.h"

/// The Bell Pit, from when the bell begins to swing. The first hero is held under a gallery, the second in the open.
struct BrotherClapperTest : FightTest, Referable {
    BrotherClapperTest() {
        Begin(ParamsOf("bell-pit"));
        auto isThere = [this] {
            return Enemies().FirstOrDefault([](const Unit* unit) { return unit->UnitData->_guid == "brother-clapper"; });
        };
        WinUntil(isThere);
        Ringer = isThere();
        for (Unit* hero : Units->PlayerUnits()) {
            hero->HitPointsStat()->SetMax(100000);
            hero->OnRecieveHpStatEffect.AddListener([this, hero](const StatEffect& effect, float amount) {
                // Damage as a share of current health marks the bell's blow, so ordinary hits
                // don't count. Healing has a positive amount and is left out too.
                if (effect.EffectData._calculationType == CalculationType::PercentageOfCurrent && amount < 0)
                    Struck.push_back(hero);
            });
        }
        // With this much health he outlasts the party's attacks while the test watches the bell.
        Ringer->HitPointsStat()->SetMax(1000000);
        Ringer->HitPointsStat()->SetCurrent(1000000);
        Run(20, [this] { return Swings(); });
    }
    bool Swings() const { return Encounters->GetCurrentEncounterParameter("bell_swings") > 0; }
    void Run(float seconds, const std::function<bool()>& isDone) {
        // The condition is asked before each step, so nothing moves if it already holds.
        for (; seconds > 0 && !isDone(); seconds -= STEP) {
            Units->PlayerUnits()[0]->Owner().SetPosition({5.9f, 0, 3.3f});
            Units->PlayerUnits()[1]->Owner().SetPosition({-1, 0, 0});
            Step();
        }
    }

    Unit* Ringer = nullptr;
    std::vector<Unit*> Struck;
};

TEST_F(BrotherClapperTest, TheGalleriesShelterFromHisBell) {
    // The wait in the constructor can run out, and ASSERT can't be used in a constructor, so it is
    // checked here.
    ASSERT_TRUE(Swings());
    Step();
    const auto clips = SceneUtility::GetRootComponentsInChidren<ClipPlayer>(Scenes::Loaded().front());
    EXPECT_TRUE(std::ranges::any_of(clips, [](auto& clip) { return clip->_clip == "bell-tolls" && clip->IsPlaying(); }));
    Run(5, [this] { return !Struck.empty(); });
    EXPECT_EQ(std::ranges::count(Struck, Units->PlayerUnits()[0]), 0);
    EXPECT_EQ(std::ranges::count(Struck, Units->PlayerUnits()[1]), 1);
}

TEST_F(BrotherClapperTest, NoStunSavesWhoStaysInTheOpen) {
    const BuffData& stunned = *Get<BuffData>("stunned");
    Run(8, [&] {
        // Run calls this before every step, so the stun is given anew each frame for as long as
        // the bell swings.
        Ringer->ReceiveBuffEffect(stunned, {.Source = Units->PlayerUnits()[0], .Target = Ringer});
        return !Swings();
    });
    EXPECT_FALSE(Swings());
    EXPECT_EQ(std::ranges::count(Struck, Units->PlayerUnits()[1]), 1);
}
