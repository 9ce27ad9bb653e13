/*
 * Keeps alliances going without a timer: whatever should have happened since the last look is made
 * up for when somebody asks. AllianceOfNow does this in a fixed order and stores the alliance if
 * it changed, while arrivals and answers to requests go straight into the member records of
 * server.Groups. FollowAlliance brings a player's account in line with his record and hands over
 * what he has earned for his alliance. The Describe functions turn records and accounts into what
 * clients see, and have FindGuild make up accounts for neighbours.
 */
#include "server/AllianceLife.h"
#include "engine/base/Random.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "server/Altars.h"
#include "server/GameServer.h"
#include "server/Raids.h"

static constexpr double MINUTE = 60;
static constexpr double COMPANY_COMES_AFTER = 3 * MINUTE, REQUESTS_ARE_ANSWERED_AFTER = 2 * MINUTE;
// Counts all who aren't played by people, including those who have only asked.
static constexpr int COMPANY = 7;

// What comes by itself.

/// Tributes are counted by the week.
static double StartOfWeek() {
    const DateTime today = UnixTimeUtility::Today();
    // Goes back to Monday. With Sunday as 0, Monday gives (1 + 6) % 7 = 0 days and Sunday (0 + 6)
    // % 7 = 6.
    return UnixTimeUtility::ToUnixTime(today.AddDays(-((int(today.DayOfWeek()) + 6) % 7)));
}

static void BeginWeek(Alliance& alliance) {
    for (auto& [currency, item] : alliance.Currencies.Items)
        if (item.LastReset < StartOfWeek()) {
            // Only the list of who gave what starts anew; the amount the alliance owns stays.
            item.MemberContributions.clear();
            item.LastReset = StartOfWeek();
        }
}

/// Who founds an alliance isn't left alone: now and then a neighbour joins, or asks to where the door is closed.
static void LetCompanyCome(GameServer& server, const Alliance& alliance) {
    const double now = UnixTimeUtility::Now();
    double next = server.Groups.CompanyAt(alliance.Id);
    // Zero or less means that no company was ever arranged.
    if (next <= 0 || next > now)
        return;
    const std::vector<Alliances::Member> members = server.Groups.MembersOf(alliance.Id);
    int company = int(std::ranges::count(members, false, &Alliances::Member::IsPlayed));
    int room = AllianceUtility::MOST_MEMBERS - server.Groups.CountMembers(alliance.Id);
    // Makes up for all the arrivals missed, one every 180 seconds. If the first was due 600
    // seconds ago and two neighbours are there, four come, for 600, 420, 240 and 60 seconds ago,
    // and the next is due in 120 seconds.
    for (; next <= now && company < COMPANY && room > 0; next += COMPANY_COMES_AFTER, company++, room--) {
        Alliances::Member guild;
        // The id is made from the minute of arrival. Arrivals lie three minutes apart, so no two
        // in a row share one.
        guild.Account = Neighbours::MadeUpId(alliance.Id, ToInt(next / MINUTE));
        guild.AllianceId = alliance.Id;
        guild.Role = alliance.ApiGroup->open ? AllianceRole::Member : AllianceRole::PendingRequest;
        // The time he was due and not the present one, so a request made up for late may already
        // have waited long enough.
        guild.Since = next;
        guild.IsPlayed = false;
        server.Groups.Put(guild);
    }
    // If the loop ended for want of room or because enough have come, the time is still in the
    // past. It then starts from now, or a chair that gets free would be taken by all the missed
    // arrivals at once.
    server.Groups.SetCompanyAt(alliance.Id, next > now ? next : now + COMPANY_COMES_AFTER);
}

static void TurnAway(GameServer& server, const Alliance& alliance, const std::string& guild, std::string why) {
    server.Groups.Remove(guild);
    MailMessage letter;
    letter.SenderName = letter.Subject = alliance.Name;
    letter.Message = std::move(why);
    PostLetter(server, guild, letter);
}

bool HasPlayedOfficer(const std::vector<Alliances::Member>& members) {
    return std::ranges::any_of(members, [](const Alliances::Member& member) { return member.IsPlayed && member.IsOfficer(); });
}

static void LetIn(GameServer& server, Alliances::Member guild) {
    guild.Role = AllianceRole::Member;
    guild.Since = std::floor(UnixTimeUtility::Now());
    server.Groups.Put(guild);
}

