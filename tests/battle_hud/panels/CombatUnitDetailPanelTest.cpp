/*
 * Opens the unit detail panel on units placed by hand and checks its pages, its stat rows and its
 * buff list. The constructor begins a battle with two made-up buffs and opens the panel once; a
 * test then hands it a list of units and a starting page through Initialize, as often as it likes.
 * What is on screen is read back as plain text.
 */
#include "battle_hud/panels/CombatUnitDetailPanel.h"
#include "battle_hud/panels/CombatHudStatRow.h"
#include "battle_hud/panels/CombatUnitDetailPageIcon.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "engine/canvas/Robot.h"
#include "model/abilities/BuffData.h"
#include "tests/combat/BattleTest.h"
#include "ui/UIManager.h"

struct CombatUnitDetailPanelTest : BattleTest {
    CombatUnitDetailPanelTest()
        : BattleTest(R"([
            {"BuffData": "rallied", "_displayName": "Rallied", "_duration": 12.5, "_statModifiers": [
                {"StatType": "PhysicalPower", "ModifierType": "Multiplicative", "Value": 2}, {"StatType": "HealPower", "Value": 5},
                {"StatType": "MoveSpeed", "Value": -9000}]},
            {"BuffData": "secret", "_hiddenOnUI": true}])") {
        Begin();
        auto* ui = ServiceLocator::Get<UIManager>();
        // Set before InstantiatePanels, so that no other panel is made.
        ui->_panelTemplates = {"CombatUnitDetailPanel"};
        ui->InstantiatePanels();
        Details = ui->Open<CombatUnitDetailPanel>();
    }
    static std::string TextAt(std::string_view place) { return Robot::At<Text>(place).Value(); }
    /// What can be seen of it: the ids of its arrows, and its texts.
    std::string StatRow(size_t index) const {
        // Hidden parts are skipped and a bar follows each part, so an empty text still shows as
        // two bars in a row. "Heal Power|_upArrow|5|5|" is the name, the arrow, the change and the
        // value.
        std::string seen;
        for (Object* part : Details->Owner().GetAllInChildren<CombatHudStatRow>().at(index)->Owner().Children())
            if (part->ActiveSelf())
                seen += (part->Get<Text>() ? part->Get<Text>()->Value() : part->Name()) + "|";
        return seen;
    }

    CombatUnitDetailPanel* Details;
};

TEST_F(CombatUnitDetailPanelTest, PagesAreTurnedByArrowsAndFacesAndStayInsideTheList) {
    Unit *hero = Passive(Hero("brannoc", {0, 0, 0}, 4, 2)), *friendly = Passive(Spawn("thornling", {1, 0, 0}, 1, true));
    Unit* foe = Passive(Enemy("thornling", {4, 0, 0}));
    // Page 7 of three is brought back to the last one, the foe; so there is no arrow to the right.
    Details->Initialize({hero, friendly, foe}, 7);
    Robot::Settle(1);
    EXPECT_EQ(TextAt("_squadText"), "Enemy");
    EXPECT_FALSE(Robot::Find("_pageRightButton") || Robot::Find("_tierGroup"));
    Robot::Tap("_pageLeftButton");
    EXPECT_EQ(TextAt("_squadText"), "Ally NPC");

    // A page below zero becomes the first, again the foe. The two icons also show that the three
    // earlier pages are gone.
    Details->Initialize({foe, hero}, -1);
    EXPECT_EQ(Details->Owner().GetAllInChildren<CombatUnitDetailPageIcon>().size(), 2u);
    Robot::Tap("_pageButtons/_button");
    // The texts are joined without spaces: level 4 and tier 2 give "Lv. 42".
    EXPECT_EQ(TextAt("_squadText") + TextAt("_unitLevel") + TextAt("_tierText"), "Player CharacterLv. 42");
    // With nobody to show, the panel doesn't stay open.
    Details->Initialize({}, 0);
    EXPECT_NE(Details->State(), PanelState::Open);
}

TEST_F(CombatUnitDetailPanelTest, WhoHasFallenMeanwhileHasNoPageAnyMore) {
    Unit *hero = Passive(Hero("brannoc", {0, 0, 0})), *foe = Passive(Enemy("thornling", {4, 0, 0}));
    // The foe stands on both sides of the hero, so his end removes two pages and the hero's
    // becomes the only one. The left arrow can still be tapped after his end, and the tap must not
    // lead to a page without a unit.
    Details->Initialize({foe, hero, foe}, 1);
    foe->Owner().Destroy();
    Robot::Settle(1);
    Robot::Tap("_pageLeftButton");
    EXPECT_EQ(TextAt("_squadText"), "Player Character");
    EXPECT_FALSE(Robot::Find("_pageLeftButton") || Robot::Find("_pageRightButton"));
}

TEST_F(CombatUnitDetailPanelTest, APageShowsWhatBuffsHaveChangedAlsoDownToNothing) {
    Unit *hero = Passive(Hero("brannoc", {0, 0, 0})), *giver = Passive(Hero("odo", {1, 0, 0}));
    // Read before the buffs are given, as the base for the expected values.
    const int attack = hero->Stats.Max(StatType::PhysicalPower), health = hero->HitPointsStat()->Max();
    hero->HitPointsStat()->SetCurrent(7);
    // The hidden buff is given first, yet the first entry read at the end is Rallied.
    for (const char* id : {"secret", "rallied"})
        hero->Buffs->TryAddBuff(std::make_shared<Buff>(EffectContext{.Source = giver, .Target = hero}, *Get<BuffData>(id)));
    Details->Initialize({hero}, 0);
    EXPECT_EQ(Details->Owner().GetAllInChildren<CombatHudStatRow>().size(), 35u);
    EXPECT_EQ(StatRow(0), Format("Hit Points||7 / {0:N0}|", health));
    // Doubled attack is a change of 100%. Heal power rises from 0 to 5, where no percentage is
    // possible, so the plain 5 is shown. Move speed loses far more than it has but stops at 0,
    // shown as 100% down.
    EXPECT_EQ(StatRow(2), Format("Attack|_upArrow|100%|{0}|", attack * 2));
    EXPECT_EQ(StatRow(3), "Heal Power|_upArrow|5|5|");
    EXPECT_EQ(StatRow(13), "Move Speed|_downArrow|100%|0|");
    EXPECT_EQ(TextAt("_name") + TextAt("_duration") + TextAt("_casterText"), "Rallied12.50sSource: " + giver->Owner().Name());
}
