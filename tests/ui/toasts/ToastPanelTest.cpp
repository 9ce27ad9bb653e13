#include "ui/toasts/ToastPanel.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementData.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/toasts/ToastBasic.h"

using Texts = std::vector<std::string>;

/// With four dailies, called 0 to 3, that each want 20 battles.
struct ToastPanelTest : AdvancedScreenTest {
    ToastPanelTest() {
        for (int i = 0; i < 4; i++) {
            Dailies[size_t(i)]->_title = std::to_string(i);
            Dailies[size_t(i)]->_toastType = AchievmentToastDisplayType::ShowOnCompleteAndAnyProgress;
            Dailies[size_t(i)]->_goals.resize(1);
            Dailies[size_t(i)]->_goals[0]._calculationType = AchievementCalculationType::WinBattle;
            Dailies[size_t(i)]->_goals[0]._battleAmount = 20;
            Reach(i, 0);
        }
        Toasts = Make({"ToastPanel"})->Open<ToastPanel>();
    }
    void Reach(int daily, int progress, AchievementState state = AchievementState::InProgress) {
        Change([&](UserAccount& account) {
            const std::string& id = Dailies.at(size_t(daily))->_guid;
            Achievement& record = account.AchievementInfo.Edit().Achievements[id];
            record.AchievementId = id;
            record.Progress = {progress};
            record.State = state;
        });
    }
    /// The newest first: "title count".
    Texts Shown(float after) const {
        Robot::Run(after);
        Texts shown;
        for (const Ref<ToastBasic>& toast : Toasts->GetActiveToasts()) {
            std::string& line = shown.emplace_back();
            for (const Text* text : toast->Owner().GetAllInChildren<Text>())
                if (text->Owner().Name() == "_text" || text->Owner().Name() == "_progressText")
                    line += text->Value();
        }
        return shown;
    }
    static std::string Progress(int daily, int progress) { return Format("{0}<size=150%>{1}</size>/20", daily, progress); }

    std::vector<AchievementData*> Dailies = AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily);
    ToastPanel* Toasts;
};

TEST_F(ToastPanelTest, ThreeOfAKindStackTheFurthestFirstAndKindsNeverMix) {
    for (int daily = 0; daily < 4; daily++)
        Reach(daily, daily + 1);
    Reach(3, 9);
    EXPECT_EQ(Shown(0.1f), Texts{Progress(3, 9)});
    EXPECT_EQ(Shown(2.5f), (Texts{Progress(1, 2), Progress(2, 3), Progress(3, 9)}));
    Toasts->QueueGenericToast("last");
    Reach(3, 9, AchievementState::ReadyToCollect);
    EXPECT_EQ(Shown(1.6f), Texts{Progress(1, 2)});
    EXPECT_EQ(Shown(1), Texts{"3"});
    EXPECT_EQ(Shown(3.3f), Texts{Progress(0, 1)});
    EXPECT_EQ(Shown(3.3f), Texts{"last"});
    EXPECT_EQ(Shown(3.3f), Texts{});
    EXPECT_EQ(Toasts->Owner().Children().size(), 5u);
}

TEST_F(ToastPanelTest, WhatWasClaimedMeanwhileIsNotCalledReady) {
    for (int daily : {1, 2})
        Reach(daily, 20, AchievementState::ReadyToCollect);
    EXPECT_EQ(Shown(0.1f), Texts{"1"});
    Reach(2, 20, AchievementState::Claimed);
    EXPECT_EQ(Shown(1), Texts{"1"});
    EXPECT_EQ(Shown(3.3f), Texts{});
}

