/*
 * Answers the calls with which players found, join, leave and run alliances, and those that look
 * alliances up. Who belongs where is kept as member records in server.Groups, apart from the
 * alliance itself: Put and Remove change the first, Store the second. Handlers check with Require
 * before they write, so a refusal leaves the records as they were. Replies are built from an
 * alliance that AllianceOfNow has brought up to date or from OwnAlliance::Keep. AddAllianceCalls
 * at the end ties each handler to its call.
 */
#include "engine/base/Random.h"
#include "engine/base/Sign.h"
#include "model/alliance/AllianceUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AllianceRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AccountClock.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"
#include "server/OwnAlliance.h"

static constexpr int HORNS_OF_A_NEW_ALLIANCE = 300;
static constexpr size_t LONGEST_MOTTO = 200, LONGEST_SHAPE = 64;
static constexpr double FIRST_COMPANY_AFTER = 120;

// Founding and joining both begin here, since a player has one record at most. TiesOf hides a
// record whose alliance is damaged beyond reading, so such a player counts as free. The first
// refusal is for those who are in, which leaves only open requests for the second.
static void RequireFree(const GameServer& server, const Caller& player) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_alliances);
    const std::optional<Alliances::Member> member = TiesOf(server, player.Account.Id);
    Require(!member || !member->IsIn(), 409, "You need to leave your current alliance before joining a new one.");
    Require(!member, 409, "You have asked another alliance already. Take that back first.");
}

/// What the player is told about where he is now.
template <class Response> static Response AnswerWith(GameServer& server, const std::string& allianceId) {
    Response response;
    // Reads the alliance from the store again, so whatever the handler changed must be stored
    // before this.
    response.AllianceInfo = Describe(server, AllianceOfNow(server, allianceId), true);
    return response;
}

/// Until its officers draw one: a shield with a sign, by its name.
static std::shared_ptr<EmblemStorage> FirstEmblem(const std::string& allianceName) {
    static const Vec3 GOLD{0.94f, 0.72f, 0.25f}, CREAM{1, 0.95f, 0.85f};
    static const std::vector<Vec3> FIELDS
    {{0.61f, 0.14f, 0.21f}, {0.12f, 0.45f, 0.43f}, {0.24f, 0.47f, 0.27f},
     {0.42f, 0.23f, 0.55f}, {0.17f, 0.25f, 0.47f}, {0.48f, 0.29f, 0.17f}};
    static const std::vector<const char*> PARTS{"PartRays", "PartBend", "PartHill", "PartPile", "PartPale", "PartCross"},
        SIGNS{"SignOwl",  "SignWolf",    "SignStag",  "SignOak", "SignKey",
              "SignHorn", "SignLantern", "SignTower", "SignFox", "SignBell"};
    // The seed comes from the name alone, so the same name gets the same emblem as long as the
    // hash stays the same. The remainder keeps it below INT_MAX, so that it fits into an int.
    Random random(int(std::hash<std::string>()(allianceName) % INT_MAX));
    auto oneOf = [&](const auto& list) { return list[size_t(random.Next(0, int(list.size())))]; };
    // The picks share one random sequence: changing their order, or the length of a list, changes
    // the emblem a name gets.
    const Vec3 field = oneOf(FIELDS);
    auto emblem = std::make_shared<EmblemStorage>();
    emblem->Id = allianceName;
    auto add = [&](const char* name, Vec3 color, float y, float scale) {
        Shape& shape = emblem->Layers.emplace_back();
        shape.Name = name;
        shape.Color = color;
        shape.Position.y = y;
        shape.Scale = {scale, scale, 1};
    };
    // Layers go from back to front. The field is the same shield at 0.89 of the size, so the gold
    // one shows around it as a rim. The part takes the field's colour at 0.7, which turns a red of
    // 0.61 into 0.427, so it stays darker than its ground.
    add("FieldHeater", GOLD, 0, 1);
    add("FieldHeater", field, 4, 0.89f);
    add(oneOf(PARTS), field * 0.7f, 0, 1);
    add(oneOf(SIGNS), CREAM, 22, 1.2f);
    return emblem;
}

