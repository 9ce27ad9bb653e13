/*
 * Keeps alliances in SQL tables: a row for each group and a row for each account that is in one or
 * waits to be let in. What only the game needs lies as JSON in the group's data column, while
 * name, door and member count come from columns and counted rows, which overrule the JSON whenever
 * an alliance is read. Changes to membership go through Put and Remove, and the last one to leave
 * takes the alliance with him. The second half answers the realtime server from the same tables,
 * page by page. Both halves build a group from the same list of columns, so they can't disagree
 * about it.
 */
#include "server/Alliances.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/base/Sign.h"
#include "model/alliance/AllianceUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "server/ReadStored.h"
#include "server/Refusal.h"
#include "server/TimeText.h"
#include <cwctype>

// Caps both the search of the game server and the lists of the realtime server, whatever length a
// client asks for.
static constexpr int LONGEST_PAGE = 100;

// The INSERT statements below name no columns, so they depend on the order in which these tables
// list them. IF NOT EXISTS leaves a table from an earlier start as it is, so a column added here
// doesn't reach a database that has the table already.
Alliances::Alliances(Database& data)
    : _data(data) {
    _data.Run("CREATE TABLE IF NOT EXISTS alliance (id TEXT PRIMARY KEY, name TEXT, folded_name TEXT UNIQUE, open INTEGER, "
              "creator TEXT, created REAL, updated REAL, company_at REAL, data TEXT)");
    // With account as the key, nobody can be in two alliances or wait at two doors. Unlike
    // alliance_founder, this table keeps its rowid, which gives the order of arrival that
    // MembersOf and UsersOf sort by.
    _data.Run("CREATE TABLE IF NOT EXISTS alliance_member (account TEXT PRIMARY KEY, alliance TEXT, role INTEGER, since REAL, "
              "seen REAL, played INTEGER)");
    _data.Run("CREATE TABLE IF NOT EXISTS won_raid (account TEXT, raid TEXT, nodes INTEGER, stars INTEGER)");
    _data.Run("CREATE TABLE IF NOT EXISTS alliance_founder (account TEXT PRIMARY KEY) WITHOUT ROWID");
    _data.Run("CREATE INDEX IF NOT EXISTS members_of_alliance ON alliance_member (alliance)");
}

static std::string NumberOf(double value) { return NumberText(value); }

// Who is in them.

static constexpr const char* MEMBER_COLUMNS = "account, alliance, role, since, seen, played";

// Reads by position, so the row must have been selected with MEMBER_COLUMNS in exactly that order.
static Alliances::Member MemberOf(const Database::Row& row) {
    Alliances::Member member;
    member.Account = row[0];
    member.AllianceId = row[1];
    member.Role = AllianceRole(std::stoi(row[2]));
    member.Since = std::stod(row[3]);
    member.Seen = std::stod(row[4]);
    member.IsPlayed = row[5] == "1";
    return member;
}

std::optional<Alliances::Member> Alliances::Find(const std::string& accountId) const {
    auto rows = _data.Run(Format("SELECT {0} FROM alliance_member WHERE account = ?", MEMBER_COLUMNS).c_str(), {accountId});
    return rows.empty() ? std::nullopt : std::optional(MemberOf(rows[0]));
}

// Who still waits has a row with the same alliance, so comparing ids isn't enough; IsIn rules him
// out.
bool Alliances::IsMember(const std::string& accountId, const std::string& allianceId) const {
    const std::optional<Member> member = Find(accountId);
    return member && member->AllianceId == allianceId && member->IsIn();
}

std::vector<Alliances::Member> Alliances::MembersOf(const std::string& allianceId) const {
    std::vector<Member> members;
    for (const Database::Row& row : _data.Run(
             Format("SELECT {0} FROM alliance_member WHERE alliance = ? ORDER BY rowid", MEMBER_COLUMNS).c_str(), {allianceId}))
        members.push_back(MemberOf(row));
    return members;
}

// The "role < 3" here and in the queries below stands for Member::IsIn. If the values of
// AllianceRole change, these have to change with it, or those who wait would count as members.
int Alliances::CountMembers(const std::string& allianceId) const {
    return std::stoi(_data.Run("SELECT count(*) FROM alliance_member WHERE alliance = ? AND role < 3", {allianceId})[0][0]);
}

