/*
 * Checks how an account travels as JSON and how its sections are shared in memory. A section can
 * be null, meaning unchanged, or present, even if empty, and much here guards that difference. The
 * round trip starts from Ravenna(), whose odd entries each serve a later check, so changing that
 * account means changing the counts and ids expected of it.
 */
#include "model/account/UserAccount.h"
#include "engine/base/Json.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "tests/Test.h"

// MailBox is null in the text and stays unset, while Characters isn't mentioned and becomes an
// empty list. Fields left out within a section keep their defaults, as MinimumLevel does.
TEST(UserAccount, NullMeansUnchangedAndMissingMeansEmpty) {
    UserAccount reply = FromJson<UserAccount>(R"({"Id": "a", "MailBox": null, "AccountProgress": {"AccountLevel": 7}})");
    EXPECT_FALSE(reply.MailBox);
    ASSERT_TRUE(reply.Characters);
    EXPECT_TRUE(reply.Characters->empty());
    EXPECT_EQ(reply.AccountProgress->AccountLevel, 7);
    EXPECT_EQ(reply.AccountProgress->MinimumLevel, 1);
}

// Null entries are dropped while reading, so code that walks these lists needs no null checks. Odo
// counts as unlocked though the text doesn't say so, which makes unlocked the default.
TEST(UserAccount, ListsFromOutsideHaveNoGaps) {
    UserAccount reply =
        FromJson<UserAccount>(R"({"Characters": [null, {"UnitDataID": "odo"}], "EventInfo": {"ActiveEvents": [null]},
                                                  "MailBox": {"Inbox": [null, {}, null]}})");
    EXPECT_EQ(reply.UnlockedCharacters().size(), 1u);
    EXPECT_TRUE(reply.EventInfo->ActiveEvents.empty());
    EXPECT_EQ(reply.MailBox->Inbox.size(), 1u);
}

TEST(UserAccount, LootWithoutARecordStillCarriesItsReference) {
    std::string text = ToJson(LootData(LootType::CharacterXP, 50));
    // The reference is written even with a null id, and reading it back finds no record instead of
    // failing.
    EXPECT_NE(text.find(R"("_data":{"$type":"StaticDataReference, Common","_guid":null})"), std::string::npos) << text;
    EXPECT_FALSE(FromJson<LootData>(text)._data.Data());
}

// The whole text is compared, so the order of fields counts as well. Most sections are null, but a
// few, such as PurchaseHistory and the lists of battles, are written with their empty values.
TEST(UserAccount, PartialAccountHoldsOnlyWhatTheServerSets) {
    UserAccount account = UserAccount::GetNullEmpty("a");
    account.Currencies.Edit().Items["gold"] = 5;
    EXPECT_EQ(
        ToJson(account, ClassNames::Left),
        R"({"LockId":null,"Id":"a","SessionId":null,"UserInfo":null,"AccountProgress":null,"Currencies":{"Items":{"gold":5}},"Energies":null,)"
        R"("CraftItems":null,"Equipment":null,"Mods":null,"Skins":null,"ProfilePortraits":null,"ProfileTitles":null,"Characters":null,)"
        R"("Pets":null,"AccountBattleProgress":null,"SuspiciousBattles":[],"RedeemableLootClaimed":[],"RedeemableLootSent":[],)"
        R"("LastDailyDungeonResultId":null,"FeatureUnlocks":null,"ExpeditionInfo":null,"StoreInfo":null,"CloneTowerInfo":null,)"
        R"("TrainingXPInfo":null,"AchievementInfo":null,"EventInfo":null,"AllianceInfo":null,"FormationInfo":null,)"
        R"("RankedCompetitionInfo":{"PvPArenaInfo":{"HighestRank":0,"LastRank":0,"LastBattleResultId":null,"CurrentMatchStartTime":0.0,)"
        R"("CurrentMatchBattleResultId":null,"CurrentMatchOpponentId":null}},"LeaderboardInfo":{"Leaderboards":{}},"MailBox":null,)"
        R"("PurchaseHistory":{"StorePacksPurchaseHistory":{},"LastIAPPurchase":0.0,"LastHCPurchase":0.0,"TotalIAPSpend":0.0,)"
        R"("TotalIAPPurchases":0,"TotalHCSpend":0.0,"TotalHCPurchases":0},"TimeSyncInfo":null})");
}

