#include "server/ArenaLadder.h"
#include "engine/base/Random.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/UserInfo.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/ModInventory.h"
#include "model/data/ListUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/squads/FormationUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"

static constexpr int LOWEST_LEVEL = 6, HIGHEST_LEVEL = 20, FIRST_LEVEL_OF_EPICS = 14, FIRST_LEVEL_OF_FORMATIONS = 10;
static constexpr size_t SQUAD_SIZE = 4;
static constexpr size_t SEASONED_GUILDS = 12, PLACES_FOR_A_STAR = 4;
static constexpr int SCORES_BETWEEN = 1000;  // so that whoever wins finds room above whom he has beaten
static constexpr int MOST_NIGHTS = 60;       // after so many, nothing would change any more
static constexpr const char* MADE_UP = "guild-";

static LeaderboardData* Ladder() { return Records().Globals()->_pvpArenaLeaderboard; }
static LeaderboardData* Season() { return Records().Globals()->_pvpSeasonArenaLeaderboard; }

std::vector<const UnitData*> ArenaLadder::ChooseHeroes(int level, Random& random) {
    std::vector<const UnitData*> chosen;
    bool hasEpic = level < FIRST_LEVEL_OF_EPICS;
    for (ClassRoleType role : {ClassRoleType::Tank, ClassRoleType::Damage, ClassRoleType::Support, ClassRoleType::Damage}) {
        std::vector<const UnitData*> fitting;
        for (const UnitData* unit : AllRecords<UnitData>())
            if (const auto* kind = dynamic_cast<const CharacterClassData*>(unit->_class.Data());
                kind && kind->_role == role && !unit->_isDebugCharacter && !std::ranges::count(chosen, unit) &&
                !(hasEpic && kind->_characterRarity == CharacterRarity::Epic))
                fitting.push_back(unit);
        if (fitting.empty())
            continue;
        chosen.push_back(ListUtility::TakeRandom(fitting, random));
        hasEpic |=
            dynamic_cast<const CharacterClassData*>(chosen.back()->_class.Data())->_characterRarity == CharacterRarity::Epic;
    }
    // Anybody may lead but the healer, who stands third.
    if (constexpr size_t LEADERS[] = {0, 1, 3}; chosen.size() == 4)
        std::swap(chosen[0], chosen[LEADERS[random.Next(0, 3)]]);
    return chosen;
}

BattleResult ArenaLadder::RecordOf(const UserAccount& guild, const std::vector<Shared<Character>>& squad) {
    BattleResult record;
    record.AccountId = guild.Id;
    record.Username = guild.UserInfo->GuildName;
    record.UserNameIcon = guild.UserInfo->UserIcon;
    record.UserTitle = guild.UserInfo->UserTitle;
    for (const Shared<Character>& hero : squad) {
        CharacterBattleResult& member = record.CharacterResults.emplace_back();
        member.Character = hero;
        member.IsLeader = hero == squad.front();
        member.Alive = true;
        member.EquippedMods = CharacterUtils::GetEquippedMods(hero.get(), *guild.Mods);
    }
    return record;
}

/// Each made-up guild is a little weaker than the one before: two or three levels decide a fight.
ArenaLadder::Entry ArenaLadder::MakeGuild(size_t index) const {
    const std::vector<std::string>& names = _server.MadeUpGuilds;
    const auto portraits = AllRecords<ProfilePortraitData>();
    Random random{int(index) * 9973};  // neighbouring seeds begin alike
    const double share = names.size() < 2 ? 0 : double(index) / double(names.size() - 1);
    const int levels = RoundToInt(4 * (HIGHEST_LEVEL - share * (HIGHEST_LEVEL - LOWEST_LEVEL)));
    UserAccount guild;
    guild.UserInfo.Edit().GuildName = names[index];
    if (!portraits.empty())
        guild.UserInfo.Edit().UserIcon = ListUtility::TakeRandom(portraits, random)->_guid;
    std::vector<Shared<Character>> squad;
    // Beyond the last level the best have grown by stars alone.
    const int moreStars = int(std::max(SEASONED_GUILDS, index) - index + PLACES_FOR_A_STAR - 1) / int(PLACES_FOR_A_STAR);
    for (const UnitData* unit : ChooseHeroes(levels / 4, random))
        squad.push_back(Neighbours::HeroOf(unit->_guid, (levels + int(squad.size())) / 4, moreStars));
    return Enter(MADE_UP + std::to_string(index + 1), guild, squad, random);
}

