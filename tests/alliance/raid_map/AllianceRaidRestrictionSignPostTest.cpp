#include "alliance/raid_map/AllianceRaidRestrictionSignPost.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Pattern.h"
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"

struct AllianceRaidRestrictionSignPostTest : ScreenTest {
    AllianceRaidRestrictionSignPostTest() {
        Content::UseFolder(Content::FolderBesideProgram());
        EXPECT_TRUE(Gl::Start());
        Gl::SetStarted(true);  // as in a window, where no frame waits for a picture
    }
    ~AllianceRaidRestrictionSignPostTest() override {
        Gl::SetStarted(false);
        Content::Shutdown();
    }
};

TEST_F(AllianceRaidRestrictionSignPostTest, ShowsAPictureThatNobodyElseHolds) {
    auto* post = Templates::Instantiate("RaidSignPost", nullptr)->Get<AllianceRaidRestrictionSignPost>();
    post->Init({"icons/reed"}, true, 0.5f);
    const Sprite& picture = *post->Owner().GetInChildren<Sprite>();
    EXPECT_TRUE(RunFramesUntil([&] { return picture.WorldBounds().Size() != Vec3(0); }));
}