// Also moves somebody from one alliance to another, since a second row for the same account
// becomes an update. He keeps his rowid then, so one who is let in stands where he stood when he
// asked. Whether he is played is written only with the first row and survives later calls.
void Alliances::Put(const Member& member) {
    _data.Run("INSERT INTO alliance_member VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT (account) DO UPDATE SET "
              "alliance = excluded.alliance, role = excluded.role, since = excluded.since, seen = excluded.seen",
              {member.Account, member.AllianceId, std::to_string(int(member.Role)), NumberOf(member.Since), NumberOf(member.Seen),
               member.IsPlayed ? "1" : "0"});
}

void Alliances::Remove(const std::string& accountId) {
    // Looked up before the row is deleted, since only that row tells which alliance has to be
    // checked afterwards.
    const std::optional<Member> member = Find(accountId);
    if (!member)
        return;
    _data.Run("DELETE FROM alliance_member WHERE account = ?", {accountId});
    // Counts only those who are in. If one member and two who wait are left and the member goes,
    // the count is 0, and the two rows go together with the alliance. If one who waits goes, the
    // member still counts and all else stays.
    if (CountMembers(member->AllianceId) > 0)
        return;
    _data.Run("DELETE FROM alliance_member WHERE alliance = ?", {member->AllianceId});
    _data.Run("DELETE FROM alliance WHERE id = ?", {member->AllianceId});
}

void Alliances::NoteLogin(const std::string& accountId) {
    _data.Run("UPDATE alliance_member SET seen = ? WHERE account = ?", {NumberOf(UnixTimeUtility::Now()), accountId});
}

// Moves back times that lie ahead of the clock. The times are passed as text, and "+ 0" makes
// numbers of them: SQLite sorts any text after any number, so min() would otherwise pick the
// stored time however late it is. A company_at of 0, which means never, isn't above `latest` and
// stays 0.
void Alliances::ForgetTheFuture(const std::string& allianceId, double now, double latest) const {
    _data.Run("UPDATE alliance_member SET since = min(since, ?2 + 0), seen = min(seen, ?2 + 0) "
              "WHERE alliance = ?1 AND max(since, seen) > ?2 + 0",
              {allianceId, NumberOf(now)});
    _data.Run("UPDATE alliance SET company_at = ?2 WHERE id = ?1 AND company_at > ?2 + 0", {allianceId, NumberOf(latest)});
}

// Won raids move first, because they may wait for somebody who is in no alliance, and for him the
// method ends early. newId must not have a row in alliance_member yet, as account is the key
// there.
void Alliances::Rename(const std::string& accountId, const std::string& newId) {
    _data.Run("UPDATE won_raid SET account = ? WHERE account = ?", {newId, accountId});
    const std::optional<Member> member = Find(accountId);
    if (!member)
        return;
    _data.Run("UPDATE alliance_member SET account = ? WHERE account = ?", {newId, accountId});
    _data.Run("UPDATE alliance SET creator = ? WHERE creator = ?", {newId, accountId});
    // Both ids are replaced with their JSON quotes around them, so that only whole strings match:
    // "ann" leaves "joanna" alone.
    _data.Run("UPDATE alliance SET data = replace(data, ?, ?) WHERE id = ?",  // his tribute and his stars
              {ToJson(accountId), ToJson(newId), member->AllianceId});
}

// The groups.

static void AddSign(std::string& text, char32_t sign) {
    // Writes the sign as UTF-8; `more` is the number of bytes that follow the first. For U+20AC it
    // is 2: the first byte is 0xE0 | 0x2 = 0xE2, then come 0x82 and 0xAC with six bits each.
    if (sign < 0x80) {
        text += char(sign);
        return;
    }
    const int more = sign < 0x800 ? 1 : sign < 0x10000 ? 2 : 3;
    text += char((0xFF00 >> (more + 1) & 0xFF) | sign >> 6 * more);
    for (int i = more - 1; i >= 0; i--)
        text += char(0x80 | (sign >> 6 * i & 0x3F));
}

/// The same for names that look alike but for their case.
static std::string Folded(std::string_view name) {
    // Made once and kept for good. Should the system not have it, this is null, and only ASCII
    // letters are folded below.
    static const locale_t UNICODE = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string folded;
    // Nothing here counts up, since Sign::Next moves `at` past the sign that it reads.
    for (size_t at = 0; at < name.size();) {
        const char32_t sign = Sign::Next(name, at);
        // Hidden signs vanish without leaving a space, or two names could look the same and still
        // both be free.
        if (Sign::IsHidden(sign))
            continue;
        if (Sign::IsSpace(sign)) {
            // A run of spaces becomes one, so "Red  Fox" and "red fox" both fold to "red fox". One
            // space at either end survives, which is why Search trims first.
            if (!folded.ends_with(' '))
                folded += ' ';
            continue;
        }
        AddSign(folded, UNICODE       ? char32_t(towlower_l(wint_t(sign), UNICODE))
                        : sign < 0x80 ? char32_t(std::tolower(int(sign)))
                                      : sign);
    }
    return folded;
}

