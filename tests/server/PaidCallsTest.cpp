#include "engine/base/Clone.h"
#include "engine/base/Random.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/MailBox.h"
#include "model/net/AchievementRequests.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/EventRequests.h"
#include "model/net/ExpeditionRequests.h"
#include "model/net/MailRequests.h"
#include "model/net/StoreRequests.h"
#include "net/ServerCall.h"
#include "server/AllianceLife.h"
#include "tests/net/UseServers.h"
#include "tests/server/CallerTest.h"
#include "tests/server/TestServer.h"

/// A player of his own for each try, behind a real line.
struct PaidCallWorld : CallerTest {
    PaidCallWorld() {
        Random::Default() = Random(1);
        Line.Handle("/api/", [this](const ServerRequest& request) {
            CommonServiceProvider::Provider = this;
            Random::Default() = Random(1);
            return Server.Answer(request);
        });
        Line.Start();
        UseServers(Line.Url());
    }
    ~PaidCallWorld() override { unsetenv("GAME_SETTINGS"); }
    void TestBody() override {}

    static constexpr const char* SENDS_ANN = R"("ExpeditionsToStartWithCharacters": {"expedition-1": ["ann"]})";
    static std::string Slot(const char* board, int slot = 0, int stone = 0) {
        return Format(R"("CharacterId": "ann", "ModBoardId": "{0}", "SlotIndex": {1}, "ModId": {2})", board, slot, stone);
    }
    /// Everything that the call may have changed.
    std::string State() {
        UserAccount account = Cloned(Me());
        account.SessionId = "";
        std::string state = ToJson(account);
        for (const Database::Row& row : Server.Data.Run("SELECT data -> '$.Currencies' FROM alliance"))
            state += row[0];
        return state;
    }

    void FoundAlliance(const std::string& leader) {
        Server.Groups.Create("The Owls", leader, true, "owls");
        Server.Groups.Put({leader, "owls", AllianceRole::Leader, 0, 0, leader == "me"});
        const auto owls = Server.Groups.Read("owls");
        AddToAlliance(*owls, "gold", 70);
        AllianceStatue& altar = owls->AllianceStatueInfo.Statues.emplace_back();
        altar.GUID = "first";
        altar.StatueId = "brazier";
        altar.Level = 1;
        Server.Groups.Store(*owls);
    }

    LocalServer Line;
};

/// Answers the fields of the request, but for who asks, once the player has all that he needs for it.
using Preparation = std::function<std::string(PaidCallWorld&)>;

struct PaidCall {
    template <class Request, class Response>
    PaidCall(const Endpoint<Request, Response>& endpoint, Preparation prepare)
        : Path(endpoint.Path)
        , Prepare(std::move(prepare))
        , From([&endpoint](const UserAccount& player, const std::string& fields) {
            auto request = FromJson<Request>("{" + fields + "}");
            request.SessionId = player.SessionId;
            *AccountIdOf(request) = player.Id;
            return CallOf(endpoint, request);
        })
        , Read([](const AnyResponse& reply) -> Answer {
            auto& value = *std::static_pointer_cast<std::shared_ptr<Response>>(reply.Value);
            if constexpr (std::is_same_v<Response, UserAccount>)
                return {value, ""};
            else if constexpr (!requires { value->UserAccount; })
                return {};
            else if constexpr (requires { value->Loot; })
                return {value->UserAccount, CallerTest::Text(value->Loot)};
            else
                return {value->UserAccount, ""};
        }) {}

    struct Answer {
        std::shared_ptr<UserAccount> Account;  // none where the alliance pays
        std::string Loot;
    };
    const char* Path;
    Preparation Prepare;
    std::function<ServerCall(const UserAccount&, const std::string&)> From;
    std::function<Answer(const AnyResponse&)> Read;
};

static const std::string ANN = R"("CharacterId": "ann")", BRIDGE = R"("BattleData": {"_guid": "bridge"})";

