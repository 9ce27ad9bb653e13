#include "server/ArenaCalls.h"
#include "model/account/UserAllianceInfo.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/ListUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/squads/FormationUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/ArenaLadder.h"
#include "server/DailyDungeon.h"
#include "server/EventLadders.h"
#include "server/GameServer.h"

static const LeaderboardData& Ladder() { return *Records().Globals()->_pvpArenaLeaderboard.Data(); }

/// The arena admits one squad, with one epic hero at most.
static void RequireArenaSquad(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_pvpArena);
    const std::set<std::string> squad(heroes.begin(), heroes.end());
    Require(!squad.empty() && squad.size() == heroes.size() && int(squad.size()) <= battle._squadSizes.at(0), 400,
            "That squad doesn't fit into the arena");
    const auto epics =
        std::ranges::count_if(squad, [&](const std::string& id) { return ClientCharacterUtility::IsEpic(player.FindHero(id)); });
    Require(epics <= 1, 403, "The arena admits one epic hero");
}

namespace {

struct Matchmaker {
    /// Within reach on the ladder, some above and the rest below. Whoever isn't on it yet begins at its foot.
    std::vector<size_t> Draw() const;
    std::optional<PvPArenaMatch> Offer(size_t place, bool withMissingRecords) const;

    const PvPGlobalsData& Rules;
    const Leaderboards& Boards;
    const std::string& Player;
    std::vector<Leaderboards::Place> Ranking;
    size_t Own = 0;  // beyond the last for who has no place

    int TierAt(size_t place) const {
        return LeaderboardUtility::GetPrizeTierIndex(Ladder()._prizeTiers, place < Ranking.size() ? int(place) + 1 : 0,
                                                     int(Ranking.size()));
    }
};

}  // namespace

std::vector<size_t> Matchmaker::Draw() const {
    std::vector<size_t> above, below;
    for (size_t place = 0; place < Ranking.size(); place++)
        if (place != Own && std::abs(int(place) - int(Own)) <= Rules._matchmakingMaxRankDisparity)
            (place < Own ? above : below).push_back(place);
    const int total = Rules._matchMakingTotalMatches;
    const int mostAbove = std::clamp(Rules._matchMakingMaxMatchesAboveRank, total - std::min(total, int(below.size())), total);
    std::vector<size_t> drawn = ListUtility::TakeRandom(above, mostAbove);
    std::ranges::copy(ListUtility::TakeRandom(below, total - int(drawn.size())), std::back_inserter(drawn));
    return drawn;
}

static bool HasRecords(const BattleResult& squad) {
    return std::ranges::all_of(squad.CharacterResults, [](const CharacterBattleResult& member) {
        return member.Character && RecordNamedBy<UnitData>(member.Character->UnitDataID);
    });
}

std::optional<PvPArenaMatch> Matchmaker::Offer(size_t place, bool withMissingRecords) const {
    const auto& [owner, score] = Ranking[place];
    auto squad = std::make_shared<BattleResult>(Cloned(*Boards.ResultOf(Ladder(), UnixTimeUtility::NowDateTime(), owner)));
    if (squad->CharacterResults.empty() || (!withMissingRecords && !HasRecords(*squad)))
        return {};
    RankBattleInfo& info = squad->RankBattleInfo.Edit();
    info = {};
    info.AttackerId = Player;
    info.DefenderId = owner;
    info.DefenderLeaderboardScore = score;
    info.DefenderRank = int(place) + 1;
    info.DefenderPrizeTier = TierAt(place);
    if (Own < Ranking.size()) {
        info.AttackLeaderboardScore = Ranking[Own].Score;
        info.AttackerRank = int(Own) + 1;
    }
    info.AttackerPrizeTier = TierAt(Own);
    PvPArenaMatch match;
    match.BattleResult = squad;
    match.OpponentId = owner;
    match.OpponentRank = int(place) + 1;
    return match;
}

/// Whoever asks again at once is offered the same.
static PvPMatchesRefreshResponse RefreshMatches(GameServer& server, Caller& player, const PvPMatchesRefreshRequest& request) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_pvpArena);
    ArenaLadder(server).CatchUp();
    const std::string& me = player.Account.Id;
    const double now = UnixTimeUtility::Now();
    Matchmaker maker{*Records().Get<PvPGlobalsData>(), server.Boards, me,
                     server.Boards.Ranking(Ladder(), UnixTimeUtility::NowDateTime())};
    auto placeOf = [&](const std::string& owner) {
        return size_t(std::ranges::find(maker.Ranking, owner, &Leaderboards::Place::Owner) - maker.Ranking.begin());
    };
    maker.Own = placeOf(me);

    std::vector<size_t> drawn;
    const auto since = std::to_string(ToLong(now) - maker.Rules._matchmakingCooldown);
    for (auto& row : server.Data.Run("SELECT opponent FROM arena_offer WHERE account = ? AND time > ? AND time <= ?",
                                     {me, since, std::to_string(ToLong(now))}))
        if (size_t place = placeOf(row[0]); place < maker.Ranking.size())
            drawn.push_back(place);
    const bool areNew = drawn.empty();
    if (areNew)
        drawn = maker.Draw();

    PvPMatchesRefreshResponse response;
    for (size_t place : drawn)
        if (auto match = maker.Offer(place, request.IncludeMatchesWithMissingRecords)) {
            const std::string info = ToJson(*match->BattleResult->RankBattleInfo);
            if (areNew)
                server.Data.Run("INSERT OR REPLACE INTO arena_offer VALUES (?, ?, ?, ?)",
                                {me, match->OpponentId, info, std::to_string(ToLong(now))});
            else
                server.Data.Run("UPDATE arena_offer SET info = ? WHERE account = ? AND opponent = ?",
                                {info, me, match->OpponentId});
            response.Matches.push_back(std::move(*match));
        }
    server.Data.Run("DELETE FROM arena_offer WHERE rowid IN (SELECT rowid FROM arena_offer WHERE account = ? ORDER BY rowid DESC "
                    "LIMIT -1 OFFSET 20)",
                    {me});
    return response;
}

