#include "modes/expeditions/ExpeditionPanel.h"
#include "account/AccountManager.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/base/Clone.h"
#include "engine/canvas/Canvas.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/units/UnitData.h"
#include "modes/expeditions/ExpeditionListItem.h"
#include "rewards/RewardState.h"
#include "tests/start/ClientTest.h"
#include "ui/UIManager.h"

/// A guild of level 10 with three of its four slots, on the real screen with the real server.
struct ExpeditionPanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.FeatureUnlocks.Edit()["open-expeditions"] = true;
            account.AccountProgress.Edit().AccountLevel = 10;
            account.ExpeditionInfo.Edit().CurrentMaxExpeditions = 3;
            account.Currencies.Edit().Items["gems"] = 1000;
            account.Currencies.Edit().Items["gold"] = 9000;
            auto epic = std::make_shared<Character>();
            epic->UnitDataID = "aurelia";
            account.Characters.Edit().push_back(epic);
        });
        Restart();
    }
    void Restart() {
        Launch();
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    }
    static void Open() {
        Robot::Tap("HomePanel/_expedition");
        NameRows();
    }
    /// "slot1/_startButton"
    static void NameRows() {
        Robot::Settle();
        for (ExpeditionListItem* row : Canvas::Screen().Owner().GetAllInChildren<ExpeditionListItem>())
            row->Owner().SetName(Format("slot{0}", row->Index() + 1));
    }
    static void TapHero(const std::string& id) {
        for (CharacterSlotButton* card :
             Robot::At("ExpeditionPanel/_rosterGroup").Owner().GetAllInChildren<CharacterSlotButton>())
            card->Owner().SetName(card->IsSlotted() ? card->CurrentUnit()->_guid : "spare");
        Robot::Tap("_rosterGroup/" + id);
        Robot::Run(0.5f);
    }
    static void Choose(int slot, const std::string& hero) {
        const std::string row = Format("slot{0}/", slot);
        Robot::Tap(row + (Robot::Find(row + "_tapToSlotButton") ? "_tapToSlotButton" : "_addCharacterButton"));
        Robot::Settle();
        TapHero(hero);
    }
    /// When it can be pressed; whatever comes up before is answered, also the question that it raises.
    void Press(const std::string& place) {
        const auto* rewards = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>();
        auto isReady = [&] {
            return !rewards->RewardsInProgress() && Robot::CanTap(place) && Robot::At<Button>(place).Interactable();
        };
        ASSERT_TRUE(PlayUntil(isReady)) << place << Player::Sees();
        Robot::Tap(place);
        Robot::Settle();
        for (const char* yes :
             {"ConfirmYesNoPanel/_yesButton", "ConfirmGemSpendPanel/_confirmButton", "ConfirmSendOnExpedition/_confirmButton"})
            if (Robot::CanTap(yes))
                Robot::Tap(yes);
    }
    static Shared<Character> Hero(const std::string& id) {
        return ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(id, true);
    }
    static std::string Status() { return TextAt("ExpeditionPanel/_statusText"); }
    /// Who is shown in each of the player's slots.
    static std::string Slotted() {
        std::string text;
        for (int slot = 0; slot < 3; slot++) {
            auto hero = ServiceLocator::Get<UIManager>()->Get<ExpeditionPanel>()->GetSlottedCharacter(slot);
            text += (text.empty() ? "" : " ") + (hero ? hero->UnitDataID : "-");
        }
        return text;
    }
};

TEST_F(ExpeditionPanelTest, WhoIsChosenStaysChosenAndNobodyGoesTwice) {
    Open();
    EXPECT_EQ(Status(), "0/3 slots filled");
    Robot::Tap("_startAllButton");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Choose a hero first.");
    Choose(1, "durgan");
    Choose(2, "isolde");
    EXPECT_FALSE(Robot::Find("_rosterGroup")) << "a choice closes it";
    Choose(3, "isolde");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Isolde is already slotted in another expedition.");
    TapHero("aurelia");
    EXPECT_EQ(WaitForBox(), "Too Epic! | Epic Characters cannot embark on expeditions.");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle();
    TapHero("odo");
    Choose(3, "odo");
    EXPECT_TRUE(Robot::Find("_rosterGroup")) << "he steps back, and another may be chosen";
    EXPECT_EQ(Slotted(), "durgan isolde -");
    EXPECT_EQ(Status(), "2/3 slots filled");
    Robot::Tap("slot3/_tapToSlotButton");
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("_rosterGroup"));
    Restart();
    Open();
    EXPECT_EQ(Slotted(), "durgan isolde -");
}

