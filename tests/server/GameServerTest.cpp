#include "tests/server/GameServerTest.h"
#include "engine/base/Files.h"
#include "model/account/MailBox.h"
#include "model/account/News.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/net/AccountRequests.h"
#include "model/net/ErrorDetails.h"
#include "model/net/MailRequests.h"
#include "model/net/StoreRequests.h"
#include "tests/server/TestServer.h"

TEST_F(GameServerTest, ANewPlayerHasWhatTheRecordsSay) {
    EXPECT_EQ(Ask("api/auth/login/me/False", "sandbox=1"), "404 There is no such account");
    UserAccount account = SignIn();
    EXPECT_EQ(account.UserInfo->GuildName, "me");
    EXPECT_EQ(account.UnlockedCharacters().size(), 6u);
    EXPECT_EQ(account.Characters->front()->CurrentTier, 2);
    EXPECT_EQ(account.Currencies->Items.Get("gold"), 500);
    EXPECT_EQ(account.Energies->UserEnergies.Find("campaign-energy")->EnergyAmount, 60);
}

TEST_F(GameServerTest, OnlyTheLatestSessionCounts) {
    UserAccount first = SignIn(), second = SignIn();
    EXPECT_NE(first.SessionId, second.SessionId);
    EXPECT_EQ(Ask("api/auth/login/me/False", "sandbox=1&sessionId=" + first.SessionId), "602 The session has expired");
    EXPECT_EQ(FromJson<UserAccount>(Ask("api/auth/login/me/False", "sandbox=1&sessionId=" + second.SessionId)).SessionId,
              second.SessionId);

    auto request = From<ChangePortraitRequest>(first);
    EXPECT_EQ(Ask(CHANGE_PORTRAIT, request), "602 The session has expired");
    request = From<ChangePortraitRequest>(second);
    request.AccountID = SignIn("somebody").Id;
    EXPECT_EQ(Ask(CHANGE_PORTRAIT, request), "602 The session has expired") << "nobody changes another's account";
    request.AccountID = "nobody";
    EXPECT_EQ(Ask(CHANGE_PORTRAIT, request), "404 There is no such account");
}

TEST_F(GameServerTest, WhatTheClientHasGivenUpIsNotDoneAnyMore) {
    auto request = From<ChangeUserNameRequest>(SignIn());
    const std::string session = "sandbox=1&sessionId=" + request.SessionId;
    auto rename = [&](const char* name, const char* callId, int era) {
        request.Username = name;
        return Ask(CHANGE_USER_NAME, request, callId, era).substr(0, 3) + " " + Server.Find("me")->UserInfo->GuildName;
    };
    const std::string done = rename("Odo", "first", 1);
    EXPECT_TRUE(done.ends_with(" Odo"));
    Ask("api/auth/login/me/False", session + "&era=2");
    EXPECT_EQ(rename("Ann", "late", 1), "601 Odo");
    EXPECT_EQ(rename("Odo", "first", 1), done) << "it has been done";
    EXPECT_TRUE(rename("Ann", "late", 2).ends_with(" Ann")) << "he wants it after all";
    rename("Cid", "next", 3);
    EXPECT_EQ(rename("Eve", "before it", 2), "601 Cid");
    Ask("api/auth/login/me/False", session + "&era=2");
    EXPECT_EQ(rename("Eve", "before it", 2), "601 Cid") << "a late login changes nothing";
    EXPECT_TRUE(rename("Eve", "", 0).ends_with(" Eve")) << "who counts none may always ask";
    request = From<ChangeUserNameRequest>(SignIn());
    EXPECT_TRUE(rename("Fay", "new", 1).ends_with(" Fay")) << "another session counts anew";
}

TEST_F(GameServerTest, AnswersCarryOnlyWhatChanged) {
    auto request = From<ChangePortraitRequest>(SignIn());
    request.IconId = "secret";
    EXPECT_EQ(Ask(CHANGE_PORTRAIT, request), "403 That portrait isn't yours");
    request.IconId = "owl";
    std::string answer = Ask(CHANGE_PORTRAIT, request);
    auto changed = FromJson<UserAccount>(answer);
    EXPECT_EQ(changed.UserInfo->UserIcon, "owl");
    EXPECT_FALSE(changed.Currencies || changed.RankedCompetitionInfo || changed.MailBox);
    EXPECT_EQ(answer.find(request.SessionId), std::string::npos);
    auto visit = From<ClientActionRequest>(*Server.Find("me"));
    visit.ActionAmount = 1;
    EXPECT_EQ(Ask(CLIENT_ACTION, visit), "null");
}