bool Alliances::IsTaken(const std::string& name) const {
    return !_data.Run("SELECT 1 FROM alliance WHERE folded_name = ?", {Folded(name)}).empty();
}

// Makes the group only. The creator isn't a member until somebody calls Put for him. With
// secondsAgo the alliance looks that much older, both in when it was created and when it was last
// changed.
std::string Alliances::Create(const std::string& name, const std::string& creatorId, bool isOpen, const std::string& id,
                              double secondsAgo) {
    if (const std::string why = AllianceUtility::GetNameObjection(name); !why.empty())
        throw Refusal(400, why);
    // The UNIQUE column would stop a second one too, but this way the player gets an answer that
    // he can understand.
    Require(!IsTaken(name), 409, "There is an alliance of that name already.");
    Alliance alliance;
    alliance.Id = id.empty() ? NewGuid() : id;
    _data.Run("INSERT INTO alliance VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?6, 0, '{}')",
              {alliance.Id, name, Folded(name), isOpen ? "1" : "0", creatorId, NumberOf(UnixTimeUtility::Now() - secondsAgo)});
    // Comes after the INSERT because Store only updates: without a row it would change nothing. It
    // replaces the '{}' with the JSON of a fresh alliance.
    Store(alliance);
    return alliance.Id;
}

bool Alliances::NoteFounder(const std::string& founderId) const {
    // An ignored INSERT returns no row, so there is one only the first time. Nothing here deletes
    // it again, so leaving an alliance and founding another doesn't count as a first time.
    return !_data.Run("INSERT OR IGNORE INTO alliance_founder VALUES (?) RETURNING account", {founderId}).empty();
}

std::string Alliances::NameOf(const std::string& allianceId) const {
    auto rows = _data.Run("SELECT name FROM alliance WHERE id = ?", {allianceId});
    return rows.empty() ? "" : rows[0][0];
}

std::string Alliances::NameFor(const std::string& accountId) const {
    const std::optional<Member> member = Find(accountId);
    return member && member->IsIn() ? NameOf(member->AllianceId) : "";
}

// GroupOf reads these by position. Queries that need more put it behind them and take it with
// back(), so a column added here must go to the end and be read in GroupOf as well. The alias
// "others" keeps the count apart from the alliance_member that GroupsOf joins.
#define GROUP_COLUMNS                                      \
    "alliance.id, creator, name, open, created, updated, " \
    "(SELECT count(*) FROM alliance_member AS others WHERE others.alliance = alliance.id AND others.role < 3)"

RealtimeGroup Alliances::GroupOf(const Database::Row& row) const {
    RealtimeGroup group;
    group.id = row[0];
    group.creator_id = row[1];
    group.name = row[2];
    group.open = row[3] == "1";
    group.create_time = TimeText(UnixTimeUtility::FromUnixTime(std::stod(row[4])));
    group.update_time = TimeText(UnixTimeUtility::FromUnixTime(std::stod(row[5])));
    group.edge_count = std::stoi(row[6]);
    group.max_count = AllianceUtility::MOST_MEMBERS;
    group.lang_tag = "en";
    group.metadata = "{}";
    return group;
}

/// As the game server's answers have it.
static Shared<ApiGroup> Copied(const RealtimeGroup& from) {
    auto group = std::make_shared<ApiGroup>();
    group->id = from.id;
    group->creatorId = from.creator_id;
    group->name = from.name;
    group->open = from.open;
    group->createTime = from.create_time;
    group->updateTime = from.update_time;
    group->edgeCount = from.edge_count;
    group->maxCount = from.max_count;
    group->langTag = from.lang_tag;
    group->metadata = from.metadata;
    return group;
}