/// Every call by which a player pays or gets something. A new one gets a row: its endpoint, and what gives the player all that he
/// needs for it and answers the request's fields. The records of this small world stand in CallerTest.cpp.
static const PaidCall PAID_CALLS[] = {
    {BATTLE_START, [](PaidCallWorld&) { return BRIDGE + R"(, "Characters": ["ann"])"; }},
    {BATTLE_COMPLETE, [](PaidCallWorld& me) { return me.Report(me.Start("bridge"), "bridge", 3); }},
    {FARM_BATTLE,
     [](PaidCallWorld& me) {
         me.Fight("bridge", 3);
         return BRIDGE + R"(, "Attempts": 2)";
     }},
    {BATTLE_COMPLETE, [](PaidCallWorld& me) { return me.Report(me.Start("duel"), "duel", 3); }},
    {BLITZ_CLONE_TOWER,
     [](PaidCallWorld& me) {
         me.Edit([](Caller& player) { player.Account.CloneTowerInfo.Edit().CheckpointLevel = 2; });
         return "";
     }},
    {CLAIM_LEADERBOARD_REWARD,
     [](PaidCallWorld& me) {
         me.Fight("bridge", 3);
         Clock::Stop(PaidCallWorld::MONDAY_NOON + 86'400);
         return R"("LeaderboardDataId": "bridge-crossers")";
     }},
    {CONTRIBUTE_WORLD_EVENT,
     [](PaidCallWorld& me) {
         me.Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 4; });
         me.Give({me.Loot(LootType::Currency, 5, "wood")});
         return R"("EventId": "fire")";
     }},
    {CLAIM_CONTRIBUTE_EVENT_REWARDS,
     [](PaidCallWorld& me) {
         me.Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 4; });
         me.Give({me.Loot(LootType::Currency, 50, "wood")});
         me.Do(CONTRIBUTE_WORLD_EVENT, R"("EventId": "fire")");
         return R"("EventId": "fire")";
     }},
    {ADD_ENERGY, [](PaidCallWorld&) { return R"("Energy": {"_guid": "vigour"})"; }},
    {ADD_ENERGY, [](PaidCallWorld&) { return R"("Energy": {"_guid": "vigour"}, "FreeClaim": true)"; }},
    {ADD_TRAINING_XP,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::TrainingXP, 90)});
         return ANN + R"(, "TrainingXPAmount": 20)";
     }},
    {TIER_UP_CHARACTER,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Character, 50, "ann")});
         return ANN;
     }},
    {UPGRADE_ABILITY, [](PaidCallWorld&) { return ANN + R"(, "AbilityId": "shout")"; }},
    {UNLOCK_CHARACTER_SKIN, [](PaidCallWorld&) { return ANN + R"(, "SkinId": "red", "UseCurrency": true)"; }},
    {EQUIP_CHARACTERS,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Equipment, 2, "any-helm")});
         return R"("CharactersEquipmentPairs": {"ann": ["any-helm"]})";
     }},
    {CRAFT_AND_EQUIP, [](PaidCallWorld&) { return ANN + R"(, "Equipment": {"_guid": "helm"}, "UseGearCurrency": true)"; }},
    {SELL_ITEMS,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Equipment, 5, "helm")});
         return R"("SellItems": [{"ItemType": 3, "Id": "helm", "Amount": 1}])";
     }},
    {EQUIP_MOD,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Mod, 2, "granite")});
         me.Do(EQUIP_MOD, me.Slot("wall", 0, 1));
         return me.Slot("wall", 0, 2);
     }},
    {UNEQUIP_MOD,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Mod, 1, "granite")});
         me.Do(EQUIP_MOD, me.Slot("wall", 0, 1));
         return me.Slot("wall");
     }},
    {UPGRADE_MOD_BOARD,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::MinimumCharacterLevel, 2)});
         return me.Slot("wall");
     }},
    {FUSE_MOD,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Mod, 3, "granite"), me.Loot(LootType::CraftItem, 3, "iron")});
         return R"("ModsToFuse": {"1": [2, 3]})";
     }},
    {ENHANCE_MOD,
     [](PaidCallWorld& me) {
         me.Give({me.Loot(LootType::Mod, 1, "marble"), me.Loot(LootType::CraftItem, 3, "iron")});
         return R"("ModId": 1)";
     }},
    {CLAIM_MAIL,
     [](PaidCallWorld& me) {
         me.Edit([&](Caller& player) {
             auto letter = std::make_shared<MailMessage>();
             letter->Guid = "letter";
             letter->ItemsToClaim = {me.Loot(LootType::Currency, 10, "gold")};
             player.Account.MailBox.Edit().Inbox.push_back(letter);
         });
         return R"("MailGuid": "letter")";
     }},
    {PURCHASE_STORE_ENTRY, [](PaidCallWorld&) { return R"("StoreEntry": {"_guid": "weekly"})"; }},
    {PURCHASE_STORE_ENTRY,
     [](PaidCallWorld&) {
         return R"("StoreEntry": {"_guid": "for-money"}, "TransactionId": "1", "IAPReceipt": "local:gems.few:1")";
     }},
    {REFRESH_ROTATING_STORE, [](PaidCallWorld&) { return R"("PlayerRefresh": true)"; }},
    {PURCHASE_ROTATING_STORE_ITEM, [](PaidCallWorld&) { return R"("ItemIndex": 1)"; }},
    {CLAIM_REDEEM_CODE,
     [](PaidCallWorld& me) {
         me.Ask(CREATE_REDEEM_CODE.Path, {}, R"({"RedeemableLoot": {"Id": "eels", "RedeemCode": "EELS", "Loot": [
             {"_lootType": 2, "_data": {"_guid": "gems"}, "_amount": 3}]}})");
         return R"("RedeemCode": "EELS")";
     }},
    {COLLECT_ACHIEVEMENT, [](PaidCallWorld&) { return R"("AchievementId": "roll-call")"; }},
    {COLLECT_ACHIEVEMENT,
     [](PaidCallWorld& me) {
         me.OpenEvents();
         me.Give({me.Loot(LootType::Currency, 1, "mug"), me.Loot(LootType::Currency, 10, "chalk")});
         return R"("AchievementId": "place-1", "CollectPremium": true)";
     }},
    {COLLECT_ALL_ACHIEVEMENTS,
     [](PaidCallWorld& me) {
         me.OpenEvents();
         me.Fight("bridge", 1);
         return R"("EventToCollect": "list")";
     }},
    {CLAIM_LOGIN_REWARD,
     [](PaidCallWorld& me) {
         me.OpenEvents();
         return R"("EventId": "gifts")";
     }},
    {EXPEDITION_START, [](PaidCallWorld&) { return PaidCallWorld::SENDS_ANN; }},
    {EXPEDITION_COLLECT,
     [](PaidCallWorld& me) {
         me.Do(EXPEDITION_START, me.SENDS_ANN);
         Clock::Stop(PaidCallWorld::MONDAY_NOON + 3601);
         return R"("CollectAll": true)";
     }},
    {EXPEDITION_SPEED_UP,
     [](PaidCallWorld& me) {
         me.Do(EXPEDITION_START, me.SENDS_ANN);
         return R"("ExpeditionId": "expedition-1")";
     }},
    {EXPEDITION_CANCEL,
     [](PaidCallWorld& me) {
         me.Do(EXPEDITION_START, me.SENDS_ANN);
         return R"("ExpeditionId": "expedition-1")";
     }},
    {EXPEDITION_UPGRADE, [](PaidCallWorld&) { return R"("ExpeditionId": "expedition-1")"; }},
    {EXPEDITION_UPGRADE, [](PaidCallWorld&) { return R"("UpgradeType": 1)"; }},
    {PURCHASE_MAIN_TRACK_ACHIEVEMENT,
     [](PaidCallWorld& me) {
         me.OpenEvents();
         return R"("EventId": "pass")";
     }},
    {JOIN_ALLIANCE,
     [](PaidCallWorld& me) {
         me.FoundAlliance("another");
         me.Give({me.Loot(LootType::FeatureUnlock, 1, "later")});
         return R"("AllianceId": "owls")";
     }},
    {START_ALLIANCE_RAID,
     [](PaidCallWorld& me) {
         me.FoundAlliance("me");
         return R"("AllianceRaidId": "muster")";
     }},
    {CANCEL_ALLIANCE_RAID,
     [](PaidCallWorld& me) {
         me.FoundAlliance("me");
         auto start = me.From<StartAllianceRaidRequest>(me.Me());
         start.AllianceRaidId = "muster";
         me.Ask(START_ALLIANCE_RAID, start);
         return "";
     }},
    {ADD_ALLIANCE_STATUE_XP,
     [](PaidCallWorld& me) {
         me.FoundAlliance("me");
         me.Give({me.Loot(LootType::CraftItem, 3, "silver")});
         return R"("StatueSlotId": "first", "CraftingMatsToConvert": {"silver": 2})";
     }},
    {CLAIM_ALLIANCE_STATUE_REWARDS,
     [](PaidCallWorld& me) {
         me.FoundAlliance("me");
         return "";
     }},
};

