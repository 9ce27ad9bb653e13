#include "battle_hud/panels/RaidManagementPanel.h"
#include "battle_hud/panels/AbilityCooldownTimer.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/effects/EffectContext.h"
#include "model/abilities/BuffData.h"
#include "tests/battle_hud/HudTest.h"

using Texts = std::vector<std::string>;

struct RaidManagementPanelTest : HudTest {
    /// "Ravenna", or "Ravenna dead".
    static Texts Faces() {
        Texts faces;
        for (const Widget* widget : Robot::At("_squadDisplaysSingle").Owner().GetAllInChildren<Widget>())
            if (auto* image = dynamic_cast<const Image*>(widget);
                image && image->PicturePath().starts_with("pictures/portraits/"))
                faces.push_back(image->PicturePath().substr(image->PicturePath().rfind('/') + 1));
            else if (image && image->Icon() == "death-skull")
                faces.back() += " dead";
        return faces;
    }
    static std::string LookOf(const std::string& button) {
        std::string look;
        for (const char* part : {"_dragIcon", "_disabledGroup", "_ccDisabledGroup"})
            if (Robot::Find(button + "/" + part))
                look += part;
        return look;
    }
};

TEST_F(RaidManagementPanelTest, TheCardFollowsDeathAndANewLeader) {
    StartAtPeace("toll-bridge", {{"ravenna"}, {"brannoc"}, {"isolde"}});
    EXPECT_EQ(Faces(), (Texts{"Ravenna", "Brannoc", "Isolde"}));
    EXPECT_EQ(TextAt("_abilityName"), "Bonfire");
    Unit& ravenna = Leader();
    ravenna.ActiveAbility->AbilityInfo.SetCooldown(2.5f);
    Run(0.3f);
    EXPECT_EQ(TextAt("_squadDisplaysSingle/_timerText"), "3");

    Tap(PixelOf(CARD));
    ravenna.Die();
    Step();
    EXPECT_EQ(Faces(), (Texts{"Brannoc", "Ravenna dead", "Isolde"}));
    EXPECT_EQ(TextAt("_abilityName"), "Over Here");
    EXPECT_TRUE(Robot::Find("_selectionGroup"));
}

TEST_F(RaidManagementPanelTest, ADoubleTapUsesTheLeadersAbilityIfItCan) {
    StartAtPeace("toll-bridge", {{"isolde"}});
    auto tapTwice = [this](std::string_view place, float between) {
        Tap(PixelOf(place));
        EXPECT_TRUE(Hand->SelectedSquad());
        Run(between);
        Tap(PixelOf(place));
        EXPECT_FALSE(Hand->SelectedSquad());
        const bool ordered = Leader().StrategyDriver->HasActiveAbilityQueued();
        Run(2);
        return ordered;
    };
    EXPECT_FALSE(tapTwice(CARD, 0.4f));
    EXPECT_TRUE(tapTwice(LEADER_BUTTON, 0.25f));
    EXPECT_FALSE(tapTwice(CARD, 0.25f));  // it cools
}

TEST_F(RaidManagementPanelTest, TheEpicButtonSaysWhyItCannotBeUsed) {
    Get<BattleData>("toll-bridge")->_recommendedCharacterTier = 6;
    StartAtPeace("toll-bridge", {{"morwen"}});
    auto look = [this] { return Step(), LookOf(std::string(EPIC_BUTTON)); };
    Ability& moonfall = *Leader().EpicAbility;
    EXPECT_EQ(look(), "_dragIcon");
    moonfall.SetSquadManaCost(8);
    Heroes()->InitMana(10, 2, 0);
    EXPECT_EQ(look(), "");
    EXPECT_EQ(Robot::At<Image>("_epicAbilityGroup/_manaFillBar").FillAmount(), 0.25f);
    Heroes()->SetSquadManaCurrent(10);
    Tap(PixelOf(EPIC_BUTTON));
    Tap(PixelOf(EPIC_BUTTON));
    EXPECT_TRUE(Leader().StrategyDriver->AbilityAlreadyQueued(&moonfall));
    EXPECT_EQ(look(), "_disabledGroup");
    Leader().ReceiveBuffEffect(*Get<BuffData>("stunned"), {.Source = &Leader(), .Target = &Leader()});
    EXPECT_EQ(look(), "_ccDisabledGroup");
}

TEST_F(RaidManagementPanelTest, TheBattlesOwnAbilityCountsItsUses) {
    StartAtPeace("mother-mires-kitchen");
    EXPECT_EQ(LookOf("_raidAbilityGroup"), "_disabledGroup");
    Encounters->UpdateParameter("BELL_RINGS", 1);
    Step();
    EXPECT_EQ(TextAt("_raidAbilityGroup/_usagesCount"), "1");
    Pull(PixelOf("_raidAbilityGroup"), PixelOf(Leader()));
    EXPECT_TRUE(Hand->SpecialSelectedSquad);
    Lift();
    Run(2);
    EXPECT_EQ(TextAt("_raidAbilityGroup/_usagesCount"), "0");
    EXPECT_EQ(LookOf("_raidAbilityGroup"), "_disabledGroup");
    EXPECT_FALSE(Hand->SelectedSquad());
}

TEST_F(RaidManagementPanelTest, AnAbilityWithoutCooldownHasNoneRemaining) {
    StartAtPeace("toll-bridge");
    const_cast<AbilityData*>(Leader().ActiveAbility->Data())->_cooldown = 0;
    EXPECT_EQ(Robot::At<AbilityCooldownTimer>("_squadDisplaysSingle/_abilityCooldownTimer").NormalizedCooldownRemaining(), 0);
}
