#include "ui/goals/ClientAchievementUtility.h"
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/Screens.h"

/// Every way that a case needs leads into `Went`.
struct ClientAchievementUtilityTest : AdvancedScreenTest {
    ClientAchievementUtilityTest() { Make({"AchievementPanel", "MessageBoxPanel"}); }
    ~ClientAchievementUtilityTest() override {
        for (const Action& restore : _restore)
            restore();
    }
    template <class... Args> void Lead(Screens::Way<Args...>& way, std::type_identity_t<std::function<void(Args...)>> open) {
        _restore.insert(_restore.begin(), [&way, before = std::exchange(way.Open, open)] { way.Open = before; });
    }
    const AchievementData* With(const std::string& goal) {
        const std::string text = R"([{"AchievementData": "tried", "_goals": [{"_calculationType": )" + goal + "}]}]";
        _tried = std::move(ReadRecords("test.json", text, StaticData::_classTable).at(0));
        return static_cast<AchievementData*>(_tried.get());
    }
    std::string Follow(const std::string& goal) {
        Went = "";
        ClientAchievementUtility::AchievementDeepLink(With(goal));
        if (Robot::Settle() && Robot::CanTap("_okButton")) {
            Went += TextAt("MessageBoxPanel/_header");
            Robot::Tap("_okButton");
            Robot::Settle();
        }
        return Went;
    }

    std::string Went;
    std::vector<Action> _restore;
    std::unique_ptr<VirtualRecord> _tried;
};

TEST_F(ClientAchievementUtilityTest, AGoalLeadsToWhereItIsFurtheredOrSaysWhyNot) {
    Lead(Screens::CampaignBattle, [this](const BattleData* battle) { Went = battle ? battle->_guid : "no battle"; });
    Lead(Screens::CampaignMap, [this](const CampaignData* campaign) {
        Went = "map";
        EXPECT_TRUE(campaign);
    });
    Lead(Screens::ManageCharacters, [this] { Went = "heroes"; });
    Lead(Screens::Store, [this] { Went = "store"; });
    const std::pair<const char*, const char*> cases[] = {
        {R"("WinBattle", "_validBattles": ["eel-market", "toll-bridge"])", "eel-market"},
        {R"("WinBattle", "_validWorlds": ["the-barrows"])", "corpse-road"},
        {R"("DefeatEnemies", "_validUnits": [{"_unit": "hexer"}, {"_unit": "pew-troll"}])", "drowned-chapel"},
        {R"("DefeatEnemies", "_validUnits": [{"_unit": "director"}])", "no battle"},
        {R"("WorldStarsAchieved")", "World Locked"},
        {R"("UseAbility", "_validAbilities": ["wake-the-thorn"])", "Ability Locked"},
        {R"("UseAbility")", "toll-bridge"},
        {R"("WeaponDungeonAttempts")", "map"},
        {R"("CharacterTierUp")", "heroes"},  // Odo has the shards
        {R"("FuseMod")", "heroes"},
        {R"("SpendCurrency", "_currencies": ["gold"])", "store"},
        {R"("LeaderboardClaims")", "Leaderboard Not Found"},
        {R"("LoginOncePerDay")", ""},
    };
    for (auto [goal, where] : cases)
        EXPECT_EQ(Follow(goal), where) << goal;

    Change([](UserAccount& account) { account.FeatureUnlocks.Edit() = {}; });
    EXPECT_EQ(Follow(R"("FuseMod")"), "Feature Not Unlocked!");
    EXPECT_EQ(Follow(R"("AttemptBattle", "_validBattleType": "WeaponDungeon")"), "Feature Locked");
}

TEST_F(ClientAchievementUtilityTest, ThereIsNoGoButtonWithoutAPlaceToGoToLockedOrNot) {
    auto canGo = [this](const std::string& goal) { return ClientAchievementUtility::CanDisplayGoButton(With(goal)); };
    Change([](UserAccount& account) { account.FeatureUnlocks.Edit() = {}; });
    Lead(Screens::Expeditions, nullptr);
    Lead(Screens::Challenges, [] {});
    EXPECT_TRUE(canGo(R"("ChallengeAttempts")"));
    EXPECT_FALSE(canGo(R"("ExpeditionStarted")"));
    EXPECT_FALSE(canGo(R"("LoginOncePerDay")"));
}