TEST_F(ToastPanelTest, WhatIsToldIsTrueWhenItIsShown) {
    using enum AchievementState;
    Dailies[3]->_toastType = AchievmentToastDisplayType::ShowOnCompleteAndSpecifiedProgress;
    Dailies[3]->_toastAtProgressThresholds = {5};
    Reach(0, 19);
    Reach(0, 20, ReadyToCollect);
    EXPECT_EQ(Shown(0.1f), Texts{"0"});
    for (int daily : {1, 2, 3})
        Reach(daily, 5);
    Reach(1, 0);
    Reach(2, 20, Claimed);
    Reach(3, 7);
    EXPECT_EQ(Shown(3.3f), Texts{Progress(3, 7)});
    EXPECT_EQ(Shown(3.3f), Texts{});
}

TEST_F(ToastPanelTest, WhatIsClaimedOrGoesOnUnderAScreenIsNotToldAsItWas) {
    Object& screen = ShowElement("<Box class=\"ToastPause\"/>");
    auto seeBelow = [&](const std::function<void()>& change) {
        screen.SetActive(false);
        Robot::Run(1.5f);
        screen.SetActive(true);
        Robot::Run(0.1f);
        change();
        screen.SetActive(false);
        return Shown(0.1f);
    };
    for (int daily : {1, 2})
        Reach(daily, 20, AchievementState::ReadyToCollect);
    EXPECT_EQ(seeBelow([&] { Reach(1, 20, AchievementState::Claimed); }), Texts{"2"});
    Robot::Run(3.5f);
    Reach(0, 3);
    EXPECT_EQ(seeBelow([&] { Reach(0, 4); }), Texts{Progress(0, 4)});
}

TEST_F(ToastPanelTest, OnlyWhatIsWorthTellingIsTold) {
    Dailies[0]->_toastType = AchievmentToastDisplayType::ShowOnCompleteAndSpecifiedProgress;
    Dailies[0]->_toastAtProgressThresholds = {5, 10};
    for (auto [progress, isTold] : {std::pair{3, false}, {5, true}, {9, false}, {12, true}}) {
        Reach(0, progress);
        EXPECT_EQ(Shown(0.1f).size(), isTold) << progress;
        Robot::Run(3.5f);
    }
    Dailies[1]->_toastType = AchievmentToastDisplayType::DontShow;
    Reach(1, 20, AchievementState::ReadyToCollect);
    Reach(2, 0, AchievementState::Claimed);
    Change([](UserAccount& account) { account.FeatureUnlocks.Edit() = {}; });
    Reach(3, 1);
    EXPECT_EQ(Shown(0.1f), Texts{});
}

TEST_F(ToastPanelTest, WhatIsCelebratedIsNotCovered) {
    Object& celebration = ShowElement("<Box class=\"ToastPause\"/>");
    Toasts->QueueGenericToast("first");
    Toasts->QueueGenericToast("second");
    EXPECT_EQ(Shown(2), Texts{});
    celebration.SetActive(false);
    Toasts->ToastsEnabled = false;
    EXPECT_EQ(Shown(2), Texts{});
    Toasts->ToastsEnabled = true;
    EXPECT_EQ(Shown(0.5f), Texts{});
    EXPECT_EQ(Shown(0.4f), Texts{"first"});
    EXPECT_EQ(Shown(0.7f), (Texts{"second", "first"}));

    celebration.SetActive(true);
    EXPECT_EQ(Shown(10), (Texts{"second", "first"}));
    EXPECT_FALSE(Toasts->GetActiveToasts().back()->Owner().Get<Widget>()->Visible());
    celebration.SetActive(false);
    EXPECT_EQ(Shown(0.1f), (Texts{"second", "first"}));
    EXPECT_TRUE(Toasts->GetActiveToasts().back()->Owner().Get<Widget>()->Visible());
    EXPECT_EQ(Shown(3.3f), Texts{});
}

TEST_F(ToastPanelTest, WhileItIsClosedToastsWaitAndNoneTakesATouch) {
    Toasts->Close(false);
    Toasts->QueueGenericToast("early");
    EXPECT_EQ(Shown(1), Texts{});
    ToastPanel::ShowGenericToast("late");
    EXPECT_EQ(Shown(1), (Texts{"late", "early"}));
    EXPECT_FALSE(Robot::CanTap("ToastPanel/_clip"));
}
