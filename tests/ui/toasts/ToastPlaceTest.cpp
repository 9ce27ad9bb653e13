#include "ui/toasts/ToastPlace.h"
#include "meta/home/HomePanel_MQBubble.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/toasts/ToastBasic.h"
#include "ui/toasts/ToastPanel.h"

using ToastPlaceTest = AdvancedScreenTest;

TEST_F(ToastPlaceTest, ToastsRiseBesideTheQuestBubble) {
    UIManager* ui = Make({"HomePanel_MQBubble", "ToastPanel"});
    auto* toasts = ui->Open<ToastPanel>();
    auto left = [&] {
        toasts->QueueGenericToast("Supper!");
        Robot::Run(1);
        return toasts->GetActiveToasts().front()->Owner().Get<Widget>()->Place().X;
    };
    const float usual = left();
    ui->Open<HomePanel_MQBubble>();
    const Rect bubble = Robot::At("HomePanel_MQBubble/_nextQuestButton").Owner().Parent()->Get<Widget>()->Place();
    EXPECT_GE(left(), bubble.X + bubble.Width);
    ui->Close<HomePanel_MQBubble>(false);
    EXPECT_EQ(left(), usual);
}