static CreateAllianceResponse CreateAlliance(GameServer& server, Caller& player, const CreateAllianceRequest& request) {
    RequireFree(server, player);
    Alliances::Member founder;
    founder.Account = player.Account.Id;
    founder.AllianceId = server.Groups.Create(std::string(Sign::Trimmed(request.AllianceName)), founder.Account, true);
    founder.Role = AllianceRole::Leader;
    founder.Seen = UnixTimeUtility::Now();
    // The founder has to be on record before the alliance is read, so that what is read already
    // knows him.
    server.Groups.Put(founder);
    const auto alliance = server.Groups.Read(founder.AllianceId);
    if (server.Groups.NoteFounder(founder.Account))  // or he would found one after the other for them
        AddToAlliance(*alliance, Records().Globals()->_allianceRaidCurrency._guid, HORNS_OF_A_NEW_ALLIANCE);
    // Goes by the stored name, which was trimmed, and not by the name as it was typed.
    alliance->Settings.Emblem = FirstEmblem(alliance->ApiGroup->name);
    // Without this the horns and the emblem would be missing from the answer, which reads the
    // alliance anew.
    server.Groups.Store(*alliance);
    // Where the server has no neighbours, no time is set, and LetCompanyCome does nothing without
    // one. Otherwise the first is due 120 seconds from now.
    if (!server.People.All().empty())
        server.Groups.SetCompanyAt(founder.AllianceId, UnixTimeUtility::Now() + FIRST_COMPANY_AFTER);
    return AnswerWith<CreateAllianceResponse>(server, founder.AllianceId);
}

static JoinAllianceResponse JoinAlliance(GameServer& server, Caller& player, const JoinAllianceRequest& request) {
    RequireFree(server, player);
    // Brought up to date first, because neighbours who were due may take the last chairs and the
    // door may be open or closed by now.
    const auto alliance = AllianceOfNow(server, request.AllianceId);
    Require(alliance != nullptr, 404, "That alliance is gone.");
    Require(!alliance->IsFull, 409, "That alliance is full.");
    Alliances::Member guild;
    guild.Account = player.Account.Id;
    guild.AllianceId = alliance->Id;
    // An open alliance takes him in at once. Elsewhere he waits for an officer or for
    // AnswerRequests, which counts the waiting time from Since.
    guild.Role = alliance->ApiGroup->open ? AllianceRole::Member : AllianceRole::PendingRequest;
    guild.Since = std::floor(UnixTimeUtility::Now());
    guild.Seen = UnixTimeUtility::Now();
    server.Groups.Put(guild);
    return AnswerWith<JoinAllianceResponse>(server, alliance->Id);
}

static LeaveAllianceResponse LeaveAlliance(GameServer& server, Caller& player, const LeaveAllianceRequest&) {
    // Goes by the bare record and not by TiesOf, so a player can also get away from a damaged
    // alliance. A request is such a record too, and leaving takes it back.
    const std::optional<Alliances::Member> me = server.Groups.Find(player.Account.Id);
    Require(bool(me), 409, "You are in no alliance.");
    const std::vector<Alliances::Member> members = server.Groups.MembersOf(me->AllianceId);
    // A leader may go if there is another leader or if nobody else is in. With one leader and two
    // members, one leads and three are in, so he must stay; with one leader and two open requests
    // only he is in, so he may go.
    Require(me->Role != AllianceRole::Leader || std::ranges::count(members, AllianceRole::Leader, &Alliances::Member::Role) > 1 ||
                std::ranges::count_if(members, &Alliances::Member::IsIn) == 1,
            409, "You are the last leader. Promote somebody else before you leave.");
    server.Groups.Remove(me->Account);
    return {};
}

// What its officers decide.

static void CheckEmblem(const EmblemStorage& emblem) {
    // Infinities and NaN are refused here, because the emblem is kept and then handed to everybody
    // who looks at the alliance.
    auto isFinite = [](const Vec3& value) { return std::isfinite(value.x) && std::isfinite(value.y) && std::isfinite(value.z); };
    Require(!emblem.Layers.empty(), 400, "There is nothing on that emblem.");
    Require(emblem.Layers.size() <= AllianceUtility::MOST_EMBLEM_LAYERS, 400, "That emblem has too many layers.");
    for (const Shape& shape : emblem.Layers)
        Require(shape.Name.size() <= LONGEST_SHAPE && isFinite(shape.Color) && isFinite(shape.Position) &&
                    isFinite(shape.Scale) && std::isfinite(shape.RotationZ),
                400, "That isn't an emblem.");
    static constexpr size_t LONGEST_NAME = 40;  // that fits into the editor's field
    Require(Sign::Count(emblem.Id) <= LONGEST_NAME, 400, "That emblem's name is too long.");
}

