/*
 * Fights up to the great boss and checks her health layers, buffs, cast bar and warning, then the
 * panel that follows her defeat. MeetHer brings a test to the point where her bar is on screen;
 * from there the tests change her state and read the HUD by the names of its parts. The last test
 * opens the defeat panel directly, without a battle.
 */
#include "battle_hud/panels/BossStatusPanel.h"
#include "battle_hud/panels/BossDefeatedPanel.h"
#include "battle_hud/panels/BossUIElement.h"
#include "battle_hud/panels/BuffChiclet.h"
#include "battle_hud/panels/RaidWarningElement.h"
#include "combat/abilities/AbilityInfo.h"
#include "combat/abilities/CastingState.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/BuffData.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

struct BossStatusPanelTest : HudTest {
    static UIManager& Ui() { return *ServiceLocator::Get<UIManager>(); }
    static Object& Bars() { return Ui().Get<BossStatusPanel>()->Owner(); }
    // Wins the fights before her, then waits up to eight seconds for her bar, which appears later
    // than she does. A failed ASSERT leaves just this helper.
    void MeetHer() {
        Start(ParamsOf("mother-mires-kitchen"));
        WinUntil([this] { return Enemies().FirstOrDefault(&Unit::IsMainBoss) != nullptr; });
        ASSERT_TRUE(RunUntil([] { return !Shown().empty(); }, 8)) << "her entrance never ends";
    }
    Unit& Boss() const { return Among(Enemies(), "mother-mire"); }
    // Units come in the order of their bars under the panel, which the test with two bosses
    // compares.
    static std::vector<Unit*> Shown() {
        std::vector<Unit*> bosses;
        for (const BossUIElement* element : Bars().GetAllInChildren<BossUIElement>())
            bosses.push_back(element->Unit());
        return bosses;
    }
};

TEST_F(BossStatusPanelTest, HealthIsShownInLayers) {
    MeetHer();
    // No blow may change her hit points between setting and reading them. The bars are still
    // refreshed by Step during the pause.
    Encounters->SetPauseState(true);
    // The cases fit layers of 2,000. 5,000 is two whole layers, so two pips, and half of a third:
    // main at 0.5 over a full bottom. 3,000 is one layer and a half: top at 0.5 over a full main.
    // At exactly 2,000 the one whole layer stays full and the top is empty. A maximum below 2,000
    // is its own layer, so 500 of 1,000 fills half, while 500 of 9,000 fills a quarter.
    const struct {
        int Current, Max;
        std::vector<float> BottomMainTop;
        int Pips;
        std::string Label;
    } CASES[] = {{5000, 9000, {1, 0.5f, 0}, 2, "5,000/9,000"},
                 {3000, 9000, {0, 1, 0.5f}, 1, "3,000/9,000"},
                 {2000, 9000, {0, 1, 0}, 1, "2,000/9,000"},
                 {500, 9000, {0, 0.25f, 0}, 0, "500/9,000"},
                 {500, 1000, {0, 0.5f, 0}, 0, "500/1,000"}};
    for (const auto& health : CASES) {
        Boss().HitPointsStat()->SetMax(health.Max);
        Boss().HitPointsStat()->SetCurrent(health.Current);
        Step();
        std::vector<float> fills;
        for (const Slider* fill : Bars().GetAllInChildren<Slider>())
            fills.push_back(fill->Value());
        EXPECT_EQ(fills, health.BottomMainTop) << health.Label;
        EXPECT_EQ(
            std::ranges::count(Bars().GetAllInChildren<Widget>(), "_hpPips", [](Widget* one) { return one->Owner().Name(); }),
            health.Pips);
        EXPECT_EQ(TextAt("_enemySingle/_healthBarLabel"), health.Label);
    }
}

