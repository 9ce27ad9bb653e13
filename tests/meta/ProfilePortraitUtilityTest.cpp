/*
 * Builds a tiny set of records from JSON and checks against it which portraits and titles an
 * account may use, and which icon a portrait id leads to.
 */
#include "meta/rules/ProfilePortraitUtility.h"
#include "meta/rules/ProfilePortraitData.h"
#include "meta/rules/ProfileTitleData.h"
#include "model/GlobalsAssetsData.h"
#include "model/GlobalsData.h"
#include "model/UserAccount.h"
#include "model/UserInventory.h"
#include "tests/model/RulesTest.h"

TEST(ProfilePortraitUtilityTest, PortraitsAreFreeOrOwned) {
    struct World : RulesTest {
        World()
            : RulesTest(R"([
            {"GlobalsData": "globals", "_globalAssetsData": "assets"}, {"GlobalsAssetsData": "assets", "_defaultProfileIcon": "icons/anyone"},
            {"ProfilePortraitData": "free", "_unlockedByDefault": true}, {"ProfilePortraitData": "sold"},
            {"ProfilePortraitData": "owned", "_iconAsset": "icons/owl"}, {"ProfileTitleData": "title"}])") {}
        // gtest leaves the body abstract; an empty one lets World be created as a local variable.
        void TestBody() override {}
    } world;
    UserAccount account;
    account.ProfilePortraits.Edit().Items["owned"] = 1;
    // A count of 0 is no ownership, so "sold" has to stay out of the list although its key exists.
    account.ProfilePortraits.Edit().Items["sold"] = 0;
    EXPECT_EQ(ProfilePortraitUtility::GetUnlockedProfilePortraits(account),
              (std::vector{world.Get<ProfilePortraitData>("free"), world.Get<ProfilePortraitData>("owned")}));
    EXPECT_FALSE(ProfilePortraitUtility::IsProfilePortraitUnlocked(account, nullptr));
    EXPECT_TRUE(ProfilePortraitUtility::GetUnlockedProfileTitles(account).empty());

    // An empty id, the id of a title and an unknown id fall back to the default icon of the
    // globals.
    for (auto [id, icon] :
         {std::pair("owned", "icons/owl"), {"", "icons/anyone"}, {"title", "icons/anyone"}, {"nobody", "icons/anyone"}})
        EXPECT_EQ(ProfilePortraitUtility::GetProfilePortraitAsset(id).Path, icon) << id;
    EXPECT_TRUE(TookError("No data for guid nobody"));
}