/// An open door answers them, where there is room. Where no player decides, the neighbours do.
static void AnswerRequests(GameServer& server, const Alliance& alliance) {
    const std::vector<Alliances::Member> members = server.Groups.MembersOf(alliance.Id);
    // The members are counted again for each guild, since everyone let in takes a chair.
    if (alliance.ApiGroup->open)
        for (const Alliances::Member& guild : members)
            if (!guild.IsIn() && server.Groups.CountMembers(alliance.Id) < AllianceUtility::MOST_MEMBERS)
                LetIn(server, guild);
    // A player who is an officer decides himself, through HandleJoinRequest, so the neighbours
    // keep out of it.
    if (HasPlayedOfficer(members))
        return;
    const double now = UnixTimeUtility::Now();
    const int wanted = server.People.LevelWantedBy(alliance.Id);
    for (const Alliances::Member& guild : members) {
        // Gives the asker the feeling of a pause: asked at 1000, he is answered by the first look
        // from 1120 on.
        if (guild.IsIn() || guild.Since + REQUESTS_ARE_ANSWERED_AFTER > now)
            continue;
        const auto account = server.FindOther(guild.Account);
        if (!account || account->AccountProgress->AccountLevel < wanted)
            TurnAway(server, alliance, guild.Account,
                     Format("Thank you for asking. We take guilds of level {0} and above. Come back when you are one.", wanted));
        else if (server.Groups.CountMembers(alliance.Id) >= AllianceUtility::MOST_MEMBERS)
            TurnAway(server, alliance, guild.Account, "Thank you for asking. There isn't a chair left, not even the wobbly one.");
        else
            LetIn(server, guild);
    }
}

/// After a clock that ran ahead, all who came or gave and whoever is still to come would wait for that time to come again.
static void ForgetTheFuture(const GameServer& server, Alliance& alliance) {
    const double now = UnixTimeUtility::Now();
    server.Groups.ForgetTheFuture(alliance.Id, now, now + COMPANY_COMES_AFTER);
    double& day = alliance.AllianceStatueInfo.LastDailyMemberStatueCountributionReset;
    // Taking the smaller one pulls back only what lies ahead; a day already past stays and still
    // runs out as usual.
    day = std::min(day, UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today()));
    for (auto& [currency, item] : alliance.Currencies.Items)
        item.LastReset = std::min(item.LastReset, StartOfWeek());
}

std::optional<Alliances::Member> TiesOf(const GameServer& server, const std::string& accountId) {
    const std::optional<Alliances::Member> member = server.Groups.Find(accountId);
    // Damage alone isn't enough: the tie is lost only if the alliance can't be read either. The
    // record itself stays, and callers merely don't get to see it.
    const bool isLost = member && server.Groups.IsDamaged(member->AllianceId) && !server.Groups.Read(member->AllianceId);
    return isLost ? std::nullopt : member;
}

// The order matters. Times that lie ahead are pulled back before any step compares with them, and
// requests are answered before new company comes, so a neighbour who asks now is answered by a
// later look at the earliest. Gives null if the alliance can't be read.
std::shared_ptr<Alliance> AllianceOfNow(GameServer& server, const std::string& id) {
    std::shared_ptr<Alliance> alliance = server.Groups.Read(id);
    if (!alliance)
        return nullptr;
    const std::string before = ToJson(*alliance);
    ForgetTheFuture(server, *alliance);
    AnswerRequests(server, *alliance);
    LetCompanyCome(server, *alliance);
    BeginWeek(*alliance);
    GoOnWithAltars(server, *alliance);
    GoOnWithRaid(server, *alliance);
    // Saves writing when nothing happened. Arrivals and answers have gone into the member records
    // already and need no Store.
    if (ToJson(*alliance) != before)
        server.Groups.Store(*alliance);
    // Read once more, because the object above was loaded before members came or were turned away.
    return server.Groups.Read(id);
}

// What others see.

std::shared_ptr<UserAccount> FindGuild(GameServer& server, const std::string& accountId) {
    if (auto account = server.FindOther(accountId))
        return account;
    const std::optional<Alliances::Member> member = server.Groups.Find(accountId);
    // Only neighbours are made up; a player without an account stays unknown.
    if (!member || member->IsPlayed)
        return nullptr;
    int level = 0, players = 0;
    // A neighbour gets the average level of the players whose accounts are found, rounded down:
    // levels 10 and 15 make 12. Open requests count too.
    for (const Alliances::Member& other : server.Groups.MembersOf(member->AllianceId))
        if (auto account = other.IsPlayed ? server.FindOther(other.Account) : nullptr) {
            level += account->AccountProgress->AccountLevel;
            players++;
        }
    if (players == 0) {
        const auto alliance = server.Groups.Read(member->AllianceId);
        // Without any player the alliance's own level decides. The divisor below is then 1, so
        // this level goes through unchanged.
        level = Neighbours::LevelIn(alliance ? alliance->AllianceProgression.CurrentLevel : 1);
    }
    auto account = server.People.MakeUp(accountId, level / std::max(players, 1), server.Seed);
    // Stored, so that the next look finds the same guild instead of making up another.
    server.Store(*account);
    return account;
}

