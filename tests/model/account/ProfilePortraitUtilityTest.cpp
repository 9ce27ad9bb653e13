/*
 * Checks which portraits and titles an account has unlocked, and which icon stands in when an id
 * names no portrait. Free portraits come from the records, owned ones from the account's
 * inventory.
 */
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "tests/model/RulesTest.h"

TEST(ProfilePortraitUtilityTest, PortraitsAreFreeOrOwned) {
    // A plain TEST has no fixture, so this one is made by hand. TestBody is pure virtual in
    // testing::Test and must be defined before an object can exist.
    struct World : RulesTest {
        World()
            : RulesTest(R"([
            {"GlobalsData": "globals", "_globalAssetsData": "assets"}, {"GlobalsAssetsData": "assets", "_defaultProfileIcon": "icons/anyone"},
            {"ProfilePortraitData": "free", "_unlockedByDefault": true}, {"ProfilePortraitData": "sold"},
            {"ProfilePortraitData": "owned", "_iconAsset": "icons/owl"}, {"ProfileTitleData": "title"}])") {}
        void TestBody() override {}
    } world;
    UserAccount account;
    account.ProfilePortraits.Edit().Items["owned"] = 1;
    // An entry with a count of 0 is not ownership.
    account.ProfilePortraits.Edit().Items["sold"] = 0;
    EXPECT_EQ(ProfilePortraitUtility::GetUnlockedProfilePortraits(account),
              (std::vector{world.Get<ProfilePortraitData>("free"), world.Get<ProfilePortraitData>("owned")}));
    EXPECT_FALSE(ProfilePortraitUtility::IsProfilePortraitUnlocked(account, nullptr));
    EXPECT_TRUE(ProfilePortraitUtility::GetUnlockedProfileTitles(account).empty());

    // An empty id, an id of another record type and an unknown id all fall back to the default
    // icon.
    for (auto [id, icon] :
         {std::pair("owned", "icons/owl"), {"", "icons/anyone"}, {"title", "icons/anyone"}, {"nobody", "icons/anyone"}})
        EXPECT_EQ(ProfilePortraitUtility::GetProfilePortraitAsset(id).Path, icon) << id;
}