TEST_F(GameServerTest, TheVersionTellsOfTheMaintenance) {
    for (const char* enabled : {"true", "false"}) {
        Ask(SET_MAINTENANCE_MODE.Path, {}, Format(R"({{"Enabled": {0}}})", enabled));
        EXPECT_NE(Ask("api/auth/gameversion").find(Format(R"("MaintenanceModeEnabled":{0})", enabled)), std::string::npos);
    }
}

TEST_F(GameServerTest, ANameMustPassTheRulesWhateverTheClientSays) {
    auto request = From<ChangeUserNameRequest>(SignIn());
    for (std::string name : {std::string(), std::string(22, 'o'), std::string("<b>Odo</b>")}) {
        request.Username = name;
        EXPECT_TRUE(Ask(CHANGE_USER_NAME, request).starts_with("400 Username ")) << name;
    }
    EXPECT_EQ(Server.Find("me")->UserInfo->GuildName, "me");
    request.Username = "Ödo's";
    EXPECT_EQ(FromJson<UserAccount>(Ask(CHANGE_USER_NAME, request)).UserInfo->GuildName, "Ödo's");
}

TEST_F(GameServerTest, MailIsClaimedOnce) {
    UserAccount account = SignIn();
    std::string gold = Send("me", R"([{"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 10}])"), empty = Send("me", "[]");
    auto claim = From<ClaimMailRequest>(account);
    claim.MailGuid = gold;
    auto reply = FromJson<ClaimMailResponse>(Ask(CLAIM_MAIL, claim));
    ASSERT_EQ(reply.Loot.size(), 1u);
    EXPECT_EQ(reply.UserAccount->Currencies->Items.Get("gold"), 510);
    EXPECT_TRUE(reply.UserAccount->MailBox->Inbox.back()->Claimed);
    EXPECT_EQ(Ask(CLAIM_MAIL, claim), "409 There is nothing to claim");
    claim.MailGuid = empty;
    EXPECT_EQ(Ask(CLAIM_MAIL, claim), "409 There is nothing to claim");
    Ask("api/mail/createmail", {}, R"({"AccountId": "me", "Message": {"ExpirationDate": 1,
        "ItemsToClaim": [{"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 10}]}})");
    claim.MailGuid = Server.Find("me")->MailBox->Inbox.front()->Guid;
    EXPECT_EQ(Ask(CLAIM_MAIL, claim), "409 There is nothing to claim");
    claim.MailGuid = "gone";
    reply = FromJson<ClaimMailResponse>(Ask(CLAIM_MAIL, claim));
    EXPECT_TRUE(reply.Loot.empty() && reply.UserAccount->MailBox) << "he sees what is left";

    Send("me", R"([{"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 5}])");
    auto remove = From<DeleteMailRequest>(account);
    remove.MailGuid = Server.Find("me")->MailBox->Inbox.front()->Guid;
    EXPECT_EQ(Ask(DELETE_MAIL, remove), "409 There is something in it");
    remove.MailGuid = gold;
    EXPECT_EQ(FromJson<DeleteMailResponse>(Ask(DELETE_MAIL, remove)).UserAccount->MailBox->Inbox.size(), 3u);
    EXPECT_EQ(FromJson<DeleteMailResponse>(Ask(DELETE_MAIL, remove)).UserAccount->MailBox->Inbox.size(), 3u);
}

TEST_F(GameServerTest, IdsWithoutTheirRecordAreRefused) {
    UserAccount account = SignIn();
    auto portrait = From<ChangePortraitRequest>(account);
    auto title = From<ChangeTitleRequest>(account);
    for (const char* id : {"made up", "gold"}) {
        portrait.IconId = title.TitleId = id;
        EXPECT_EQ(Ask(CHANGE_PORTRAIT, portrait), "403 That portrait isn't yours");
        EXPECT_EQ(Ask(CHANGE_TITLE, title), "403 That title isn't yours");
    }
    for (LootType type : {LootType::Character, LootType::Energy, LootType::AllianceCurrency, LootType::LootBox}) {
        const std::string gifts = Format(R"([{{"_lootType": 2, "_data": {{"_guid": "gold"}}}},
                                             {{"_lootType": {0}, "_data": {{"_guid": "made up"}}, "_allianceGift": true}}])",
                                         int(type));
        for (auto& [path, request] : std::vector<std::pair<const char*, std::string>>{
                 {CREATE_MAIL.Path, R"({"AccountId": "me", "Message": {"ItemsToClaim": )" + gifts + "}}"},
                 {CREATE_GLOBAL_MAIL.Path, R"({"GlobalMessage": {"Id": "a", "MailMessage": {"ItemsToClaim": )" + gifts + "}}}"},
                 {CREATE_REDEEM_CODE.Path, R"({"RedeemableLoot": {"RedeemCode": "EELS", "Loot": )" + gifts + "}}"}})
            EXPECT_EQ(Ask(path, {}, request), "404 There is no such reward") << path << " " << int(type);
    }
    EXPECT_EQ(SignIn().MailBox->Inbox.size(), 0u);
}