/// His best four, one of them epic at most.
ArenaLadder::Entry ArenaLadder::Admit(const Neighbour& neighbour) const {
    UserAccount guild;
    guild.Id = neighbour.Id;
    guild.UserInfo.Edit().GuildName = neighbour.Name;
    guild.UserInfo.Edit().UserIcon = neighbour.Portrait;
    guild.UserInfo.Edit().UserTitle = neighbour.Title;
    std::vector<Shared<Character>> squad;
    for (const auto& [unitId, level] : neighbour.Heroes) {
        const Shared<Character> hero = Neighbours::HeroOf(unitId, level);
        const bool hasEpic = std::ranges::any_of(
            squad, [](const Shared<Character>& other) { return ClientCharacterUtility::IsEpic(other.get()); });
        if (squad.size() < SQUAD_SIZE && !(hasEpic && ClientCharacterUtility::IsEpic(hero.get())))
            squad.push_back(hero);
    }
    Random random{neighbour.Level};
    return Enter(neighbour.Id, guild, squad, random);
}

ArenaLadder::Entry ArenaLadder::Enter(const std::string& owner, const UserAccount& guild,
                                      const std::vector<Shared<Character>>& squad, Random& random) {
    auto record = std::make_shared<BattleResult>(RecordOf(guild, squad));
    const PvPGlobalsData& rules = *Records().Get<PvPGlobalsData>();
    record->BattleId = rules._pvpBattles.list.at(0)._guid;
    record->Tactics.emplace_back(ListUtility::TakeRandom(rules._tacticsOptions, random));
    for (FormationData* formation : FormationUtility::GetFormations(false))
        if (squad.front()->CurrentLevel >= FIRST_LEVEL_OF_FORMATIONS && FormationUtility::ValidFormation(formation, squad))
            record->Formations.assign(1, formation);
    return {owner, record, ClientCharacterUtility::CalculateTeamPowerRating(*record)};
}

std::vector<ArenaLadder::Entry> ArenaLadder::MakeGuilds() const {
    std::vector<Entry> guilds;
    for (size_t i = 0; i < _server.MadeUpGuilds.size(); i++)
        guilds.push_back(MakeGuild(i));
    for (const Neighbour& neighbour : _server.People.All())
        guilds.push_back(Admit(neighbour));
    std::ranges::stable_sort(guilds, std::greater(), &Entry::Power);
    return guilds;
}

bool ArenaLadder::IsMadeUp(const std::string& owner) const { return owner.starts_with(MADE_UP) || _server.People.Find(owner); }

