/*
 * Feeds account replies written as JSON to an AccountManager and checks which signals it raises,
 * in which order, and what it keeps of the account it had. The fixture's constructor attaches
 * listeners that write the signals' names into one string; Send parses a reply, hands it over and
 * returns what was heard. Within a test the replies build on the account that the earlier ones
 * left, so their order matters.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/Json.h"
#include "engine/device/Preferences.h"
#include "model/account/AchievementInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/alliance/Alliance.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"
#include "model/costs/CurrencyData.h"
#include "model/time/UnixTimeUtility.h"
#include "services/ServiceLocator.h"
#include "tests/Test.h"

struct AccountManagerTest : testing::Test {
    AccountManagerTest() {
        ServiceLocator::AllowUnbound(true);
        _manager.Initialize();
        Hear(_manager.OnUserAccountAnythingUpdated, "anything");
        Hear(_manager.CurrencyUpdated, "currency");
        Hear(_manager.EnergyUpdated, "energy");
        Hear(_manager.OnModsUpdate, "mods");
        Hear(_manager.OnRotatingStoreUpdated, "store");
        Hear(_manager.OnAchievementsUpdated, "achievements");
        Hear(_manager.OnCloneTowerRefresh, "tower");
        Hear(_manager.OnUserPrefsUpdated, "prefs");
        Hear(_manager.OnUserInfoUpdated, "info");
        Hear(_manager.OnFeatureUnlock, "feature");
        Hear(_manager.OnExpeditionsUpdated, "expeditions");
        Hear(_manager.OnCraftItemInventoryUpdated, "craft");
        Hear(_manager.OnMailboxUpdated, "mail");
        Hear(_manager.OnAllianceUpdated, "alliance");
        // This signal and those below carry arguments, which Hear can't take, so a part of them is
        // noted beside the name.
        _manager.OnUserAccountUpdated.AddListener([this](const UserAccount& account) { Note("account " + account.Id); });
        _manager.CharacterUnlocked.AddListener(
            [this](Shared<Character> character) { Note("character " + character->UnitDataID); });
        _manager.PetUnlocked.AddListener([this](Shared<Pet> pet) { Note("pet " + pet->PetDataId); });
        _manager.ModMarkedAsNew.AddListener(
            [this](int id, bool isNew) { Note((isNew ? "+mod " : "-mod ") + std::to_string(id)); });
        _manager.OnAllianceDataUpdated.AddListener(
            [this](Shared<Alliance> alliance) { Note("alliance " + (alliance ? alliance->Name : "?")); });
    }
    // Both settings are static and would otherwise reach into the tests that follow.
    ~AccountManagerTest() override {
        UnixTimeUtility::SetServerTimeOffset(0);
        ServiceLocator::AllowUnbound(false);
    }

    // The inner += yields _heard itself, so the signal lands behind the separator: "mods" and then
    // "energy" become "mods, energy".
    void Note(const std::string& signal) { (_heard += _heard.empty() ? "" : ", ") += signal; }
    // Only the pointer to the name is kept, so it has to be a literal or live as long as the
    // listener.
    void Hear(Signal<>& signal, const char* name) {
        signal.AddListener([this, name] { Note(name); });
    }
    // Reading empties the record, so a check sees what came since the last one.
    std::string Heard() { return std::exchange(_heard, {}); }

    /// A reply in which whatever isn't written is null.
    std::string Send(const char* sections, bool forceUpdate = false, bool allowTimeSync = false) {
        auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
        ReadJson(*typeOf<UserAccount>, account.get(), sections);
        _manager.UpdateUserAccount(account, forceUpdate, allowTimeSync);
        return Heard();
    }

    AccountManager _manager;
    std::string _heard;
};

TEST_F(AccountManagerTest, SignalsComeInTheOrderOfTheSections) {
    EXPECT_EQ(Send(R"({"Currencies": {}, "Characters": [{"UnitDataID": "ravenna"}]})"), "account me, anything");
    EXPECT_TRUE(_manager.PendingCharacterUnlocks().empty());
    // The cases build on one another. The third empties Characters, which makes ravenna new again
    // in the fourth; odo is still locked there and is told of in the fifth, where ravenna, the owl
    // and mod 4 are known and stay silent. The order heard isn't that of the text: MailBox,
    // Currencies, UserInfo comes out as info, currency, mail.
    struct {
        const char *sections, *signals;
    } cases[] = {
        {R"({"MailBox": {}})", "anything, mail"},
        {R"({"MailBox": {}, "Currencies": {}, "UserInfo": {}})", "anything, info, currency, mail"},
        {R"({"AchievementInfo": {}, "CloneTowerInfo": {}, "StoreInfo": {}, "ExpeditionInfo": {}, "FeatureUnlocks": {}, "CraftItems": {},
             "Energies": {}, "Mods": {}, "AllianceInfo": {}, "Characters": [], "AccountProgress": {}})",
         "anything, mods, energy, craft, feature, expeditions, store, tower, achievements"},
        {R"({"Characters": [{"UnitDataID": "ravenna"}, {"UnitDataID": "odo", "IsUnlocked": false}], "Pets": [{"PetDataId": "owl"}, null],
             "Mods": {"AllMods": [{"ModId": 3}, {"ModId": 4}]}, "Currencies": {}})",
         "+mod 3, +mod 4, prefs, anything, mods, currency, character ravenna, prefs, pet owl"},
        {R"({"Characters": [{"UnitDataID": "ravenna"}, {"UnitDataID": "odo"}], "Pets": [{"PetDataId": "owl"}], "Mods": {"AllMods": [{"ModId": 4}]}})",
         "anything, mods, character odo"},
        {R"({"Id": "somebody", "MailBox": {}})", ""},
        {"null", ""},
    };
    for (auto& [sections, signals] : cases)
        EXPECT_EQ(Send(sections), signals) << sections;
    // This comes from the reply for somebody, of which nothing was taken.
    EXPECT_TRUE(TookError("Account IDs don't match!"));
    // Telling of an unlock doesn't settle it: both heroes still wait here, and the owl isn't among
    // them.
    EXPECT_EQ(_manager.PendingCharacterUnlocks(), (std::set<std::string>{"odo", "ravenna"}));
    // When forced, a reply counts as a whole new account, so its mailbox isn't told of separately.
    EXPECT_EQ(Send(R"({"MailBox": {}})", true), "account me, anything");
}

TEST_F(AccountManagerTest, OnlyWhatAReplyBringsIsReplaced) {
    Send(
        R"({"SessionId": "first", "Currencies": {"Items": {"gold": 5}}, "UserInfo": {"GuildName": "Tester"}, "AccountProgress": null})");
    // The pointer is taken before the second reply and read after it, so the account has to be
    // updated in place.
    auto* account = _manager.UserAccount();
    ASSERT_TRUE(account->AccountProgress && account->Characters) << "a whole account has all sections";
    Send(R"({"SessionId": "second", "Currencies": null, "UserInfo": {}})");
    EXPECT_EQ(account->Currencies->Items.Get("gold"), 5);
    EXPECT_EQ(account->UserInfo->GuildName, "") << "an empty section isn't a missing one";
    // The session is no section: the second reply brings another one, and it is passed over.
    EXPECT_EQ(account->SessionId, "first");
}

TEST_F(AccountManagerTest, AskingForACurrencyChangesNothing) {
    Send(R"({"Currencies": {}})");
    // The address is compared, since a copy made for writing would hold the same amounts and go
    // unnoticed.
    const auto* before = &_manager.UserAccount()->Currencies->Items;
    CurrencyData pearls;
    pearls._guid = "pearls";
    EXPECT_EQ(_manager.GetCurrencyAmount(&pearls), 0);
    EXPECT_EQ(&_manager.UserAccount()->Currencies->Items, before);
    EXPECT_FALSE(_manager.UserAccount()->Currencies->Items.Contains("pearls"));
}

TEST_F(AccountManagerTest, TheYardHearsOfANewNumberOfCharacters) {
    Hear(_manager.OnHomeStatePreferencesUpdate, "yard");
    _manager.SetHomeScreenMaxCharacters(2);
    // Other signals may come before it, so only the end is compared.
    EXPECT_TRUE(Heard().ends_with("yard"));
}

TEST_F(AccountManagerTest, AchievementsTellWhatChanged) {
    // In what is told, -> stands for progress and => for a state. A change of state hides the
    // progress that came with it: from 3 to 5 with a new state gives only "0 => 1". An achievement
    // that wasn't there before counts as zeros, as many as it has now, so [0, 2] gives "0 0 -> 0
    // 2"; one that arrives in state 2 is passed over in silence.
    struct {
        const char *before, *after, *told;
    } cases[] = {
        {R"({"Progress": [3]})", R"({"Progress": [4]})", "3 -> 4"},
        {R"({"Progress": [3]})", R"({"Progress": [3]})", ""},
        {R"({"Progress": [3]})", R"({"Progress": [5], "State": 1})", "0 => 1"},
        {nullptr, R"({"Progress": [0, 2]})", "0 0 -> 0 2"},
        {nullptr, R"({"Progress": [0, 0]})", ""},
        {nullptr, R"({"Progress": [5], "State": 1})", "0 => 1"},
        {nullptr, R"({"Progress": [5], "State": 2})", ""},
    };
    std::string told;
    auto text = [](const std::vector<int>& progress) {
        std::string out;
        for (int value : progress)
            (out += out.empty() ? "" : " ") += std::to_string(value);
        return out;
    };
    _manager.OnAchievementProgressUpdated.AddListener([&](const std::vector<int>& before, const Achievement& achievement) {
        told += text(before) + " -> " + text(achievement.Progress);
    });
    _manager.OnAchievementStateChanged.AddListener([&](AchievementState before, const Achievement& achievement) {
        told += std::to_string(int(before)) + " => " + std::to_string(int(achievement.State));
    });
    for (auto& [before, after, expected] : cases) {
        // A null achievement leaves the section in place but empty, so the manager doesn't know
        // "a" yet.
        auto section = [](const char* achievement) {
            return std::string(R"({"AchievementInfo": {"Achievements": {)") +
                   (achievement ? std::string(R"("a": )") + achievement : "") + "}}}";
        };
        // Forced, so that nothing of the previous case remains. What this step itself tells is
        // cleared away before the one that counts.
        Send(section(before).c_str(), true);
        told.clear();
        Send(section(after).c_str());
        EXPECT_EQ(told, expected) << after;
    }
}

TEST_F(AccountManagerTest, TheServersClockIsTakenOnlyWhereAllowed) {
    // The server is 3600 seconds ahead of this clock. The comparison allows one second, since time
    // may pass between the two lines.
    Clock::Set(1'000'000);
    Send(R"({"TimeSyncInfo": {"UnixServerTime": 1003600}})", false, true);
    EXPECT_NEAR(UnixTimeUtility::Now(), 1'003'600, 1);
    // Here the sync isn't allowed. If 5 were taken, the time would fall back almost to zero.
    Send(R"({"TimeSyncInfo": {"UnixServerTime": 5}})");
    EXPECT_NEAR(UnixTimeUtility::Now(), 1'003'600, 1);
}

TEST_F(AccountManagerTest, AllianceIsReplacedMergedAndLeft) {
    auto alliance = [](const char* text) { return std::make_shared<AllianceInfo>(FromJson<AllianceInfo>(text)); };
    Send(R"({"AllianceInfo": {"AllianceId": "owls"}})");
    // No answer at all leaves the alliance as it is and raises nothing.
    _manager.UpdateAllianceInfo(nullptr);
    EXPECT_EQ(Heard(), "");
    // The player's own entry is found by the account's id among the members, and its state 3
    // doesn't make him a member yet.
    _manager.UpdateAllianceInfo(alliance(
        R"({"Alliance": {"Id": "owls", "Name": "Owls"}, "AllianceMembers": [{"Id": "you"}, {"Id": "me", "GroupUserInfo": {"state": 3}}]})"));
    EXPECT_EQ(Heard(), "alliance, alliance Owls");
    EXPECT_FALSE(_manager.IsInAlliance()) << "not let in yet";
    // This answer has no Alliance, so the one known before stays and only his own entry changes,
    // without a signal.
    _manager.UpdateAllianceInfo(alliance(R"({"AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": 1}}]})"));
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(_manager.IsInAlliance() && _manager.IsAllianceOfficer());
    // An empty list of members doesn't put him out: his entry from the last answer is kept.
    _manager.UpdateAllianceInfo(alliance(R"({"Alliance": {"Id": "owls", "Name": "Eagle Owls"}, "AllianceMembers": []})"));
    EXPECT_EQ(Heard(), "alliance Eagle Owls");
    EXPECT_TRUE(_manager.IsInAlliance());

    // An empty id means that he has left, and what was known of the alliance and of his place in
    // it goes too.
    EXPECT_EQ(Send(R"({"AllianceInfo": {"AllianceId": ""}})"), "anything, alliance");
    EXPECT_FALSE(_manager.IsInAlliance() || _manager.IsAllianceOfficer());
    EXPECT_FALSE(_manager.AllianceInfo() || _manager.AllianceMemberInfo());
}
