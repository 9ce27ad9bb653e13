#include "engine/base/Clone.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserInfo.h"
#include "model/account/UserNameUtility.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/Alliance.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/costs/EnergyData.h"
#include "model/globals/GameVersionGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/net/AccountRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AccountClock.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"
#include "server/QuestProgress.h"
#include "server/Rewards.h"
#include "server/Stores.h"

static constexpr size_t LONGEST_ID = 128;

using AccountPointer = std::shared_ptr<UserAccount>;

AccountPointer NewAccount(const std::string& id) {
    auto account = std::make_shared<UserAccount>();
    account->Id = id;
    account->UserInfo.Edit().GuildName = id;
    account->AccountProgress.Edit().AccountLevel = Records().Globals()->_startingAccountLevel;
    Caller player(*account);
    for (const EnergyData* energy : AllRecords<EnergyData>())
        player.EditEnergy(energy->_guid);
    Grant(player, LootUtility::OpenLootBox(Records().Globals()->_newPlayerDefaultInventory, *account));
    return account;
}

/// The whole account, with a new session unless there is one to keep.
static AccountPointer SignIn(GameServer& server, AccountPointer account, const std::string& session = {}) {
    if (session.empty())
        account->SessionId = NewGuid();
    else if (session != account->SessionId)
        throw Refusal(SESSION_EXPIRED, "The session has expired");
    const AccountClock clock(server, account->Id);
    UserTimeSyncInfo& times = account->TimeSyncInfo.Edit();
    times.UnixServerTime = times.LastLoginTime = UnixTimeUtility::Now();
    times.LastLoginDate = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
    server.Groups.NoteLogin(account->Id);
    if (const auto member = server.Groups.Find(account->Id))
        AllianceOfNow(server, member->AllianceId);  // a raid may be over, and its prize on the way
    Caller player(*account);
    ActAndCountQuests(player, [&] {
        FollowAlliance(server, player);
        DeliverMail(server, *account);
        RenewPurchaseLimits(player);
        FillDueStores(player);
    });
    StartOffers(player);
    server.Store(*account);
    return account;
}

static void RequireId(const std::string& id) {
    Require(!id.empty(), 400, "An account needs an id");
    Require(id.size() <= LONGEST_ID, 400, "That id is too long");
}

static AccountPointer Login(GameServer& server, const CallArguments& arguments) {
    RequireId(arguments.Path[0]);
    auto account = server.Find(arguments.Path[0]);
    if (!account && arguments.Path[1] != "True")
        throw Refusal(404, "There is no such account");
    account = SignIn(server, account ? account : NewAccount(arguments.Path[0]), arguments.Get("sessionId"));
    server.EnterEra(account->SessionId, std::atoi(arguments.Get("era").c_str()));
    return account;
}

/// With whatever is kept for him: scores, letters, payments, his place in an alliance.
static void Rename(GameServer& server, const std::string& id, const std::string& newId) {
    server.Data.Run("UPDATE account SET id = ? WHERE id = ?", {newId, id});
    server.Groups.Rename(id, newId);
    server.Data.Run("UPDATE OR REPLACE score SET owner = ?1, result = replace(result, ?2, ?3) WHERE owner = ?4",
                    {newId, ToJson(id), ToJson(newId), id});
    for (const Database::Row& table :
         server.Data.Run("SELECT name FROM sqlite_schema AS known WHERE type = 'table' AND "
                         "EXISTS (SELECT 1 FROM pragma_table_info(known.name) WHERE name = 'account')"))
        server.Data.Run(Format("UPDATE OR REPLACE {0} SET account = ? WHERE account = ?", table[0]).c_str(), {newId, id});
}

/// Gives a player who signs in another way his old account back.
static AccountPointer CreateAccount(GameServer& server, const CreateNewAccountRequest& request) {
    RequireId(request.AccountID);
    Require(request.AccountID != request.LegacyAccountID, 400, "That account has that id already");
    auto account = server.Find(request.LegacyAccountID);
    if (server.Find(request.AccountID)) {
        std::string kept = request.AccountID + " until " + NewGuid();
        Rename(server, request.AccountID, kept);
        Log::Warn("Account {0} gave way to another and is kept as {1}", request.AccountID, kept);
    }
    if (account)
        Rename(server, request.LegacyAccountID, request.AccountID);
    else
        account = NewAccount(request.AccountID);
    if (account->UserInfo->GuildName == account->Id)  // that is how the client knows that it has no name yet
        account->UserInfo.Edit().GuildName = request.AccountID;
    account->Id = request.AccountID;
    return SignIn(server, account);
}