void ArenaLadder::SendGuilds(const LeaderboardData& board, double start, double hours, int seed, const Run& fight) const {
    const DateTime now = UnixTimeUtility::NowDateTime(), cycle = UnixTimeUtility::FromUnixTime(start);
    std::vector<Leaderboards::Place> guilds = _server.Boards.Ranking(*Ladder(), now);
    std::erase_if(guilds, [&](const Leaderboards::Place& place) { return !IsMadeUp(place.Owner); });
    const std::vector<Leaderboards::Place> known = _server.Boards.Ranking(board, cycle);
    for (size_t i = 0; i < guilds.size(); i++) {
        const std::string& owner = guilds[i].Owner;
        if (std::ranges::count(known, owner, &Leaderboards::Place::Owner))
            continue;
        Random random(seed + int(std::hash<std::string>()(owner) % 100'000));
        const double cameBack = start + random.NextDouble() * hours * 3600;
        if (cameBack > UnixTimeUtility::Now())
            continue;
        BattleResult run = Cloned(*_server.Boards.ResultOf(*Ladder(), now, owner));
        run.BattleId = board._battle._guid;
        run.TimeCompleted = cameBack;
        const int score = fight(run, 1 - double(i) / double(guilds.size()), random);
        _server.Boards.Put(board, cycle, owner, score, run);
    }
}

std::vector<ArenaLadder::Entry> ArenaLadder::Read(DateTime day) const {
    std::vector<Entry> ladder;
    for (const Leaderboards::Place& place : _server.Boards.Ranking(*Ladder(), day)) {
        const Shared<BattleResult> squad = _server.Boards.ResultOf(*Ladder(), day, place.Owner);
        ladder.push_back({place.Owner, squad, ClientCharacterUtility::CalculateTeamPowerRating(*squad)});
    }
    return ladder;
}

void ArenaLadder::Write(DateTime day, const std::vector<Entry>& ladder) const {
    int score = int(ladder.size()) * SCORES_BETWEEN;
    for (const Entry& entry : ladder) {
        _server.Boards.Put(*Ladder(), day, entry.Owner, score, *entry.Squad);
        score -= SCORES_BETWEEN;
    }
}

/// Nobody falls or climbs more than one place a night.
template <class Entries> static void ChallengeEachOther(Entries& ladder) {
    for (size_t i = 0; i + 1 < ladder.size(); i++)
        if (ladder[i + 1].Power > ladder[i].Power) {
            std::swap(ladder[i], ladder[i + 1]);
            i++;
        }
}

/// Who isn't played fights as often as he likes, and wins every second time.
void ArenaLadder::EarnBanners(DateTime day, const std::vector<Entry>& ladder) const {
    const LeaderboardData* season = Season();
    if (!season || !season->_generateFakeEntries)
        return;
    std::map<std::string, int> banners;
    for (const Leaderboards::Place& place : _server.Boards.Ranking(*season, day))
        banners[place.Owner] = place.Score;
    for (size_t i = 0; i < ladder.size(); i++) {
        const PrizeTierData* league = nullptr;
        LeaderboardUtility::GetPrizeTierIndex(Ladder()->_prizeTiers, int(i) + 1, int(ladder.size()), &league);
        const std::string& owner = ladder[i].Owner;
        if (!league || !IsMadeUp(owner))
            continue;
        const int fights = Random::Default().Next(0, season->_maxScoresPerDay + 1);
        const int earned = fights * league->_battleBannerBaseValue / 2;
        _server.Boards.Put(*season, day, owner, banners[owner] + earned, *ladder[i].Squad);
    }
}

void ArenaLadder::CatchUp() const {
    if (!Ladder() || _server.MadeUpGuilds.empty())
        return;
    const DateTime today = UnixTimeUtility::Today();
    _server.Data.Run("CREATE TABLE IF NOT EXISTS arena_day (day INTEGER)");
    const auto known = _server.Data.Run("SELECT day FROM arena_day");
    const DateTime last = known.empty() ? today : UnixTimeUtility::FromUnixTime(std::stod(known[0][0]));
    if (last == today && !known.empty())
        return;

    std::vector<Entry> ladder = known.empty() ? MakeGuilds() : Read(last);
    if (known.empty() && Season())  // the week has been running for them, too
        for (DateTime day = LeaderboardUtility::GetLeaderboardStartDate(Season(), today); day < today; day = day.AddDays(1))
            EarnBanners(day, ladder);
    for (DateTime day = std::max(last, today.AddDays(-MOST_NIGHTS)); day < today; day = day.AddDays(1)) {
        EarnBanners(day, ladder);
        ChallengeEachOther(ladder);
    }
    Write(today, ladder);
    _server.Data.Run("DELETE FROM arena_day");
    _server.Data.Run("INSERT INTO arena_day VALUES (?)", {std::to_string(ToLong(UnixTimeUtility::ToUnixTime(today)))});
}
