/*
 * Checks the texts that fly off units when something happens to them. The fixture starts a battle
 * at peace and picks one ally and one foe; the tests then call the panel directly, as if blows had
 * fallen, and read the newest fly-off. The first test compares wording and style, the second the
 * place where a number starts, and the third the limit on their number, the pause and the clearing
 * away.
 */
#include "battle_hud/overlays/DamageFlyOffPanel.h"
#include "engine/canvas/Canvas.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/UIManager.h"

using enum StatEffect::Effectiveness;

static const std::vector<StatType> IRON = {StatType::PhysicalAttackMultiplier}, MAGIC = {StatType::MagicalAttackMultiplier};

struct DamageFlyOffPanelTest : HudTest {
    DamageFlyOffPanelTest() {
        StartAtPeace("toll-bridge");
        Numbers = ServiceLocator::Get<UIManager>()->Get<DamageFlyOffPanel>();
        Ally = &Leader();
        Foe = Enemies()[0];
        Run(2);
    }
    // Something must have been added before, since the list may not be empty here.
    UIFlyOff& Last() const { return *Numbers->ActiveElements().back(); }
    /// Its texts, back to front, without what all styles share; then its signs.
    std::string LastShown() const {
        std::string shown;
        for (Widget* part : Last().Owner().GetAllInChildren<Widget>())
            if (const auto* text = dynamic_cast<Text*>(part))
                shown += text->Value();
            else if (const auto* sign = dynamic_cast<Image*>(part))
                shown += "[" + sign->Icon() + "]";
        // Takes out the markup that all styles have in common. For example,
        // <material="damage_numbers_font - damage">950</material> becomes damage>950, which is the
        // style, then the text.
        for (std::string_view shared : {"<material=\"damage_numbers_font - ", "</material>", "\""})
            for (size_t at; (at = shown.find(shared)) != shown.npos;)
                shown.erase(at, shared.size());
        return shown;
    }

    DamageFlyOffPanel* Numbers;
    Unit *Ally, *Foe;
};

TEST_F(DamageFlyOffPanelTest, ANumberTellsWhatKindOfBlowItWas) {
    // A negative delta is damage and a positive one healing. An active ability's style goes before
    // blocked, and blocked before crit, though the exclamation mark of a crit stays. From a
    // thousand on the number is shortened, so 1234 becomes 1.2K. The order of the rows matters:
    // the very effective blow comes twice, and only the first shows the upgrade sign. Blows on the
    // ally give two texts, the one behind naming the kind of damage; with both kinds it says
    // physical.
    const struct {
        Unit* Target;
        int Delta;
        bool IsActive, IsCrit, IsBlocked;
        StatEffect::Effectiveness Effectiveness;
        std::vector<StatType> Types;
        std::string Shown;
    } CASES[] = {{Foe, -950, false, false, false, Default, IRON, "damage>950"},
                 {Foe, -1234, false, true, false, Default, IRON, "damage crit>1.2<size=60%>K</size>!"},
                 {Foe, -5, true, true, true, Default, IRON, "active damage>5!"},
                 {Foe, -5, false, true, true, Default, IRON, "damage blocked>5!"},
                 {Foe, -5, false, false, false, LessEffective, IRON, "damage>\U0001F60B5[shield]"},
                 {Foe, -5, false, false, false, LessEffective, MAGIC, "damage>\U0001F60A5[shield]"},
                 {Foe, -5, false, false, false, VeryEffective, MAGIC, "damage>5[upgrade]"},
                 {Foe, -5, false, false, false, VeryEffective, MAGIC, "damage>5"},
                 {Foe, 5, true, false, false, Default, {}, "enemy heal>+5"},
                 {Ally, 5, true, true, false, Default, {}, "active heal>+5!"},
                 {Ally, 5, false, true, false, Default, {}, "heal crit>+5!"},
                 {Ally, -5, true, true, false, Default, MAGIC, "incoming crit magical>5!incoming crit>5!"},
                 {Ally, -5, false, false, true, Default, {MAGIC[0], IRON[0]}, "incoming blocked physical>5incoming blocked>5"}};
    for (const auto& blow : CASES) {
        Numbers->AddDamageFlyoff(nullptr, blow.Target, blow.Delta, blow.IsActive, blow.IsCrit, blow.IsBlocked, blow.Effectiveness,
                                 blow.Types);
        EXPECT_EQ(LastShown(), blow.Shown);
    }
    // The foe is the source here and the ally the target, hence the incoming style.
    Numbers->AddBlockFlyoff(Foe, Ally);
    EXPECT_EQ(LastShown(), "incoming blocked>BLOCK");
    Numbers->AddImmunityFlyOff(Ally, Foe, "STUN");
    EXPECT_EQ(LastShown(), "<size=60%>STUN</size> IMMUNE");
    Numbers->AddBuffFlyOff(Ally, Foe, {"icons/snail"});
    EXPECT_EQ(LastShown(), "[snail]");
}

TEST_F(DamageFlyOffPanelTest, BlowsOfOneSourceTakeOnePathFromTheirTarget) {
    // Returns the place of a new number before any frame has moved it.
    auto startOf = [this](Unit* source) {
        Numbers->AddDamageFlyoff(source, Foe, -5, false, false, false, Default, IRON);
        return Last().LocalPosition();
    };
    const Vec2 first = startOf(Ally);
    Run(0.1f);
    // Pixels count downwards, so a positive y means that the number is above the foe's middle.
    const Vec2 above = PixelOf(Foe->CenterOfMass()) - Canvas::Screen().PixelOf(*Last().Owner().Get<Widget>());
    EXPECT_TRUE(above.y > 15 && glm::length(above) < 120) << above.x << " " << above.y;
    // The first number has moved on for a tenth of a second, yet a new one from the same source
    // starts within 3 of where the first did. The next line expects another start for another
    // source.
    EXPECT_LT(glm::distance(startOf(Ally), first), 3);
    EXPECT_NE(startOf(Units->PlayerUnits()[1]), startOf(Ally));
}

TEST_F(DamageFlyOffPanelTest, TheyAreLimitedStandStillInAPauseAndLeaveNothingBehind) {
    DamageFlyOffPanel::SetMaxDamageNumbers(3);
    for (int i = 0; i < 4; i++)
        Numbers->AddMissFlyOff(Ally, Foe);
    // The fourth miss pushes one out instead of making the list longer.
    ASSERT_EQ(Numbers->ActiveElements().size(), 3u);
    Run(0.2f);
    Encounters->SetPauseState(true);
    const Vec2 paused = Last().LocalPosition();
    // Two seconds would be more than enough for them to vanish, as the single second after the
    // pause shows.
    Run(2);
    EXPECT_EQ(Last().LocalPosition(), paused);
    Encounters->SetPauseState(false);
    Run(1);
    EXPECT_TRUE(Numbers->ActiveElements().empty());

    Numbers->AddMissFlyOff(Ally, Foe);
    // Still three objects after another miss, so a finished one was used again.
    EXPECT_EQ(Numbers->Owner().GetAllInChildren<UIFlyOff>().size(), 3u);
    // Hiding the HUD clears the number that is still flying, and a miss while it is hidden adds
    // none.
    Battle->ShowUI(false);
    Numbers->AddMissFlyOff(Ally, Foe);
    EXPECT_TRUE(Numbers->ActiveElements().empty());
    Win();
    EXPECT_TRUE(Numbers->Owner().GetAllInChildren<UIFlyOff>(true).empty());
}