static GameVersionResponse GameVersion(const GameServer& server) {
    auto* versions = Records().Get<GameVersionGlobalsData>();
    GameVersionResponse response;
    response.LatestClientVersion = versions->_clientVersion;
    response.LatestGameDataVersion = versions->_gameDataVersion;
    response.MaintenanceModeEnabled = server.IsInMaintenance;
    return response;
}

static void ChangeUserName(Caller& player, const ChangeUserNameRequest& request) {
    if (auto objection = UserNameUtility::Check(request.Username, *Records().Globals()))
        throw Refusal(400, objection->Text);
    player.Account.UserInfo.Edit().GuildName = request.Username;
}

static void ChangePortrait(Caller& player, const ChangePortraitRequest& request) {
    if (!request.IconId.empty() &&
        !ProfilePortraitUtility::IsProfilePortraitUnlocked(player.Account, RecordNamedBy<ProfilePortraitData>(request.IconId)))
        throw Refusal(403, "That portrait isn't yours");
    player.Account.UserInfo.Edit().UserIcon = request.IconId;
    player.Did({AchievementCalculationType::ChangeProfilePicture});
}

static void ChangeTitle(Caller& player, const ChangeTitleRequest& request) {
    if (!request.TitleId.empty() &&
        !ProfilePortraitUtility::IsProfileTitleUnlocked(player.Account, RecordNamedBy<ProfileTitleData>(request.TitleId)))
        throw Refusal(403, "That title isn't yours");
    player.Account.UserInfo.Edit().UserTitle = request.TitleId;
    player.Did({AchievementCalculationType::ChangeTitle});
}

static void VisitLink(Caller& player, const ClientActionRequest& request) {
    RequireAmount(request.ActionAmount);
    player.Did(
        {.Kind = AchievementCalculationType::ClientAction, .Amount = request.ActionAmount, .Link = int(request.ClientAction)});
}

/// What others may see of a player.
static PlayerProfileResponse Profile(GameServer& server, const std::string& id) {
    auto account = FindGuild(server, id);
    if (!account)
        throw Refusal(404, "There is no such player");
    PlayerProfileResponse profile;
    if (const auto member = server.Groups.Find(id); member && member->IsIn())
        if (const auto alliance = server.Groups.Read(member->AllianceId))
            profile.AllianceInfo = Describe(server, alliance, false);
    profile.UserAccount = std::make_shared<UserAccount>(UserAccount::GetNullEmpty(id));
    profile.UserAccount->UserInfo = account->UserInfo;
    profile.UserAccount->AccountProgress = account->AccountProgress;
    profile.UserAccount->Characters = account->Characters;
    profile.UserAccount->TimeSyncInfo.Edit().LastLoginTime = account->TimeSyncInfo->LastLoginTime;
    ModInventory& worn = profile.UserAccount->Mods.Edit();
    std::ranges::copy_if(account->Mods->AllMods, std::back_inserter(worn.AllMods),
                         [](const Shared<Mod>& stone) { return !stone->CharacterEquipped.empty(); });
    return profile;
}

void AddAccountCalls(GameServer& server) {
    server.OnAnybody(LOGIN, [&](const CallArguments& arguments) { return Login(server, arguments); });
    server.OnAnybody(CREATE_ACCOUNT, [&](const CreateNewAccountRequest& request) { return CreateAccount(server, request); });
    server.OnAnybody(GAME_VERSION, [&](const CallArguments&) { return GameVersion(server); });
    server.OnAnybody(SET_MAINTENANCE_MODE,
                     [&](const SetMaintenanceModeRequest& request) { return server.IsInMaintenance = request.Enabled; });
    server.OnAnybody(IS_ADMIN, [&](const CallArguments& arguments) {
        auto account = server.Find(arguments.Path[0]);
        return account && account->UserInfo->IsAdmin;
    });
    server.On(CHANGE_USER_NAME, ChangeUserName);
    server.On(CHANGE_PORTRAIT, ChangePortrait);
    server.On(CHANGE_TITLE, ChangeTitle);
    server.On(CLIENT_ACTION, VisitLink);
    server.OnAnybody(GET_PROFILE, [&](const CallArguments& arguments) { return Profile(server, arguments.Path[0]); });
}
