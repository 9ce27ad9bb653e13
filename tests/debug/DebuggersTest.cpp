/*
 * Checks two debugging aids: how long VisualDebugger keeps its shapes, and how ScopeDebugger
 * reports an ID given back twice. The shape test switches the platform and advances frames by
 * hand.
 */
#include "debug/ScopeDebugger.h"
#include "engine/device/Device.h"
#include "services/VisualDebugger.h"
#include "tests/ui/ScreenTest.h"

struct DebuggersTest : ScreenTest {
    // Stands in for the renderer by firing the post-render event with an empty collection. Asking
    // counts as drawing, so a second call in the same frame finds nothing.
    static bool DrawsSomething() {
        World::Shapes shapes;
        World::OnPostRender.Invoke(shapes);
        return !shapes.Triangles.empty();
    }
};

TEST_F(DebuggersTest, AShapeIsDrawnOnceAtLeastAndKeptOnlyInTheEditor) {
    Time::SetNow(1000);  // single precision rounds the times of some of these frames up, of others down
    Device::SetPlatform(Device::PlatformKind::Android);
    VisualDebugger::AddSphere({1, 0, 0, 1}, Vec3(0), 1, 9);
    Device::SetPlatform(Device::PlatformKind::Editor);
    EXPECT_FALSE(DrawsSomething());
    for (int frame = 0; frame < 4; frame++) {
        VisualDebugger::AddLine({1, 0, 0, 1}, Vec3(0), Vec3(1), 0);
        Frame::Run(0.1);
        EXPECT_TRUE(DrawsSomething());
        EXPECT_FALSE(DrawsSomething());
    }

    VisualDebugger::AddLine({1, 0, 0, 1}, Vec3(0), Vec3(1), 0);
    Frame::Run(0.1);
    Frame::Run(0.1);
    EXPECT_FALSE(DrawsSomething()) << "undrawn shapes don't pile up";
}

TEST_F(DebuggersTest, AListGivenBackTwiceIsReportedWithBothTimes) {
    ScopeDebugger scopes;
    const auto list = std::make_shared<int>();
    scopes.RegisterReference(list, 7);
    // The empty reference under the same ID must not replace the list: the last check still finds
    // the list in the second error.
    scopes.RegisterReference({}, 7);
    scopes.DeregisterReference(7);
    EXPECT_TRUE(scopes.Errors().empty());
    scopes.DeregisterReference(7);
    EXPECT_TRUE(TookError("FilterableScope with ID 7 was Disposed more than once!"));
    ASSERT_EQ(scopes.Errors().size(), 2u);
    EXPECT_EQ(scopes.Errors()[1].Reference.lock(), list);
}