struct PaidCallTest : testing::TestWithParam<PaidCall> {};
INSTANTIATE_TEST_SUITE_P(Call, PaidCallTest, testing::ValuesIn(PAID_CALLS), [](const auto& info) {
    std::string name = info.param.Path;
    return name.substr(name.rfind('/') + 1) + std::to_string(info.index);
});

/// The line is cut, or a gateway answers in the server's place.
static const Fault LOSSES[] = {{.What = Fault::CutLine, .Times = 1},
                               {.What = Fault::ErrorStatus, .Status = 502, .Times = 1},
                               {.What = Fault::ErrorStatus, .Status = 503, .Times = 1},
                               {.What = Fault::ErrorStatus, .Status = 504, .Times = 1}};

TEST_P(PaidCallTest, ActsOnceHoweverItsReplyIsLost) {
    const PaidCall& call = GetParam();
    struct {
        std::string Before, After, Loot;
    } well;
    {
        PaidCallWorld world;
        const ServerCall question = call.From(world.Me(), call.Prepare(world));
        well.Before = world.State();
        const AnyResponse reply = Await(ServerCall::MakeRequestAsync(question));
        ASSERT_TRUE(reply.IsSuccessful()) << reply.ErrorDetails.Message;
        well.Loot = call.Read(reply).Loot;
        well.After = world.State();
        ASSERT_NE(well.After, well.Before) << "it does nothing";
    }
    PaidCallWorld world;
    const ServerCall question = call.From(world.Me(), call.Prepare(world));
    for (const Fault& loss : LOSSES) {
        world.Line.Set(loss);
        EXPECT_TRUE(Await(ServerCall::MakeRequestAsync(question)).IsCut());
        EXPECT_EQ(world.State(), well.After);
    }
    ForgetComplaints();
    const AnyResponse reply = Await(ServerCall::MakeRequestAsync(question));
    ASSERT_TRUE(reply.IsSuccessful()) << reply.ErrorDetails.Message;
    EXPECT_EQ(world.State(), well.After);
    EXPECT_EQ(call.Read(reply).Loot, well.Loot);
    if (const auto account = call.Read(reply).Account)
        EXPECT_EQ(ToJson(*account), ToJson(world.Me())) << "he is told of everything that he missed";
}