TEST_F(GameServerTest, AGiftWhoseRecordIsGoneKeepsNothingElseFromBeingClaimed) {
    SignIn();
    MailMessage letter;
    letter.ItemsToClaim = FromJson<std::vector<LootData>>(R"([{"_lootType": 1, "_data": {"_guid": "gone"}}])");
    PostLetter(Server, "me", letter);
    letter.ItemsToClaim.push_back(FromJson<LootData>(R"({"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 5})"));
    PostLetter(Server, "me", letter);
    const UserAccount account = SignIn();
    auto claim = From<ClaimMailRequest>(account);
    claim.MailGuid = account.MailBox->Inbox.back()->Guid;
    EXPECT_TRUE(FromJson<ClaimMailResponse>(Ask(CLAIM_MAIL, claim)).UserAccount->MailBox->Inbox.back()->Claimed);
    claim.ClaimAll = claim.DeleteAfterClaim = true;
    EXPECT_EQ(FromJson<ClaimMailResponse>(Ask(CLAIM_MAIL, claim)).Loot.size(), 1u);
    EXPECT_EQ(Server.Find("me")->Currencies->Items.Get("gold"), 505);
    auto remove = From<DeleteMailRequest>(account);
    remove.MailGuid = claim.MailGuid;
    EXPECT_TRUE(FromJson<DeleteMailResponse>(Ask(DELETE_MAIL, remove)).UserAccount->MailBox->Inbox.empty());
}

TEST_F(GameServerTest, MailForAllComesOnceToEach) {
    SignIn();
    Ask("api/mail/createglobalmail", {}, R"({"GlobalMessage": {"Id": "feast", "MailMessage": {"Subject": "Feast"}}})");
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(FromJson<UserAccount>(Ask("api/mail/refreshmail/me")).MailBox->Inbox.size(), 1u);
    EXPECT_EQ(SignIn("late").MailBox->Inbox.size(), 1u);
}

TEST_F(GameServerTest, ThePostOfTheContentIsPublishedOnceWithTheNewestOnTop) {
    const std::filesystem::path folder = TemporaryFolder();
    Server.Address = "http://here";
    auto publish = [&] {
        WriteFile(folder / "news.json",
                  R"([{"Id": "b", "Messages": ["new"], "ImageAssets": ["pictures/post/x", "https://there/y"]}, {"Id": "a"}])");
        WriteFile(folder / "mail.json", R"([{"Id": "z", "DaysToClaim": 2, "MailMessage": {"Subject": "z"}},
                                            {"Id": "y", "MailMessage": {"Subject": "y"}}])");
        PublishPost(Server, folder);
    };
    publish();
    const auto news = FromJson<CheckNewsResponse>(Ask("api/news/checknews")).CurrentNews;
    ASSERT_EQ(news.size(), 2u);
    EXPECT_EQ(news[0]->Id, "b");
    EXPECT_EQ(news[0]->ImageAssets, (std::vector<std::string>{"http://here/pictures/post/x", "https://there/y"}));

    SignIn();
    Server.Data.Run("UPDATE news SET data = '{' WHERE id = 'b'");
    publish();
    EXPECT_TRUE(TookError("news b is damaged"));
    const auto inbox = SignIn().MailBox->Inbox;
    ASSERT_EQ(inbox.size(), 2u);
    EXPECT_EQ(inbox[0]->Subject, "z");
    EXPECT_NEAR(inbox[0]->ExpirationDate, UnixTimeUtility::Now() + 2 * 86400, 60);
    EXPECT_EQ(inbox[1]->ExpirationDate, 0);
    Ask("api/news/createnews", {}, R"({"NewsMessage": {"Id": "c"}})");
    EXPECT_EQ(FromJson<CheckNewsResponse>(Ask("api/news/checknews")).CurrentNews[0]->Id, "c");
    std::filesystem::remove_all(folder);
}

TEST_F(GameServerTest, OthersSeeAProfileAndNoSecrets) {
    UserAccount account = SignIn();
    Server.Change("me", [](UserAccount& me) {
        for (const char* wearer : {"hero", ""}) {
            auto stone = std::make_shared<Mod>();
            stone->CharacterEquipped = wearer;
            me.Mods.Edit().AllMods.push_back(stone);
        }
    });
    std::string text = Ask("api/auth/getprofile/me");
    auto profile = FromJson<PlayerProfileResponse>(text);
    EXPECT_EQ(profile.UserAccount->UserInfo->GuildName, "me");
    EXPECT_EQ(profile.UserAccount->Mods->AllMods.size(), 1u) << "what is worn counts for the power";
    EXPECT_GT(profile.UserAccount->TimeSyncInfo->LastLoginTime, 0);
    EXPECT_FALSE(profile.AllianceInfo || profile.UserAccount->MailBox || profile.UserAccount->Currencies);
    EXPECT_EQ(text.find(account.SessionId), std::string::npos);
    EXPECT_EQ(Ask("api/alliance/allianceInfo/me/True"), "204 ");
}