static Shared<AllianceMemberInfo> Describe(GameServer& server, const Alliances::Member& member) {
    const auto account = FindGuild(server, member.Account);
    // Whoever has no account is left out of the list by the caller.
    if (!account)
        return nullptr;
    // Who was never seen gets a time up to ten hours back, as 36,000 seconds are ten hours. The
    // hash of his id keeps the distance the same at every look.
    const double seen =
        member.Seen > 0 ? member.Seen : UnixTimeUtility::Now() - std::hash<std::string>()(member.Account) % 36'000;
    auto info = std::make_shared<AllianceMemberInfo>();
    info->Id = member.Account;
    // These are copies, because the answer overwrites some of the fields below and the account
    // must keep its own.
    info->UserInfo = Cloned(*account->UserInfo);
    info->AccountProgressInfo = Cloned(*account->AccountProgress);
    info->AccountProgressInfo.LastStorePackRefreshTime = seen;  // which clients show as the last login
    info->AccountProgressInfo.StorePacksPurchased.clear();
    info->AccountProgressInfo.StorePacksStartDate.clear();
    info->AllianceInfo.AllianceId = member.AllianceId;
    info->AllianceInfo.JoinTimestamp = member.Since;
    info->AllianceInfo.PendingJoin = !member.IsIn();
    info->GroupUserInfo.state = int(member.Role);
    info->GroupUserInfo.user.id = info->GroupUserInfo.user.username = member.Account;
    info->GroupUserInfo.user.displayName = account->UserInfo->GuildName;
    // Starts below zero so that even a hero without any power can be chosen. Among equals the
    // first one stays.
    double strongest = -1;
    for (const Shared<Character>& hero : account->UnlockedCharacters()) {
        const double power = CharacterUtils::CalculatePowerLevel(hero.get(), *account, Records());
        info->PowerRating += power;
        if (power > strongest) {  // he stands in the hall for the others
            strongest = power;
            info->AccountProgressInfo.FavoriteCharacterId = hero->UnitDataID;
            info->AccountProgressInfo.FavoriteCharacterSkin = hero->SkinId;
        }
    }
    return info;
}

std::shared_ptr<AllianceInfo> Describe(GameServer& server, std::shared_ptr<Alliance> alliance, bool withMembers) {
    auto info = std::make_shared<AllianceInfo>(AllianceInfo::GetNullEmpty());
    if (withMembers) {
        // Set before the loop, so the list is there even if nobody can be described.
        info->AllianceMembers = Section<std::vector<Shared<AllianceMemberInfo>>>();
        auto& members = info->AllianceMembers.Edit();
        for (const Alliances::Member& member : server.Groups.MembersOf(alliance->Id))
            if (auto described = Describe(server, member))
                members.push_back(described);
    }
    // The alliance is moved away only here, as the loop above still needs its id.
    info->Alliance = Shared<Alliance>(std::move(alliance));
    return info;
}

// What members give.

void AddToAlliance(Alliance& alliance, const std::string& currencyId, int amount, const std::string& giverId) {
    // Nothing can be taken away through here: amounts below 1 are ignored.
    if (currencyId.empty() || amount < 1)
        return;
    AllianceInventoryItem& item = alliance.Currencies.Items[currencyId];
    // A new item has to belong to this week, or BeginWeek would wipe the first tributes at the
    // next look.
    if (item.LastReset <= 0)
        item.LastReset = StartOfWeek();
    AddSaturating(item.Amount, amount);
    // What comes without a giver, like the horns of a new alliance, adds to the amount but to
    // nobody's tribute.
    if (!giverId.empty())
        AddSaturating(item.MemberContributions[giverId], amount);
}