TEST_F(BossStatusPanelTest, ASecondBossMovesTheFirstIntoTheRowWithHerBuffs) {
    MeetHer();
    Unit* first = &Boss();
    auto chiclets = [](std::string_view row) { return Robot::At(row).Owner().GetAllInChildren<BuffChiclet>().size(); };
    // Leaves room for both burnings below, which then share one chiclet with the count 2.
    Get<BuffData>("burning")->_stackLimit = 3;
    for (int stack = 0; stack < 2; stack++)
        first->Buffs->TryAddBuff(std::make_shared<Buff>(EffectContext{.Source = &Leader(), .Caster = &Leader(), .Target = first},
                                                        *Get<BuffData>("burning")));
    EXPECT_EQ(chiclets("_enemySingle/_debuffBarContent"), 1u);
    EXPECT_EQ(TextAt("_debuffBarContent/_stackCount"), "2");
    // Taken before the second boss arrives. After her death the same number shows that the first
    // boss kept her buffs through the move and nothing of the second stayed.
    const size_t all = Bars().GetAllInChildren<BuffChiclet>().size();

    Unit* second = AddEnemy("mother-mire");
    EXPECT_EQ(Shown(), (std::vector{first, second}));
    EXPECT_FALSE(Robot::Find("_enemySingle"));
    second->Die();
    EXPECT_EQ(Bars().GetAllInChildren<BuffChiclet>().size(), all);
    // The bars are built anew here, and the dead second boss must not come back with them.
    Battle->ShowUI(false);
    Battle->ShowUI(true);
    EXPECT_EQ(Shown(), std::vector{first});
}

TEST_F(BossStatusPanelTest, HerGreatAttackIsNamedAndWarnedOf) {
    MeetHer();
    ASSERT_TRUE(RunUntil([] { return Robot::Find("RaidWarningPanel/_label"); }, 60));
    // Read while she is still casting, so that the warning and the cast bar can be compared with
    // the very ability under way.
    const AbilityData& cast = *Boss().CastingState()->CurrentAbilityInfo()->Data();
    EXPECT_EQ(TextAt("RaidWarningPanel/_label"), Format("{0} incoming in {1:F1} seconds!", cast._displayName, cast._castTime));
    EXPECT_EQ(TextAt("_enemySingle/_castBarLabel"), cast._displayName);
    // The fill must pass the half before the cast time is over; the bar and the warning then have
    // a few seconds to go.
    ASSERT_TRUE(RunUntil([] { return Robot::At<Slider>("_enemySingle/_castBarFill").Value() > 0.5f; }, cast._castTime));
    EXPECT_TRUE(RunUntil([] { return !Robot::Find("_enemySingle/_castBarGroup"); }, 5));
    EXPECT_TRUE(RunUntil([] { return !Robot::Find("RaidWarningPanel/_label"); }, 3));
}

TEST_F(BossStatusPanelTest, NobodyIsWarnedOfTheDead) {
    MeetHer();
    ASSERT_TRUE(RunUntil([] { return Robot::Find("RaidWarningPanel/_label"); }, 60));
    Boss().Die();
    // A tenth of a second is far less than a warning may take to fade after a finished cast, so it
    // is her death that removes it.
    Robot::Run(0.1f);
    EXPECT_FALSE(Robot::Find("RaidWarningPanel/_label"));
}

TEST_F(BossStatusPanelTest, TheDefeatedBossLeadsToTheMainQuest) {
    int opened = 0;
    // The global handler is replaced by a counter that refers to a local variable. It has to be
    // put back at the end, or later calls would reach a variable that is gone. Just category 4 is
    // counted.
    const auto way =
        std::exchange(Screens::Achievements.Open, [&](AchievementCategory category) { opened += int(category) == 4; });
    for (auto [battle, boss] : {std::pair("hollow-throne", "HollowKing"), std::pair("mother-mires-kitchen", "MotherMire")}) {
        Ui().Open<BossDefeatedPanel>()->Init(Get<BattleData>(battle));
        Robot::Run(1.5f);
        EXPECT_EQ(Robot::At<Image>("_defeatedBoss").PicturePath(), Format("pictures/portraits/{0}-beaten", boss));
        Robot::Tap("BossDefeatedPanel/_mainQuest");
        Robot::Run(1);
    }
    EXPECT_EQ(opened, 2);
    // Without a quest line Init reports the error and opens the achievements by itself: the count
    // reaches 3 without a tap.
    Ui().Open<BossDefeatedPanel>()->Init(Get<BattleData>("arena-bout"));
    EXPECT_TRUE(TookError("Failed to find quest line for battle arena-bout"));
    EXPECT_EQ(opened, 3);
    Screens::Achievements.Open = way;
}
