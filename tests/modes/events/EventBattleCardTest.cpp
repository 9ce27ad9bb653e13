/*
 * Checks whether a battle's demand for a hero is met by the account, and what the icon for such a
 * demand displays. The first part calls the rule directly, the second builds the small card and
 * reads it from the screen.
 */
#include "modes/events/EventBattleCard.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/units/UnitData.h"
#include "modes/events/EventBattleCardCharacterIconRequirement.h"
#include "tests/content/AdvancedScreenTest.h"

using EventBattleCardTest = AdvancedScreenTest;

TEST_F(EventBattleCardTest, ARequiredHeroMustHaveJoinedAndHaveHisStars) {
    // "brannoc" passes at 3 and fails at 4. "morwen" fails even at 0: a hero who has not joined
    // does not count, however little is asked.
    const std::tuple<const char*, int, bool> CASES[] = {{"brannoc", 3, true}, {"brannoc", 4, false}, {"morwen", 0, false}};
    CharacterRequirementData requirement;
    // A demand that names no class and no tier is met by anyone.
    EXPECT_TRUE(EventBattleCard::HasRequiredCharacter(Account, &requirement));
    for (auto [id, tier, has] : CASES) {
        // Starts from a blank reference, so that nothing of the hero before stays beside the new
        // id.
        requirement._classRestriction = {};
        requirement._classRestriction._guid = Catalogue.Get<UnitData>(id)->_class._guid;
        requirement._tierRestriction = tier;
        EXPECT_EQ(EventBattleCard::HasRequiredCharacter(Account, &requirement), has) << id << tier;
    }
}

TEST_F(EventBattleCardTest, TheIconShowsOnlyWhatIsAsked) {
    int taps = 0;
    // Tier 0 and false ask for neither stars nor a check box, so both groups are missing. Gear 4
    // is written as IV.
    Show<EventBattleCardCharacterIconRequirement>().Setup("Odo", Catalogue.Get<UnitData>("odo")->_iconAsset, 0, 4, 12, false,
                                                          [&] { taps++; });
    EXPECT_EQ(TextAt("_gearRomanNums") + TextAt("_level"), "IVlv 12");
    EXPECT_FALSE(Robot::Find("_tierGroup") || Robot::Find("_checkBoxGroup"));
    Robot::Tap("_button");
    EXPECT_EQ(taps, 1);
}
