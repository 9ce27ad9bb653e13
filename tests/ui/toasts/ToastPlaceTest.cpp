#include "ui/toasts/ToastPlace.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/toasts/ToastBasic.h"
#include "ui/toasts/ToastPanel.h"

using ToastPlaceTest = AdvancedScreenTest;

TEST_F(ToastPlaceTest, OverScreensAndBoxesTheyRiseOnlyWhereTheTopOneHasAPlace) {
    UIManager* ui = Make({"ManageCharactersPanel", "ModInventoryPanel", "MessageBoxPanel", "ToastPanel"});
    auto* toasts = ui->Open<ToastPanel>();
    auto rise = [&] {
        Robot::Run(4);
        toasts->QueueGenericToast("Supper!");
        Robot::Run(1);
        return std::ranges::any_of(toasts->GetActiveToasts(),
                                   [](auto& toast) { return toast->Owner().template Get<Widget>()->Visible(); });
    };
    EXPECT_TRUE(rise());
    ui->Open<ManageCharactersPanel>();
    EXPECT_TRUE(TookError("outside of home state"));
    EXPECT_TRUE(rise());
    Robot::Tap("_abilityPanelButton");
    EXPECT_FALSE(rise()) << "over a view";
    Robot::Tap("_abilityDetailsInfoPanel/_closeButton");
    EXPECT_TRUE(rise());
    Robot::Tap("_fullScreenRosterButton");
    EXPECT_FALSE(rise()) << "over the whole roster";
    Robot::Tap("_fullScreenRosterClose");
    EXPECT_TRUE(rise());
    MessageBoxPanel::ShowMessageBox("Supper", "Who cooks?");
    EXPECT_FALSE(rise()) << "over a box";
    Robot::Tap("MessageBoxPanel/_okButton");
    EXPECT_TRUE(rise());
    ui->Open<ModInventoryPanel>();
    EXPECT_FALSE(rise()) << "over a screen without a place";
    ui->Close<ModInventoryPanel>(false);
    EXPECT_TRUE(rise());
}

TEST_F(ToastPlaceTest, WhereOnlyOneFitsTheOthersWait) {
    auto* toasts = Make({"ToastPanel"})->Open<ToastPanel>();
    auto shown = [&](float after) {
        Robot::Run(after);
        std::string texts;
        for (const Ref<ToastBasic>& toast : toasts->GetActiveToasts())
            if (const auto* widget = toast->Owner().Get<Widget>(); widget->Visible())
                texts += toast->Owner().GetAllInChildren<Text>().front()->Value() + Format(" at {0}; ", widget->Offset().y);
        return texts;
    };
    toasts->QueueGenericToast("Soup");
    toasts->QueueGenericToast("Fish");
    const std::string both = shown(1.2f);
    EXPECT_TRUE(both.starts_with("Fish at 70; Soup at ")) << both;
    Object& place = ShowElement("<Box class=\"ToastPlace\" size=\"640 200\"/>");
    toasts->QueueGenericToast("Cake");
    EXPECT_EQ(shown(1), "Fish at 70; ");
    EXPECT_EQ(shown(2.2f), "Soup at 70; ") << "with the time that it had left";
    EXPECT_EQ(shown(2.5f), "Cake at 70; ");
    toasts->QueueGenericToast("Cheese");
    place.SetActive(false);
    EXPECT_TRUE(shown(0.5f).starts_with("Cheese at 70; Cake at ")) << both;
}