static ChangeAllianceSettingsResponse ChangeSettings(GameServer& server, const Caller& player,
                                                     const ChangeAllianceSettingsRequest& request) {
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    AllianceSettings& settings = alliance->Settings;
    // What the request leaves out stays as it is; the same goes for the emblem and the raid
    // setting below.
    if (request.Motto) {
        Require(Sign::Count(*request.Motto) <= LONGEST_MOTTO, 400, "That motto is too long.");
        settings.Motto = *request.Motto;
    }
    if (request.Emblem) {
        CheckEmblem(*request.Emblem);
        settings.Emblem = request.Emblem;
    }
    settings.ScheduleRaidWithWaitTime = request.UseRaidWaitTime.value_or(settings.ScheduleRaidWithWaitTime);
    server.Groups.NoteUpdate(alliance->Id);
    ChangeAllianceSettingsResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

// Works on its own copy of the member, so nothing counts until Put. Roles are numbered from the
// top: a promotion takes one off the number, a demotion adds one.
static void ManageMember(Alliances& groups, const Alliances::Member& me, Alliances::Member other,
                         AllianceRoleManageAction action) {
    Require(other.Account != me.Account, 403, "You can't do that to yourself.");
    // Demoting and removing share one rule, CanLower; only a promotion is measured by CanPromote.
    Require(action == AllianceRoleManageAction::Promote ? AllianceUtility::CanPromote(me.Role, other.Role)
                                                        : AllianceUtility::CanLower(me.Role, other.Role),
            403, "Your rank doesn't allow that.");
    switch (action) {
    case AllianceRoleManageAction::Promote: other.Role = AllianceRole(int(other.Role) - 1); break;
    case AllianceRoleManageAction::Demote:
        // Member is the lowest rank of those who are in; one more step would leave the ranks.
        Require(other.Role < AllianceRole::Member, 409, "They can't sink any lower.");
        other.Role = AllianceRole(int(other.Role) + 1);
        break;
    // Only removal gets here, since ManageRole lets no other action through.
    default: return groups.Remove(other.Account);
    }
    groups.Put(other);
}

static ManageAllianceRoleResponse ManageRole(GameServer& server, const Caller& player, const ManageAllianceRoleRequest& request) {
    OwnAlliance alliance(server, player);
    // A member takes the lead himself, for alliances whose leaders stay away. This can't go
    // through ManageMember, which refuses whoever acts on himself.
    if (request.Action == AllianceRoleManageAction::ForceLeaderPromote) {
        Alliances::Member me = alliance.Me;
        AllianceInfo info;
        info.Alliance = Shared<Alliance>(std::make_shared<Alliance>(Cloned(*alliance)));
        Require(me.Role != AllianceRole::Leader, 409, "You lead already.");
        Require(AllianceUtility::NoLeaderHasLoggedInRecently(info), 403, "Your alliance has a leader.");
        Require(!AllianceUtility::IsOnCooldown(*player.Account.AllianceInfo, Records()), 403, "You have only just joined.");
        me.Role = AllianceRole::Leader;
        // Only his own record changes, so the absent leaders keep their rank beside him.
        server.Groups.Put(me);
    } else {
        // The upper end is excluded and the lower one included. ManageMember counts on this range,
        // as its default case throws the member out.
        Require(request.Action >= AllianceRoleManageAction::Promote &&
                    request.Action < AllianceRoleManageAction::ForceLeaderPromote,
                400, "There is no such thing to do");
        ManageMember(server.Groups, alliance.Me, alliance.Find(request.AllianceMemberId), request.Action);
    }
    ManageAllianceRoleResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

static HandleJoinRequestResponse HandleJoinRequest(GameServer& server, const Caller& player,
                                                   const HandleJoinRequestRequest& request) {
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    HandleJoinRequestResponse response;
    const std::optional<Alliances::Member> known = server.Groups.Find(request.RequestAccountId);
    // Accepting somebody who has got in meanwhile succeeds without a change, so his Since isn't
    // set anew. Declining him doesn't end here but goes on to the search below.
    if (request.Accepted && known && known->AllianceId == alliance.Me.AllianceId && known->IsIn()) {  // by the open door
        response.AllianceInfo = alliance.Keep();
        return response;
    }
    Alliances::Member guild = alliance.Find(request.RequestAccountId, true);
    if (request.Accepted) {
        Require(!alliance->IsFull, 409, "Your alliance is full.");
        guild.Role = AllianceRole::Member;
        // Membership counts from the acceptance and not from the day he asked.
        guild.Since = std::floor(UnixTimeUtility::Now());
        server.Groups.Put(guild);
    } else
        server.Groups.Remove(guild.Account);
    response.AllianceInfo = alliance.Keep();
    return response;
}

// What anybody may know.

static FindAlliancesResponse FindAlliances(const GameServer& server, const CallArguments& arguments) {
    FindAlliancesResponse response;
    // The path holds two numbers, a "True" or something else, and the text to look for. A number
    // that can't be read becomes 0.
    for (const std::string& id : server.Groups.Search(arguments.Path[3], arguments.Path[2] == "True",
                                                      std::atoi(arguments.Path[0].c_str()), std::atoi(arguments.Path[1].c_str())))
        if (const auto found = server.Groups.Read(id))
            response.Results.push_back(found);
    return response;
}

static std::shared_ptr<AllianceInfo> InfoOf(GameServer& server, const std::string& accountId, bool withMembers) {
    // Has to come before AllianceOfNow and last until the description is done, as both ask for the
    // time. It goes by the account that is asked about.
    const AccountClock clock(server, accountId);
    const std::optional<Alliances::Member> member = server.Groups.Find(accountId);
    const auto alliance = member ? AllianceOfNow(server, member->AllianceId) : nullptr;
    // The member read above is a copy from before AllianceOfNow, which may have turned him away,
    // so his record is looked up once more.
    if (!alliance || !server.Groups.Find(accountId))  // the answer to his request may have been no
        throw Refusal(204, "");
    return Describe(server, alliance, withMembers);
}

static std::shared_ptr<AllianceInfo> InfoById(GameServer& server, const std::string& allianceId, bool withMembers) {
    const auto alliance = AllianceOfNow(server, allianceId);
    Require(alliance != nullptr, 404, "That alliance is gone.");
    return Describe(server, alliance, withMembers);
}

/// For developers: he may take part at once.
static std::shared_ptr<UserAccount> EndCooldown(GameServer& server, const std::string& accountId) {
    server.RequireDeveloper();
    if (std::optional<Alliances::Member> member = server.Groups.Find(accountId)) {
        // Stored before the account is changed, because FollowAlliance copies Since from the
        // record into the account. A request that waits for the neighbours' answer becomes due by
        // this as well.
        member->Since = 0;
        server.Groups.Put(*member);
    }
    return server.Change(accountId, [&](UserAccount& account) {
        Caller player(account);
        FollowAlliance(server, player);
    });
}

// The handlers hold the server by reference, so it must outlive them. Those added with On get the
// calling player; those added with OnAnybody get only the arguments from the path, which is why
// EndCooldown asks for a developer itself.
void AddAllianceCalls(GameServer& server) {
    server.On(CREATE_ALLIANCE, std::bind_front(CreateAlliance, std::ref(server)));
    server.On(JOIN_ALLIANCE, std::bind_front(JoinAlliance, std::ref(server)));
    server.On(LEAVE_ALLIANCE, std::bind_front(LeaveAlliance, std::ref(server)));
    server.On(CHANGE_ALLIANCE_SETTINGS, std::bind_front(ChangeSettings, std::ref(server)));
    server.On(MANAGE_ALLIANCE_ROLE, std::bind_front(ManageRole, std::ref(server)));
    server.On(HANDLE_JOIN_REQUEST, std::bind_front(HandleJoinRequest, std::ref(server)));
    server.OnAnybody(FIND_ALLIANCES, [&](const CallArguments& arguments) { return FindAlliances(server, arguments); });
    server.OnAnybody(GET_ALLIANCE_INFO, [&](const CallArguments& arguments) {
        return InfoOf(server, arguments.Path[0], arguments.Path[1] == "True");
    });
    server.OnAnybody(GET_ALLIANCE_INFO_BY_ID, [&](const CallArguments& arguments) {
        return InfoById(server, arguments.Path[0], arguments.Path[2] == "True");
    });
    server.OnAnybody(SET_ALLIANCE_JOIN_COOLDOWN,
                     [&](const CallArguments& arguments) { return EndCooldown(server, arguments.Path[0]); });
}
