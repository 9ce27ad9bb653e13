#include "engine/device/CrashService.h"
#include "engine/device/Notifications.h"
#include "engine/device/Publisher.h"
#include "engine/device/SignIn.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

struct Shop : StoreListener {
    void OnInitializeFailed(InitializationFailureReason reason) override {
        Heard += "init " + *NamesOf(reason).NameOf(int(reason)) + "; ";
    }
    PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) override {
        Heard += "paid " + product.Id + "; ";
        Last = product;
        return Answer;
    }
    void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) override {
        Heard += product.Id + " " + *NamesOf(reason).NameOf(int(reason)) + "; ";
    }
    void OnInitialized() override { Heard += "open; "; }

    std::string After(double seconds = 0.02) {
        Frame::Run(seconds);
        return std::exchange(Heard, {});
    }

    std::string Heard;
    StoreProduct Last;
    PurchaseProcessingResult Answer = PurchaseProcessingResult::Pending;
};

TEST(Purchases, DeliversUntilConfirmed) {
    std::vector<StoreProduct> catalogue{{.Id = "gems", .LocalizedPrice = 4.99}, {.Id = "pass"}};
    {
        Shop shop;
        Purchases::Initialize(catalogue, &shop);
        EXPECT_EQ(shop.Heard, "");
        EXPECT_EQ(Purchases::Find("gems"), nullptr);
        EXPECT_EQ(shop.After(), "open; ");
        ASSERT_NE(Purchases::Find("gems"), nullptr);
        Purchases::Buy("gems");
        EXPECT_EQ(shop.After(), "paid gems; ");
        Purchases::Buy("gems");
        Purchases::Buy("nothing");
        EXPECT_EQ(shop.After(), "gems ExistingPurchasePending; nothing ProductUnavailable; ");
    }
    Purchases::DeliverAgain();  // nobody listens: it waits
    Shop next;
    Purchases::Initialize(catalogue, &next);
    EXPECT_EQ(next.After(), "open; paid gems; ");
    Purchases::Confirm(next.Last);
    Purchases::DeliverAgain();
    EXPECT_EQ(next.After(), "");

    next.Answer = PurchaseProcessingResult::Complete;
    Purchases::Local.Delay = 1;
    Purchases::Buy("pass");
    EXPECT_EQ(next.After(0.5), "");
    EXPECT_EQ(next.After(0.6), "paid pass; ");
    EXPECT_TRUE(Purchases::Unfinished().empty());
    Purchases::Local.Refuses = true;
    Purchases::Buy("pass");
    EXPECT_EQ(next.After(1.1), "pass PaymentDeclined; ");
}

TEST(SignIn, IsNotAvailableOnADesktop) {
    auto answer = SignIn::GooglePlay::Authenticate();
    EXPECT_FALSE(answer.IsDone());
    Frame::Run(0.02);
    ASSERT_TRUE(answer.IsDone());
    EXPECT_FALSE(answer.await_resume().Success);
    SignIn::LocalGooglePlay.Refuses = false;
    answer = SignIn::GooglePlay::Authenticate();
    Frame::Run(0.02);
    EXPECT_EQ(answer.await_resume().Token, "local-token");
}

static Task<> Break() {
    co_await NextFrame();
    throw std::runtime_error("it broke");
}

TEST(CrashService, ReportsWhatNobodyCaught) {
    CrashService::ReportUnhandledExceptions(true);
    CrashService::SetAttachments([](const ErrorReport& report) -> std::vector<ErrorAttachment> {
        if (report.IsCrash)
            throw std::runtime_error("no state");
        return {{"in battle", "GameState"}};
    });
    Start(Break());
    Frame::Run(0.02);
    EXPECT_TRUE(TookError("it broke"));
    CrashService::Send({.Error = "fell over", .IsCrash = true});
    ASSERT_EQ(CrashService::Sent.size(), 2u);
    EXPECT_NE(CrashService::Sent[0].Report.Error.find("it broke"), std::string::npos);
    EXPECT_EQ(CrashService::Sent[0].Attachments.at(0).FileName, "GameState");
    EXPECT_TRUE(CrashService::Sent[1].Attachments.empty());
}

TEST(Notifications, ShownAndScheduledOnesAreApart) {
    Clock::Set(1000);
    Notifications::Schedule({.Title = "past", .Time = 900});
    Notifications::Schedule({.Title = "later", .Time = 5000});
    Notifications::DismissAllDisplayed();
    ASSERT_EQ(Notifications::Local.Known.size(), 1u);
    EXPECT_EQ(Notifications::Local.Known[0].Title, "later");
    Notifications::CancelAllScheduled();
    EXPECT_TRUE(Notifications::Local.Known.empty());
}

TEST(Consent, IsAskedForOnce) {
    auto ask = [] {
        auto shown = Consent::MustBeShown("12", false);
        Frame::Run(0.02);
        return shown.await_resume();
    };
    EXPECT_TRUE(ask());
    Consent::Accepted(true, true, 12);
    EXPECT_FALSE(ask());
}