void AddAllianceXP(Alliance& alliance, int amount) {
    const StatCurveData& curve = *Records().Globals()->_allianceLevelXPCurve;
    int lastLevel = 1;
    for (auto& [level, needed] : curve._values)
        lastLevel = std::max(lastLevel, level);
    AllianceProgression& progress = alliance.AllianceProgression;
    AddSaturating(progress.XPProgress, amount);
    // One gift may lift several levels, and the rest is carried over. If level 1 needs 100 and
    // level 2 needs 150, then 260 leave 160 at level 2 and 10 at level 3. The price is that of the
    // level being left, since the increment comes after its value is taken.
    while (progress.CurrentLevel < lastLevel && progress.XPProgress >= curve.Evaluate(progress.CurrentLevel))
        progress.XPProgress -= curve.Evaluate(progress.CurrentLevel++);
    // At the last level there is nothing to save for, so the surplus is dropped.
    if (progress.CurrentLevel == lastLevel)
        progress.XPProgress = 0;
}

void AddToAlliance(Alliance& alliance, const LootData& loot, const std::string& giverId) {
    if (loot._lootType == LootType::AllianceXP)
        AddAllianceXP(alliance, loot._amount);
    else
        AddToAlliance(alliance, loot._data._guid, loot._amount, giverId);
}

static void SendGift(GameServer& server, const UserAccount& giver, const std::string& allianceId, LootData gift) {
    // FollowAlliance sends round whatever carries this flag, so the copy in the letters goes
    // without it.
    gift._allianceGift = false;
    MailMessage letter;
    letter.SenderId = giver.Id;
    letter.SenderName = giver.UserInfo->GuildName;
    letter.Subject = "A Gift for Everybody";
    letter.Message = Format("{0} has thought of the whole alliance. Say thank you.", letter.SenderName);
    letter.ItemsToClaim.push_back(std::move(gift));
    for (const Alliances::Member& member : server.Groups.MembersOf(allianceId))
        if (member.IsPlayed && member.IsIn() && member.Account != giver.Id)
            PostLetter(server, member.Account, letter);
}

static void SyncTies(Section<UserAllianceInfo>& ties, const std::optional<Alliances::Member>& member) {
    const std::string id = member ? member->AllianceId : "";
    const double since = member ? member->Since : 0;
    const bool waits = member && !member->IsIn();
    // Edit is called only when something differs, so an account whose ties haven't changed is left
    // untouched.
    if (ties->AllianceId == id && ties->JoinTimestamp == since && ties->PendingJoin == waits)
        return;
    UserAllianceInfo& changed = ties.Edit();
    // Has to run before the new id is written. Only an alliance he was really in is remembered,
    // not one he had merely asked.
    if (changed.AllianceId != id && !changed.PendingJoin && !changed.AllianceId.empty())
        changed.OldAllianceId = changed.AllianceId;
    changed.AllianceId = id;
    changed.JoinTimestamp = since;
    changed.PendingJoin = waits;
}

void FollowAlliance(GameServer& server, Caller& player) {
    UserAccount& account = player.Account;
    std::optional<Alliances::Member> member = TiesOf(server, account.Id);
    if (member && !member->IsIn()) {  // by now he may have got his answer
        AllianceOfNow(server, member->AllianceId);
        // Looked up again, because the answer may have changed his record or removed it.
        member = server.Groups.Find(account.Id);
    }
    SyncTies(account.AllianceInfo, member);
    for (const Alliances::WonRaid& raid : server.Groups.TakeWonRaids(account.Id))
        player.Did({.Kind = AchievementCalculationType::WinAllianceRaid,
                    .Subject = raid.RaidId,
                    .Nodes = raid.Nodes,
                    .Stars = raid.Stars});

    // Emptied at once, so that nothing is given twice if this runs again for the same caller. What
    // was earned outside an alliance lapses.
    const std::vector<LootData> given = std::exchange(player.ForAlliance, {});
    if (given.empty() || !member || !member->IsIn())
        return;
    // Brought up to date before anything is added, so a new week has begun and the tributes count
    // towards it.
    const std::shared_ptr<Alliance> alliance = AllianceOfNow(server, member->AllianceId);
    if (!alliance)  // it has just turned out to be damaged
        return;
    bool hasSentGifts = false;
    for (const LootData& loot : given)
        if (loot._allianceGift) {
            SendGift(server, account, alliance->Id, loot);
            hasSentGifts = true;
        } else
            AddToAlliance(*alliance, loot, account.Id);
    server.Groups.Store(*alliance);
    if (!hasSentGifts)
        return;
    // One message is enough, however many gifts went out.
    ChatMessage news;
    news.MessageType = ChatMessageType::Gifts;
    news.Message = Format("{0} has sent everybody a gift!", account.UserInfo->GuildName);
    server.Tell(account, std::move(news), alliance->Id);
}