/// An account that uses every shape there is.
static UserAccount Ravenna() {
    UserAccount account;
    account.Id = "r1";
    account.UserInfo.Edit().GuildName = "Ravenna \"the\" Ünlucky";
    auto character = std::make_shared<Character>();
    character->UnitDataID = "ravenna";
    character->Equipment[EquipmentSlotType::LimitBreak] = "oath";
    character->ModBoards["ember"].EquippedMods = {4, 2};
    auto locked = std::make_shared<Character>();
    locked->IsUnlocked = false;
    // The same character stands on both sides of a locked one, so two of the three entries are
    // unlocked.
    account.Characters.Edit() = {character, locked, character};
    auto mod = std::make_shared<Mod>();
    // The first id in an empty inventory is 1, by which the mod is looked up later.
    mod->ModId = account.Mods.Edit().GetNextId();
    mod->SubStats[StatType::CritDamageRating] = 12;
    account.Mods.Edit().AllMods.push_back(mod);
    auto login = std::make_shared<ConsecutiveLoginUserEvent>();
    login->LoginRewardsClaimed = {1, 0};
    // A plain event next to a derived one, so that reading has to restore the right class for
    // each.
    account.EventInfo.Edit().ActiveEvents = {std::make_shared<UserEvent>(), login};
    auto mail = std::make_shared<MailMessage>();
    mail->ItemsToClaim.emplace_back()._data._guid = "gold";
    account.MailBox.Edit().Inbox.push_back(mail);
    // Deleted mail isn't sent: this entry is gone after the round trip.
    account.MailBox.Edit().Deleted.push_back(mail);
    account.AchievementInfo.Edit().Achievements["first_steps"].State = AchievementState::Claimed;
    account.FeatureUnlocks.Edit()["mail"] = true;
    return account;
}

TEST(UserAccount, SurvivesTheWire) {
    UserAccount account = Ravenna();
    std::string text = ToJson(account);
    UserAccount read = FromJson<UserAccount>(text);
    // Writing what was read must give the same text, which covers every field that is written.
    // Fields that are not written need checks of their own, like Deleted below.
    EXPECT_EQ(ToJson(read), text);
    EXPECT_TRUE(read.MailBox->Deleted.empty());
    EXPECT_EQ(read.Mods->GetMod(1)->SubStats.Get(StatType::CritDamageRating), 12);
    EXPECT_FALSE(read.Mods->GetMod(2));
    EXPECT_EQ(read.UnlockedCharacters().size(), 2u);
    // Each class has one table, so equal addresses mean the same class.
    EXPECT_EQ(&read.EventInfo->ActiveEvents.at(1)->ClassOf(), &ConsecutiveLoginUserEvent::_classTable);
    // The type is named only where it differs from the list's own element type: the plain event
    // starts with its EventId, the derived one with $type.
    EXPECT_NE(text.find(R"("ActiveEvents":[{"EventId":null)"), std::string::npos);
    EXPECT_NE(text.find(R"({"$type":"Common.Account.ConsecutiveLoginUserEvent, Common","EventId":null)"), std::string::npos);
    EXPECT_NE(text.find(R"("Equipment":{"$type":"EquipmentSlotTypeStringDictionary, Common","LimitBreak":"oath"})"),
              std::string::npos);
}

// Edit must give the account a copy of its own while someone else holds the section. If it changed
// the shared one, the holder would lose its mod too.
TEST(UserAccount, EditLeavesTheOldSectionToItsReaders) {
    UserAccount account = Ravenna();
    Shared<ModInventory> before = account.Mods;
    account.Mods.Edit().AllMods.clear();
    EXPECT_EQ(before->AllMods.size(), 1u);
    EXPECT_TRUE(account.Mods->AllMods.empty());
}
