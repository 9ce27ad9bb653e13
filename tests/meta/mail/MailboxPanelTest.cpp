/*
 * Tests the mailbox against a server whose inbox each test writes itself. Letters go into the
 * server's account, the client refreshes, and the screen is then compared with the purse, so that
 * what is shown and what is paid can't drift apart. Faults set on the servers make replies slow,
 * lost or refused in the middle of a claim. A claim has to pay once whatever becomes of its reply.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "meta/mail/MailHeader.h"
#include "model/account/MailBox.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

static constexpr const char* CLAIM = "/api/mail/claimmail";

/// At home, with letters of which the first is the newest.
struct MailboxPanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    // Zero means absent: no gift for `Gold`, no expiry for `LastsSeconds`. A negative time makes a
    // letter that has already expired.
    struct Letter {
        std::string Guid;
        int Gold = 0;
        double LastsSeconds = 0;
    };
    void Receive(const std::vector<Letter>& letters) {
        ChangeOnServer(Account().Id, [&](UserAccount& account) {
            auto& inbox = account.MailBox.Edit().Inbox;
            // The inbox is replaced, not added to, so a test knows each letter in it.
            inbox.clear();
            for (const Letter& letter : letters) {
                auto mail = std::make_shared<MailMessage>();
                mail->Guid = letter.Guid;
                mail->Subject = letter.Guid;
                // Carries markup so that a test can see it come out as plain characters instead of
                // bold type.
                mail->SenderName = "<b>Somebody</b>";
                if (letter.Gold > 0)
                    mail->ItemsToClaim.emplace_back(LootType::Currency, letter.Gold, Gold());
                if (letter.LastsSeconds != 0)
                    mail->ExpirationDate = UnixTimeUtility::Now() + letter.LastsSeconds;
                inbox.push_back(mail);
            }
        });
        // The change was made on the server; the client knows of it after this refresh.
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    }
    static CurrencyData* Gold() { return Records().Globals()->_softCurrency; }
    static int Purse() { return ServiceLocator::Get<AccountManager>()->GetCurrencyAmount(Gold()); }
    static void Open() {
        Screens::Mail();
        Robot::Run(0.5f);
    }
    /// Subjects; "!" has a gift, "*" is new, and ">" is open.
    static std::string Shown() {
        std::string shown;
        for (const MailHeader* row : Robot::At("MailboxPanel").Owner().GetAllInChildren<MailHeader>()) {
            // Looks for a child by name among those the row has at the moment, and so reads the
            // marks from the screen rather than from the letter.
            auto has = [&](std::string_view part) {
                return std::ranges::any_of(row->Owner().GetAllInChildren<Widget>(),
                                           [&](const Widget* widget) { return widget->Owner().Name() == part; });
            };
            shown += Format("{0}{1}{2}{3} ", has("_selected") ? ">" : "", row->Mail()->Subject, has("_hasGiftGroup") ? "!" : "",
                            has("_newBadge") ? "*" : "");
        }
        return shown;
    }
    /// What the panel of rewards says, once it is there; then it is closed.
    static std::string TakeRewards() {
        if (!WaitFor("RewardPanel/_closeButton/Box"))
            return "no rewards";
        const std::string amount = TextAt("RewardPanel/_rewardAmount");
        // Tries again on each round, since the button may be there before it can be tapped, and
        // stops when the panel is gone.
        WaitUntil([] {
            if (Robot::CanTap("RewardPanel/_closeButton/Box"))
                Robot::Tap("RewardPanel/_closeButton/Box");
            return !Robot::Find("RewardPanel");
        });
        return amount;
    }
};

TEST_F(MailboxPanelTest, WhatTheScreenSaysIsWhatTheAccountGains) {
    // "gone" expired a second ago: it must be neither shown nor paid, though it carries 5 gold.
    Receive({{"gift", 70}, {"words"}, {"gone", 5, -1}, {"short", 30, 3600}, {"last", 200}});
    const int before = Purse();
    Open();
    EXPECT_EQ(Shown(), ">gift! words* short!* last!* ");
    EXPECT_EQ(TextAt("MailboxPanel/_fromSenderText"), "From: <b>Somebody</b>");

    const Ref<Button> claim = &Robot::At<Button>("MailboxPanel/_claimButton");
    // Clicked twice with no frame between, before the first claim can have been answered. The
    // purse must grow by 70 and not by 140.
    claim->OnPointerClick({});
    claim->OnPointerClick({});
    EXPECT_EQ(TakeRewards(), "70");
    EXPECT_EQ(Purse(), before + 70);
    EXPECT_EQ(Shown(), ">words short!* last!* ");

    // Deleting the open letter opens the next one, which thereby loses its mark as new.
    Robot::Tap("MailboxPanel/_deleteButton");
    ASSERT_TRUE(WaitUntil([] { return Shown() == ">short! last!* "; }));
    Robot::Tap("MailboxPanel/_claimAllButton");
    // 30 from "short" and 200 from "last"; with the 70 claimed before, the purse has grown by 300.
    EXPECT_EQ(TakeRewards(), "230");
    EXPECT_EQ(Purse(), before + 300);
    EXPECT_EQ(Shown(), "");
    EXPECT_TRUE(Robot::Find("_noMessagesText"));
    EXPECT_FALSE(Robot::Find("MailboxPanel/_claimAllButton"));
    Await(ServiceLocator::Get<AccountManager>()->GetMail());
    EXPECT_EQ(Account().MailBox->Inbox.size(), 1u) << "what came too late stays in the account";
}

TEST_F(MailboxPanelTest, ALateClaimPaysWhereverThePlayerIsByThen) {
    Receive({{"gift", 70}, {"words"}});
    const int before = Purse();
    Open();
    // Holds the reply back long enough for the player to read another letter and close the
    // mailbox.
    Servers.Set({.What = Fault::Slow, .Path = CLAIM, .Seconds = 60});
    Robot::Tap("MailboxPanel/_claimButton");
    MailHeader* words = Robot::At("MailboxPanel").Owner().GetAllInChildren<MailHeader>().back();
    words->OnTapped.Invoke(words);  // he reads on
    EXPECT_FALSE(Robot::At<Button>("MailboxPanel/_deleteButton").Interactable()) << "one thing at a time";
    Robot::Tap("MailboxPanel/_closeButton");
    Robot::Run(0.5f);
    // Lifts the delay while the mailbox is closed; the reward must appear and be paid even so.
    Servers.Set({});
    EXPECT_EQ(TakeRewards(), "70");
    EXPECT_EQ(Purse(), before + 70);
    Open();
    EXPECT_TRUE(Robot::At<Button>("MailboxPanel/_deleteButton").Interactable());
}

TEST_F(MailboxPanelTest, WhoGivesUpOnALostReplyHasHisGiftsAllTheSame) {
    Receive({{"gift", 70}, {"short", 30}, {"last", 200}});
    const int before = Purse();
    Open();
    // Claims while the line is cut, and gives up when asked to retry. An ASSERT in here leaves
    // just the lambda, so the test itself goes on after a failure.
    auto claimAndGiveUp = [&](const char* button) {
        Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
        Robot::Tap(button);
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
        Robot::Tap("NetworkRetryPanel/_closeButton");
        EXPECT_TRUE(WaitForBox().ends_with("The connection was lost."));
        Robot::Tap("MessageBoxPanel/_okButton");
        Robot::Run(0.5f);
        // Waits for the last request to end before the line is mended; one still under way could
        // otherwise get through and spoil the case.
        ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
        Servers.Set({});
    };
    claimAndGiveUp("MailboxPanel/_claimButton");
    // The claim is sent a second time after its reply was lost. It must report 70 again, but the
    // purse may grow by 70 only once.
    Robot::Tap("MailboxPanel/_claimButton");
    EXPECT_EQ(TakeRewards(), "70") << "he is told what he has got, and gets it once";
    EXPECT_EQ(Purse(), before + 70);

    claimAndGiveUp("MailboxPanel/_claimAllButton");
    EXPECT_EQ(Shown(), ">short! last!* ") << "he doesn't know it yet";
    Robot::Tap("MailboxPanel/_claimButton");
    // Claiming one letter is enough to settle both: the list empties and the purse stands at 70 +
    // 30 + 200 above its start.
    ASSERT_TRUE(WaitUntil([&] { return Shown().empty() && Purse() == before + 300; })) << Shown();
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
    ForgetComplaints();
}

TEST_F(MailboxPanelTest, ARefusedClaimIsToldAndCanBeTriedAgain) {
    Receive({{"gift", 70}});
    Open();
    // Refuses a single time, so the second claim goes through without the fault being lifted.
    Servers.Set({.What = Fault::Refused, .Path = CLAIM, .Status = 409, .Times = 1});
    Robot::Tap("MailboxPanel/_claimButton");
    EXPECT_TRUE(WaitForBox().starts_with("Claim Mail Error"));
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(0.5f);
    Robot::Tap("MailboxPanel/_claimButton");
    EXPECT_EQ(TakeRewards(), "70");
}

TEST_F(MailboxPanelTest, WhatWasReadStaysReadAndNewLettersAreAskedFor) {
    Receive({{"old"}});
    Open();
    EXPECT_EQ(Shown(), ">old ");
    // A new start shows that "read" was kept beyond the running client.
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    // Put in front, where the newest letter belongs. No refresh follows, so opening the mailbox
    // must itself ask for the letter.
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        auto mail = std::make_shared<MailMessage>();
        mail->Guid = mail->Subject = "fresh";
        auto& inbox = account.MailBox.Edit().Inbox;
        inbox.insert(inbox.begin(), mail);
    });
    Servers.TakeCalls();
    Open();
    // "old" stays open and without a mark, while "fresh" arrives above it as new and unopened.
    ASSERT_TRUE(WaitUntil([] { return Shown() == "fresh* >old "; })) << Shown();
}