// Null has two meanings, which IsDamaged tells apart: no such row, or JSON that can't be read. A
// later read that succeeds takes the mark away again.
std::shared_ptr<Alliance> Alliances::Read(const std::string& allianceId) const {
    auto rows = _data.Run("SELECT " GROUP_COLUMNS ", data FROM alliance WHERE id = ?", {allianceId});
    if (rows.empty())
        return nullptr;
    const auto alliance = ReadStored<Alliance>("Alliance " + allianceId, rows[0].back());
    if (!alliance) {
        _damaged.insert(allianceId);
        return nullptr;
    }
    _damaged.erase(allianceId);
    // From here on the columns and the member rows overrule whatever the JSON says about the same
    // things, which may be old by the time it is read.
    alliance->ApiGroup = Copied(GroupOf(rows[0]));
    alliance->Id = allianceId;
    alliance->Name = alliance->ApiGroup->name;
    alliance->MemberCount = alliance->ApiGroup->edgeCount;
    alliance->IsFull = alliance->MemberCount >= AllianceUtility::MOST_MEMBERS;
    // Set to 0 first, or a later time from the JSON would win in the max() below.
    alliance->LastLeaderLoginTime = alliance->LastMemberLoginTime = 0;
    for (const Member& member : MembersOf(allianceId)) {
        // Nobody signs in for a neighbour, so his 0 counts as now. An alliance that he leads
        // therefore doesn't look deserted.
        const double seen = member.Seen > 0 ? member.Seen : UnixTimeUtility::Now();
        if (member.IsIn())
            alliance->LastMemberLoginTime = std::max(alliance->LastMemberLoginTime, seen);
        if (member.Role == AllianceRole::Leader)
            alliance->LastLeaderLoginTime = std::max(alliance->LastLeaderLoginTime, seen);
    }
    return alliance;
}

// Replaces the JSON as a whole, so it should come from a recent Read, or changes made in between
// are lost. Name and door have columns of their own and aren't changed by it.
void Alliances::Store(const Alliance& alliance) const {
    _data.Run("UPDATE alliance SET data = ? WHERE id = ?", {ToJson(alliance), alliance.Id});
}

void Alliances::NoteUpdate(const std::string& allianceId) const {
    _data.Run("UPDATE alliance SET updated = ? WHERE id = ?", {NumberOf(UnixTimeUtility::Now()), allianceId});
}

// Full alliances come last, since the comparison gives 0 for those with room; then open ones
// first, then the larger ones, then by name. The text may stand anywhere in a name, and "%" has no
// special meaning here. Pages count from 0, so page 2 with 20 to a page skips 40. The product is
// made in 64 bits, because a large page number would overflow an int.
std::vector<std::string> Alliances::Search(const std::string& name, bool openOnly, int page, int pageLength) const {
    pageLength = std::clamp(pageLength, 1, LONGEST_PAGE);
    std::vector<std::string> found;
    for (const Database::Row& row :
         _data.Run("SELECT id, (SELECT count(*) FROM alliance_member WHERE alliance = alliance.id AND role < 3) AS members "
                   "FROM alliance WHERE (?1 = '' OR instr(folded_name, ?1)) AND (open OR ?2 = '0') "
                   "ORDER BY members >= ?3 + 0, open DESC, members DESC, folded_name LIMIT ?4 OFFSET ?5",
                   {Folded(Sign::Trimmed(name)), openOnly ? "1" : "0", std::to_string(AllianceUtility::MOST_MEMBERS),
                    std::to_string(pageLength), std::to_string(int64_t(std::max(page, 0)) * pageLength)}))
        found.push_back(row[0]);
    return found;
}

double Alliances::CompanyAt(const std::string& allianceId) const {
    auto rows = _data.Run("SELECT company_at FROM alliance WHERE id = ?", {allianceId});
    return rows.empty() ? 0 : std::stod(rows[0][0]);
}

void Alliances::SetCompanyAt(const std::string& allianceId, double time) const {
    _data.Run("UPDATE alliance SET company_at = ? WHERE id = ?", {NumberOf(time), allianceId});
}

// The table has no key, so winning the same raid twice leaves two rows, and both count.
void Alliances::NoteWonRaid(const std::string& accountId, const std::string& raidId, int nodes, int stars) const {
    _data.Run("INSERT INTO won_raid VALUES (?, ?, ?, ?)", {accountId, raidId, std::to_string(nodes), std::to_string(stars)});
}

std::vector<Alliances::WonRaid> Alliances::TakeWonRaids(const std::string& accountId) const {
    std::vector<WonRaid> won;
    // Reading and deleting are one statement, so that no win is handed out twice.
    for (const Database::Row& row : _data.Run("DELETE FROM won_raid WHERE account = ? RETURNING raid, nodes, stars", {accountId}))
        won.push_back({row[0], std::stoi(row[1]), std::stoi(row[2])});
    return won;
}

// What the realtime server tells of them.

