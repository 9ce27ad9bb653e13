/*
 * Keeps one battle result for a signed-in account and claims it again and again under different
 * answers from the server. The result has to be posted on each claim up to and including the one
 * answered with 200 or 409, and no more after that.
 */
#include "battle/session/KeptRun.h"
#include "account/AccountManager.h"
#include "engine/http/Http.h"
#include "model/net/BattleResult.h"
#include "model/net/ErrorDetails.h"
#include "net/HttpManager.h"
#include "tests/content/GameRecords.h"
#include "tests/net/NetTest.h"

struct KeptRunTest : NetTest {};

TEST_F(KeptRunTest, ItStaysUntilTheServerHasDecided) {
    const GameRecords records;
    ServiceLocator::Get<AccountManager>()->Initialize();
    ServiceLocator::Get<HttpManager>()->Initialize();
    auto account = std::make_shared<UserAccount>();
    account->Id = "me";
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(account, true);
    BattleResult run;
    run.BattleId = "toll-bridge";
    Reply.Body = "null";
    // Tells whether one claim under this answer posted the result. Taking the calls beforehand
    // empties the record, so a post of the previous claim can't be counted here.
    auto reports = [&](int status) {
        Server.TakeCalls();
        Server.Set({.What = status == 200 ? Fault::None : Fault::Refused, .Path = "/api/battle/", .Status = status});
        auto claim = KeptRun::Claim();
        RunUntil([&] { return claim.IsDone() || Robot::Find("NetworkRetryPanel/_closeButton"); });
        Robot::Settle();
        if (!claim.IsDone())
            Robot::Tap("NetworkRetryPanel/_closeButton");
        Await(std::move(claim));
        EXPECT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
        Robot::Settle();  // the box is gone before the next call may need it
        return std::ranges::count(Server.TakeCalls(), "POST /api/battle/battlecomplete") > 0;
    };
    // Each round keeps the result afresh, because the round before ended with it gone. The last
    // claim gets a 200, so a missing post can't be blamed on a refusal.
    for (int decision : {200, 409}) {
        KeptRun::Keep(run);
        for (int status : {503, ASK_AGAIN, decision})
            EXPECT_TRUE(reports(status)) << status;
        EXPECT_FALSE(reports(200)) << decision;
    }
    TookError("HTTP Error");
}