/// Who fought and how it ended is the client's to report; who they are is read in the account.
static BattleResult RecordFight(const Caller& player, const BattleResult& reported, std::vector<std::string> heroes) {
    std::vector<Shared<Character>> squad;
    std::vector<const CharacterBattleResult*> members;
    for (const CharacterBattleResult& member : reported.CharacterResults)
        if (const Character* hero = member.Character ? player.FindHero(member.Character->UnitDataID) : nullptr;
            hero && std::erase(heroes, hero->UnitDataID)) {
            squad.push_back(std::make_shared<Character>(Cloned(*hero)));
            members.push_back(&member);
        }
    BattleResult record = ArenaLadder::RecordOf(player.Account, squad);
    for (size_t i = 0; i < members.size(); i++) {
        CharacterBattleResult& member = record.CharacterResults[i];
        member.SquadId = members[i]->SquadId;
        member.IsLeader = members[i]->IsLeader;
        member.Alive = members[i]->Alive;
        member.FinalHealth = members[i]->FinalHealth;
        member.StatTracker = members[i]->StatTracker;
    }
    record.Id = reported.Id;
    record.BattleId = reported.BattleId;
    record.TimeStarted = reported.TimeStarted;
    record.TimeCompleted = UnixTimeUtility::Now();
    record.TimeToCompletion = reported.TimeToCompletion;
    record.TimedOut = reported.TimedOut;
    record.Result = reported.ForceQuit ? BattleProgressState::NotCompleted : reported.Result;
    record.LeaderboardScore = reported.LeaderboardScore;
    if (!reported.Formations.empty() && FormationUtility::ValidFormation(reported.Formations[0], squad))
        record.Formations.assign(1, reported.Formations[0]);
    for (const TacticsDataReference& tactic : Records().Get<PvPGlobalsData>()->_tacticsOptions)
        if (!reported.Tactics.empty() && reported.Tactics[0]._guid == tactic._guid)
            record.Tactics.assign(1, tactic);
    return record;
}

/// As it was offered: the winner takes the place that he saw.
static RankBattleInfo FoughtOffer(Database& data, const Caller& player, const BattleResult& reported) {
    Require(bool(reported.RankBattleInfo), 400, "There is no rival in the result");
    const auto offer = data.Run("SELECT info FROM arena_offer WHERE account = ? AND opponent = ?",
                                {player.Account.Id, reported.RankBattleInfo->DefenderId});
    Require(!offer.empty(), 403, "That rival wasn't offered");
    return FromJson<RankBattleInfo>(offer[0][0]);
}

/// Some boards count only while their event is on.
static bool IsOpen(const UserAccount& account, const LeaderboardData& board) {
    return board._activityType == LeaderboardActivityType::Always ||
           std::ranges::any_of(AllRecords<ScheduledEventData>(), [&](const ScheduledEventData* event) {
               return event->_eventLeaderboard._guid == board._guid && ScheduledEventUtility::GetActiveEvent(event, account);
           });
}

std::vector<LeaderboardEntry> ScoreBattle(GameServer& server, Caller& player, const BattleData& battle,
                                          const BattleResult& reported, const std::vector<std::string>& heroes) {
    std::vector<LeaderboardData*> boards = LeaderboardUtility::GetLeaderboardsForBattle(&battle);
    const bool isArena = BattleUtility::GetBattleType(&battle) == BattleType::PvPArena;
    if (isArena)
        boards = {Records().Globals()->_pvpArenaLeaderboard, Records().Globals()->_pvpSeasonArenaLeaderboard};
    std::erase(boards, nullptr);
    std::erase_if(boards, [&](auto* board) { return !IsOpen(player.Account, *board); });
    if (boards.empty())
        return {};

    BattleResult record = RecordFight(player, reported, heroes);
    record.AllianceName = server.Groups.NameFor(player.Account.Id);
    if (!record.AllianceName.empty())
        record.AllianceId = player.Account.AllianceInfo->AllianceId;
    if (isArena) {
        ArenaLadder(server).CatchUp();
        record.RankBattleInfo.Edit() = FoughtOffer(server.Data, player, reported);
    }
    DateTime date = UnixTimeUtility::NowDateTime();
    if (BattleUtility::GetBattleType(&battle) == BattleType::DailyDungeon) {
        DailyDungeon(server).CatchUp();
        date = DailyDungeon(server).DayOfRun(player);
    }
    SendGuildsToEvents(server, player.Account);
    std::vector<LeaderboardEntry> places;
    for (const LeaderboardData* board : boards)
        if (const auto place = server.Boards.Count(player, *board, date, record))
            places.push_back(Cloned(*place));
    return places;
}

void AddArenaCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS arena_offer (account TEXT, opponent TEXT, info TEXT, time INTEGER, "
                    "PRIMARY KEY (account, opponent))");
    server.On(REFRESH_PVP_MATCHES, std::bind_front(RefreshMatches, std::ref(server)));
    server.Modes[BattleType::PvPArena] = {.RequireOpen = RequireArenaSquad, .BindsDevelopers = true};
}