namespace {

/// A cursor is the number of entries before it.
struct Page {
    // A cursor that isn't a number, or is negative, starts at the front. The queries ask for
    // LengthAndOne rows, so that the one too many tells Cut whether there is more.
    Page(int limit, const std::string& cursor)
        : Length(std::clamp(limit, 1, LONGEST_PAGE))
        , Start(std::max(std::atoi(cursor.c_str()), 0))
        , LengthAndOne(std::to_string(Length + 1))
        , StartText(std::to_string(Start)) {}

    /// Answers the cursor of the next page.
    std::string Cut(std::vector<Database::Row>& rows) const {
        // With a limit of 20 and the cursor "40", the query asks for 21 rows. If 21 come, the last
        // is dropped and "60" is the answer; 20 or fewer are the end, which an empty cursor tells.
        if (int(rows.size()) <= Length)
            return "";
        rows.resize(size_t(Length));
        return std::to_string(Start + Length);
    }

    // Declared before the two texts because members are initialised in this order and the texts
    // are made from these.
    int Length, Start;
    std::string LengthAndOne, StartText;
};

}  // namespace

RealtimeUserGroupList Alliances::GroupsOf(const std::string& userId, std::optional<int> role, int limit,
                                          const std::string& cursor) const {
    const Page page(limit, cursor);
    // No role is passed as '', which switches the condition off, while role 0 arrives as '0' and
    // still filters. There is no ORDER BY because an account has one row at most. Somebody who
    // waits gets his group too, with his role as the state.
    auto rows = _data.Run("SELECT " GROUP_COLUMNS ", role FROM alliance_member JOIN alliance ON alliance.id = alliance "
                          "WHERE account = ?1 AND (?2 = '' OR role = ?2 + 0) LIMIT ?3 OFFSET ?4",
                          {userId, role ? std::to_string(*role) : "", page.LengthAndOne, page.StartText});
    RealtimeUserGroupList list;
    list.cursor = page.Cut(rows);
    for (const Database::Row& row : rows) {
        RealtimeUserGroup& entry = list.user_groups.emplace_back();
        entry.group = GroupOf(row);
        entry.state = std::stoi(row.back());
    }
    return list;
}

RealtimeGroupUserList Alliances::UsersOf(const std::string& groupId, std::optional<int> role, int limit,
                                         const std::string& cursor) const {
    const Page page(limit, cursor);
    // The rowid settles the order among equals, so that the pages neither repeat nor skip anybody
    // while the members stay the same. Those who wait come last.
    auto rows = _data.Run("SELECT account, role FROM alliance_member WHERE alliance = ?1 AND (?2 = '' OR role = ?2 + 0) "
                          "ORDER BY role, rowid LIMIT ?3 OFFSET ?4",
                          {groupId, role ? std::to_string(*role) : "", page.LengthAndOne, page.StartText});
    RealtimeGroupUserList list;
    list.cursor = page.Cut(rows);
    for (const Database::Row& row : rows) {
        RealtimeGroupUser& entry = list.group_users.emplace_back();
        entry.user.id = entry.user.username = row[0];
        entry.state = std::stoi(row[1]);
    }
    return list;
}

RealtimeGroupList Alliances::FindGroups(const std::string& name, int limit, const std::string& cursor) const {
    const Page page(limit, cursor);
    // LIKE compares the whole name: "red%" finds "Red Fox", but "red" finds only an alliance
    // called just that. Search, in contrast, finds a text anywhere.
    auto rows = _data.Run("SELECT " GROUP_COLUMNS " FROM alliance WHERE ?1 = '' OR folded_name LIKE ?1 "
                          "ORDER BY folded_name LIMIT ?2 OFFSET ?3",
                          {Folded(name), page.LengthAndOne, page.StartText});
    RealtimeGroupList list;
    list.cursor = page.Cut(rows);
    for (const Database::Row& row : rows)
        list.groups.push_back(GroupOf(row));
    return list;
}

void Alliances::UpdateGroup(const std::string& userId, const std::string& groupId, const RealtimeGroupUpdate& update) const {
    const std::optional<Member> member = Find(userId);
    // A stranger, a plain member and a missing group get the same answer. IsOfficer lets the
    // leader pass too, since lower roles rank higher.
    Require(member && member->AllianceId == groupId && member->IsOfficer(), 404, "Group not found or permission denied.");
    // Clients may send the name along as long as it is the present one, letter for letter.
    Require(update.name.empty() || update.name == NameOf(groupId), 400, "An alliance keeps its name.");
    // Without a word about the door there is nothing to change, so the time of the last update
    // stays as well.
    if (!update.open)
        return;
    _data.Run("UPDATE alliance SET open = ? WHERE id = ?", {*update.open ? "1" : "0", groupId});
    NoteUpdate(groupId);
}