TEST_F(GameServerTest, AnOldAccountComesBackUnderANewId) {
    auto request = From<ChangePortraitRequest>(SignIn("old"));
    request.IconId = "owl";
    Ask(CHANGE_PORTRAIT, request);
    SignIn("new");
    Server.Data.Run("INSERT INTO score VALUES ('arena', 'old', 7, 0, '{\"AccountId\":\"old\"}'), ('arena', 'new', 1, 0, '{}')");
    Server.Data.Run("INSERT INTO dungeon_run VALUES ('old', 7), ('new', 1)");
    CreateNewAccountRequest create;
    create.AccountID = "new";
    create.LegacyAccountID = "old";
    auto account = FromJson<UserAccount>(Ask(CREATE_ACCOUNT, create, "first try"));
    EXPECT_EQ(FromJson<UserAccount>(Ask(CREATE_ACCOUNT, create, "first try")).SessionId, account.SessionId);
    EXPECT_EQ(account.Id + account.UserInfo->UserIcon, "newowl");
    EXPECT_EQ(account.UserInfo->GuildName, "new") << "it is still to be named";
    EXPECT_FALSE(Server.Find("old"));
    EXPECT_EQ(Server.Data.Run("SELECT id FROM account").size(), 2u) << "the one that gave way is kept";
    EXPECT_EQ(Server.Data.Run("SELECT score, result FROM score WHERE owner = 'new'"),
              (std::vector<Database::Row>{{"7", R"({"AccountId":"new"})"}}));
    EXPECT_EQ(Server.Data.Run("SELECT day FROM dungeon_run WHERE account = 'new'"), std::vector<Database::Row>{{"7"}});
    EXPECT_EQ(Server.Data.Run("SELECT * FROM score").size() + Server.Data.Run("SELECT * FROM dungeon_run").size(), 4u);
    create.LegacyAccountID = "new";
    EXPECT_EQ(Ask(CREATE_ACCOUNT, create), "400 That account has that id already");
}

TEST_F(GameServerTest, ACallAskedAgainIsKnownForAHundredOthersAndOnlyInItsSession) {
    auto rename = From<ChangeUserNameRequest>(SignIn());
    rename.Username = "Owls";
    Ask(CHANGE_USER_NAME, rename, "lost");
    rename.Username = "Ravens";
    for (int i = 1; i < 100; i++)
        Ask(CHANGE_USER_NAME, rename, std::to_string(i));
    rename.Username = "Owls";
    EXPECT_EQ(FromJson<UserAccount>(Ask(CHANGE_USER_NAME, rename, "lost")).UserInfo->GuildName, "Ravens");
    auto others = From<ChangeUserNameRequest>(SignIn("somebody"));
    others.Username = "Wolves";
    EXPECT_EQ(FromJson<UserAccount>(Ask(CHANGE_USER_NAME, others, "lost")).UserInfo->GuildName, "Wolves");
    SignIn();
    EXPECT_EQ(Ask(CHANGE_USER_NAME, rename, "lost"), "602 The session has expired");
    EXPECT_EQ(Server.Data.Run("SELECT * FROM answered WHERE account = 'me'").size(), 100u);
}

TEST_F(GameServerTest, ADamagedAccountIsTheServersFault) {
    auto request = From<ChangePortraitRequest>(SignIn());
    for (const char* damage : {"substr(data, 1, 99)", "'{}'"}) {
        Server.Data.Run(Format("UPDATE account SET data = {0}", damage).c_str());
        EXPECT_EQ(Ask(CHANGE_PORTRAIT, request), "500 That account is damaged");
        EXPECT_EQ(Ask("api/auth/login/me/True", "sandbox=1"), "500 That account is damaged") << "it isn't a new one";
        EXPECT_TRUE(TookError("Account me is damaged"));
    }
}

TEST_F(GameServerTest, WhatItCantDoItRefuses) {
    EXPECT_EQ(Ask("api/battle/dance", {}, "{}"), "404 There is no such call");
    EXPECT_EQ(Ask("api/mail/claimmailx", {}, "{}"), "404 There is no such call");
    EXPECT_EQ(Ask("api/mail/claimmail", {}, "{"), "400 The request can't be read");
    EXPECT_EQ(Ask("api/auth/login/me"), "400 The address is incomplete");
    EXPECT_EQ(Ask("api/auth/login//True"), "400 An account needs an id");
    EXPECT_EQ(Ask("api/auth/login/" + std::string(129, 'o') + "/True"), "400 That id is too long");
}
