#include "rewards/NeedOrGreedRoll.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/loot/LootData.h"
#include "tests/content/AdvancedScreenTest.h"

/// Everybody but Aurelia is one tier short of this piece, which anybody may wear.
struct NeedOrGreedRollTest : AdvancedScreenTest {
    NeedOrGreedRollTest() {
        for (const Shared<Character>& hero : Account->UserAccount()->UnlockedCharacters())
            if (hero->UnitDataID != "aurelia")
                ChangeHero(hero->UnitDataID, [](Character& changed) {
                    changed.CurrentLevel = 20;
                    changed.CurrentTier = 3;
                    changed.Equipment = CharacterUtils::GetEquipmentForGivenTier(&changed, 1);
                });
    }
    NeedOrGreedRoll Roll(int amount, std::vector<Shared<Character>> fighters) const {
        return NeedOrGreedRoll::DetermineNeedOrGreed(*Account->UserAccount(), {{LootType::Equipment, amount, Charm}}, fighters,
                                                     3);
    }
    static std::multiset<std::string> Winners(const NeedOrGreedRoll& roll) {
        std::multiset<std::string> ids;
        for (const EquipInfoToShow& info : roll.Won)
            ids.insert(info.WinnerOfThisLoot->UnitDataID);
        return ids;
    }

    using Amounts = std::vector<int>;
    static Amounts ForSale(const NeedOrGreedRoll& roll) {
        Amounts amounts;
        for (const LootData& gear : roll.Greed)
            amounts.push_back(gear._amount);
        return amounts;
    }

    EquipmentData* Charm = Catalogue.Get<EquipmentData>("amber-charm");
};

TEST_F(NeedOrGreedRollTest, FightersWhoNeedItComeFirstAndNobodyWinsTwice) {
    const int needy = int(Account->UserAccount()->UnlockedCharacters().size()) - 1;
    EXPECT_EQ(Winners(Roll(2, {Hero("odo"), Hero("aurelia"), Hero("durgan")})), (std::multiset<std::string>{"durgan", "odo"}));

    const NeedOrGreedRoll roll = Roll(needy + 2, {Hero("odo")});
    EXPECT_EQ(roll.Won.at(0).WinnerOfThisLoot, Hero("odo"));
    EXPECT_EQ(int(roll.Need().size()), needy);
    EXPECT_EQ(ForSale(roll), (Amounts{1, 1}));
    for (const EquipInfoToShow& info : roll.Won) {
        const std::set losers(info.OtherEligChrs.begin(), info.OtherEligChrs.end());
        EXPECT_EQ(losers.size(), 3u);
        EXPECT_FALSE(losers.contains(info.WinnerOfThisLoot) || losers.contains(Hero("aurelia")));
    }
}

TEST_F(NeedOrGreedRollTest, HeapsOfAKindAreSoldTogether) {
    const NeedOrGreedRoll roll = Roll(INT_MAX, {});
    EXPECT_EQ(ForSale(roll), Amounts{INT_MAX - int(roll.Won.size())});
}