TEST_F(ExpeditionPanelTest, AWeekOfTripsBringsEverybodyHomeWithEachRewardOnce) {
    Open();
    Choose(1, "durgan");
    Choose(2, "isolde");
    Choose(3, "odo");
    const std::vector before{Hero("durgan"), Hero("isolde"), Hero("odo")};
    for (int day = 0; day < 7; day++) {
        SCOPED_TRACE(day);
        Press("_startAllButton");
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("slot3/_cancelButton"); })) << Player::Sees();
        if (day == 2)
            Restart();
        Clock::Set(Clock::Now() + (day % 2 ? 86'400 : 7201));
        if (day == 4)
            Restart();
        if (Player::IsAtHome())
            Open();
        if (day % 2 == 0)
            Press("slot1/_collectButton");
        Press("_collectAllButton");
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("_startAllButton"); })) << Player::Sees();
        EXPECT_EQ(Slotted(), "durgan isolde odo") << "ready to go again";
    }
    auto xp = [&](size_t i) {
        return CharacterChiclet::DetermineXPEarnedFromPreviousState(*Hero(before[i]->UnitDataID), *before[i]);
    };
    EXPECT_EQ(Format("{0} {1} {2}", xp(0), xp(1), xp(2)), "840 0 1400");
    EXPECT_EQ(Hero("isolde")->ShardProgress - before[1]->ShardProgress, 7);
    EXPECT_TRUE(std::ranges::none_of(*Account().Characters, [](auto& hero) { return !hero->ExpeditionId.empty(); }));
}

TEST_F(ExpeditionPanelTest, ATroubledLineLosesNothingAndLeavesNoButtonDead) {
    Open();
    Choose(1, "durgan");
    for (Fault::Kind kind : {Fault::Refused, Fault::CutLine, Fault::Slow}) {
        SCOPED_TRACE(kind);
        const int gems = Account().Currencies->Items.Get("gems");
        auto press = [&](const char* path, const char* button, const std::function<bool()>& isDone) {
            SCOPED_TRACE(button);
            Servers.Set({.What = kind, .Path = std::string("/api/expedition/expedition") + path, .Seconds = 0.4, .Times = 1});
            if (kind == Fault::Refused) {
                Press(button);
                EXPECT_TRUE(WaitForBox().starts_with("Expedition ")) << Player::Sees();
            }
            Press(button);
            ASSERT_TRUE(PlayUntil(isDone)) << Player::Sees();
        };
        auto stateIs = [](ExpeditionState state) {
            return [state] { return Account().ExpeditionInfo->Expeditions[0]->State == state; };
        };
        press("start", "slot1/_startButton", stateIs(ExpeditionState::InProgress));
        press("cancel", "slot1/_cancelButton", stateIs(ExpeditionState::Available));
        press("start", "_startAllButton", stateIs(ExpeditionState::InProgress));
        press("speedup", "slot1/_speedUpButton", stateIs(ExpeditionState::ReadyToCollect));
        press("collect", "slot1/_collectButton", stateIs(ExpeditionState::Available));
        EXPECT_EQ(Account().Currencies->Items.Get("gems"), gems - 20);
    }
    EXPECT_EQ(Hero("durgan")->CurrentLevel, 5) << "three times 120 experience";
    ForgetComplaints();
}

TEST_F(ExpeditionPanelTest, ALateReplyBringsNobodyBackWhoHasBeenTakenIn) {
    Open();
    Choose(1, "durgan");
    Press("slot1/_startButton");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("slot1/_cancelButton"); }));
    Choose(2, "isolde");
    Clock::Set(Clock::Now() + 7201);
    Robot::Settle();
    Servers.Set({.What = Fault::Slow, .Path = "/api/expedition/expeditionstart", .Seconds = 60, .Times = 1});
    Robot::Tap("slot2/_startButton");
    Robot::Tap("slot1/_collectButton");
    Robot::Run(0.3f);
    WaitUntil([frames = 0]() mutable { return frames++ > 9; });
    Servers.Set({});
    ASSERT_TRUE(PlayUntil([] {
        return Robot::CanTap("slot1/_startButton") && Robot::At<Button>("slot2/_cancelButton").Interactable();
    })) << Player::Sees();
    EXPECT_EQ(Hero("durgan")->ExpeditionId + Hero("isolde")->ExpeditionId, "expedition-2");
}

TEST_F(ExpeditionPanelTest, ASlotOfAnUnknownLevelSpoilsNoOther) {
    UserAccount reply = UserAccount::GetNullEmpty(Account().Id);
    reply.ExpeditionInfo = Account().ExpeditionInfo;
    std::vector<Shared<Expedition>>& slots = reply.ExpeditionInfo.Edit().Expeditions;
    for (auto [slot, level] : {std::pair(0, 50), {2, -1}}) {
        auto strange = std::make_shared<Expedition>(Cloned(*slots[size_t(slot)]));
        strange->Level = level;
        slots[size_t(slot)] = strange;
    }
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(std::make_shared<UserAccount>(std::move(reply)));
    EXPECT_TRUE(TookError("expedition-1 has the unknown level 50"));
    EXPECT_TRUE(TookError("expedition-3 has the unknown level -1"));
    Open();
    EXPECT_EQ(TextAt("slot1/_expeditionLevel") + TextAt("slot3/_expeditionLevel"), "41");
    Choose(2, "isolde");
    EXPECT_EQ(Status(), "1/3 slots filled");
}
