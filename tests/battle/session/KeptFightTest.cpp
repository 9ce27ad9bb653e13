/*
 * Checks what becomes of a battle result that is kept on the device until the server has taken it.
 * The fixture signs in an account and fills one result; the tests keep it, or write damaged text
 * in its place, and then claim it. A claim posts the result again, and an answer of 200 or 409
 * ends the matter, while 503 and ASK_AGAIN leave it for the next claim. The three tests cover that
 * repetition, two claims at the same time, and text that can't be read.
 */
#include "battle/session/KeptFight.h"
#include "account/AccountManager.h"
#include "engine/device/Preferences.h"
#include "engine/http/Http.h"
#include "model/net/BattleResult.h"
#include "model/net/ErrorDetails.h"
#include "net/HttpManager.h"
#include "tests/content/GameRecords.h"
#include "tests/net/NetTest.h"

struct KeptFightTest : NetTest {
    KeptFightTest() {
        Accounts.Initialize();
        ServiceLocator::Get<HttpManager>()->Initialize();
        auto account = std::make_shared<UserAccount>();
        account->Id = "me";
        Accounts.UpdateUserAccount(account, true);
        Fight.BattleId = "toll-bridge";
        Fight.Id = "fight";
    }

    const GameRecords Records;
    AccountManager& Accounts = *ServiceLocator::Get<AccountManager>();
    BattleResult Fight;
};

TEST_F(KeptFightTest, ItStaysUntilTheServerHasDecided) {
    Reply.Body = "null";
    // Makes one claim under the given answer and tells whether it posted the result. Earlier calls
    // are taken out first, so the count at the end belongs to this claim alone. If the claim is
    // still open, the retry box is closed so that it can end.
    auto reports = [&](int status) {
        Server.TakeCalls();
        Server.Set({.What = status == 200 ? Fault::None : Fault::Refused, .Path = "/api/battle/", .Status = status});
        auto claim = KeptFight::Claim();
        RunUntil([&] { return claim.IsDone() || Robot::Find("NetworkRetryPanel/_closeButton"); });
        Robot::Settle();
        if (!claim.IsDone())
            Robot::Tap("NetworkRetryPanel/_closeButton");
        Await(std::move(claim));
        EXPECT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
        Robot::Settle();  // the box is gone before the next call may need it
        return std::ranges::count(Server.TakeCalls(), "POST /api/battle/battlecomplete") > 0;
    };
    for (int decision : {200, 409}) {
        KeptFight::Keep(Fight);
        for (int status : {503, ASK_AGAIN, decision})
            EXPECT_TRUE(reports(status)) << status;
        EXPECT_FALSE(reports(200)) << decision;
    }
    TookError("HTTP Error");
}

TEST_F(KeptFightTest, ReportedTwiceAtOnceItIsHandedOverOnce) {
    Reply.Body = R"({"Loot": []})";
    Server.Set({.What = Fault::Refused, .Path = "/api/auth/login/", .Status = 503});
    int handedOver = 0;
    Accounts.OnBattleComplete.AddListener([&] { handedOver++; });
    KeptFight::Keep(Fight);
    // Both claims are started before either is awaited, so they overlap.
    auto first = KeptFight::Claim(), second = KeptFight::Claim();
    EXPECT_TRUE(Await(std::move(first)) && Await(std::move(second)));
    EXPECT_EQ(Requests, 2);
    EXPECT_EQ(Sent.CallId, "fight") << "so the server knows it again";
    EXPECT_EQ(handedOver, 1);
    ForgetComplaints();
}

TEST_F(KeptFightTest, ADamagedOneIsForgotten) {
    for (const char* damaged : {"{", "[]"}) {
        // The key ends with the id of the signed-in account. The first text is broken JSON, the
        // second is valid but an array.
        Preferences::SetString("KeptRun of me", damaged);
        EXPECT_TRUE(Await(KeptFight::Claim())) << damaged;
        EXPECT_FALSE(Preferences::Has("KeptRun of me")) << damaged;
    }
    ForgetComplaints();
}
