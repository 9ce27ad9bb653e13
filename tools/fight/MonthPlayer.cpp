/*
 * Plays a guild through simulated days against a GameServer in the same process, moving a stopped
 * clock by hand. LiveThrough sets the hour, and Visit logs in, alternates errands with fights
 * until the time is up or nothing is left to fight, and then farms. Requests go through Send,
 * which fetches _account anew and books the changes in Purse, so that decisions rest on the
 * server's latest state. Play simulates a fight locally between a start request and a completion
 * request. _account is null until the first login, so LiveThrough must run before anything reads
 * the account.
 */
#include "tools/fight/MonthPlayer.h"
#include "account/AccountManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "services/ServiceLocator.h"
#include "tools/fight/Fight.h"
#include <ranges>

static constexpr double HOUR = 3600, DAY = 24 * HOUR;
// Midnight in UTC, so that adding an hour from the habits gives that hour of the day.
static constexpr double FIRST_DAY = 1'769'904'000;  // in February 2026, when everything in the records has begun
static constexpr double BETWEEN_FIGHTS = 25;        // to choose, to load, and to look at the rewards
static constexpr double A_TAP = 3;

MonthPlayer::MonthPlayer(Fight& fight, const Habits& habits)
    : _fight(fight)
    , _habits(habits)
    , _server(":memory:", Neighbours(Content::FolderBesideProgram() / "neighbours.json"))
    , _now(FIRST_DAY) {
    // The random numbers and the clock are global. Resetting both lets a second player in the same
    // process start from the same seed and the same moment as the first.
    Random::Default() = Random(1);
    Clock::Stop(_now);
    _server.MadeUpGuilds = FromJson<std::vector<std::string>>(ReadFile(Content::FolderBesideProgram() / "rivals.json"));
    _server.People.MoveIn(_server);
}

std::optional<std::string> MonthPlayer::Send(const std::string& path, const std::string& query, const std::string& body) {
    // Wait and LiveThrough change only _now, so the clock has to catch up before the server
    // answers.
    Clock::Stop(_now);
    ServerRequest request;
    request.Path = path;
    request.Query = query;
    request.Body = body;
    const ServerReply reply = _server.Answer(request);
    // Fetched again even after a refusal. Whatever a caller took from _account before the call may
    // describe an older state.
    _account = _server.Find("player");
    CountPurse();
    return reply.Status == 200 ? std::optional(reply.Body) : std::nullopt;
}

void MonthPlayer::CountPurse() {
    // Compares what he owns now with what he owned after the previous request. Going from 100 of
    // something to 130 and then to 90 books 30 as earned and 40 as spent. A gain and a cost within
    // one request show only as their difference. As _owned starts empty, what the account holds at
    // the first login counts as earned.
    std::map<std::string, int> owned;
    for (const auto* things : {&_account->Currencies, &_account->CraftItems})
        for (const auto& [id, amount] : (*things)->Items)
            owned[id] = amount;
    owned["training"] = _account->TrainingXPInfo->TrainingXP;
    for (const auto& [id, amount] : owned)
        if (const int more = amount - _owned[id]; more != 0)
            (more > 0 ? Purse[id].Earned : Purse[id].Spent) += std::abs(more);
    _owned = owned;
}

int MonthPlayer::Has(const std::string& item) const {
    const auto found = _owned.find(item);
    return found == _owned.end() ? 0 : found->second;
}

int MonthPlayer::ArenaPlace() const {
    // Places count from 1; 0 stands for not being in the ranking.
    const auto ranking =
        _server.Boards.Ranking(*Records().Globals()->_pvpArenaLeaderboard.Data(), UnixTimeUtility::NowDateTime());
    const auto place = std::ranges::find(ranking, _account->Id, &Leaderboards::Place::Owner);
    return place == ranking.end() ? 0 : int(place - ranking.begin()) + 1;
}

void MonthPlayer::LiveThrough(int day) {
    _day = day;
    for (int hour : _habits.Hours) {
        // Sets the time outright, wherever the last visit left it. Day 2 and hour 18 give 172,800
        // + 64,800 = 237,600 seconds after FIRST_DAY. The hours have to be in ascending order, or
        // the clock would run backwards within a day.
        _now = FIRST_DAY + day * DAY + hour * HOUR;
        Visit();
    }
}

void MonthPlayer::Visit() {
    // In seconds. It is looked at before a fight and not during it, so the last one may push it
    // below zero.
    _left = _habits.Minutes * 60;
    Send("/api/auth/login/player/True", "sandbox=1", "");
    RunErrands();
    // Errands follow each fight, so that what it brought can be put to use before the next one is
    // chosen.
    while (_left > 0 && FightSomething())
        RunErrands();
    Farm();
    RunErrands();
}

MonthPlayer::Squad MonthPlayer::Heroes() const {
    Squad heroes = _account->UnlockedCharacters();
    // Callers depend on this order: Lineup takes the first hero who fits, and Power cuts the list
    // after five. Heroes of equal power keep the order that the account gave them.
    std::ranges::stable_sort(heroes, std::greater(), [this](const auto& hero) { return PowerOf(*hero); });
    return heroes;
}

int MonthPlayer::PowerOf(const Character& hero) const { return CharacterUtils::CalculatePowerLevel(&hero, *_account, Records()); }

int MonthPlayer::PowerOf(const std::vector<Squad>& squads) const {
    int power = 0;
    for (const Squad& squad : squads)
        for (const auto& hero : squad)
            power += hero ? PowerOf(*hero) : 0;
    return power;
}

int MonthPlayer::Power() const {
    Squad best = Heroes();
    // With three heroes the list stays at three. Resizing it to five regardless would add null
    // entries.
    best.resize(std::min<size_t>(5, best.size()));
    return PowerOf({best});
}

/// Whom the battle lends, and of his own the strongest: a tank in front, a healer in the third place.
std::vector<MonthPlayer::Squad> MonthPlayer::Lineup(const BattleData& battle, const Character* first) const {
    const bool isTower = BattleUtility::GetBattleType(&battle) == BattleType::CloneTower;
    const bool isArena = BattleUtility::GetBattleType(&battle) == BattleType::PvPArena;
    // Those who can't take part are struck out first. The rest are handed out slot by slot, and
    // whoever is taken leaves the list, so that nobody stands in two places.
    Squad left = Heroes();
    std::erase_if(left, [&](const auto& hero) { return CharacterUtils::EquipmentFloor(hero.get()) < battle._minimumGearTier; });
    if (isTower)
        std::erase_if(left,
                      [&](const auto& hero) { return !ClientCharacterUtility::GetCloneTowerIsAlive(*_account, hero.get()); });
    if (BattleUtility::GetBattleType(&battle) == BattleType::AllianceRaid)
        LeaveOutUsedUp(left, battle);
    std::vector<Squad> squads;
    for (int squad = 0; squad < std::ssize(battle._squadSizes); squad++) {
        Squad& members = squads.emplace_back();
        for (int slot = 0; slot < battle._squadSizes[size_t(squad)]; slot++) {
            if (squad < std::ssize(battle._npcCharacters) && slot < std::ssize(battle._npcCharacters[size_t(squad)]._unitList)) {
                // A lent unit fills its slot before any of his own is considered, and his own copy
                // of the same unit is struck out so that the two don't fight side by side.
                const UnitWrapperData& lent = battle._npcCharacters[size_t(squad)]._unitList[size_t(slot)];
                if (lent._unit.Data()) {
                    members.push_back(ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&lent));
                    std::erase_if(left, [&](const auto& hero) { return hero->UnitDataID == lent._unit._guid; });
                    continue;
                }
            }
            const auto* rule = ClientCharacterUtility::GetCharacterRequirementForSquadSlot(&battle, squad, slot);
            const ClassRoleType wanted = slot == 0   ? ClassRoleType::Tank
                                         : slot == 2 ? ClassRoleType::Support
                                                     : ClassRoleType::Damage;
            // If a hero was passed in, he alone fits, whatever his role and the slot's rule.
            // Otherwise the rule has to be met, and an arena squad takes no second epic hero.
            auto fits = [&](const Shared<Character>& hero, bool anyRole) {
                if (first)
                    return hero->UnitDataID == first->UnitDataID;
                const bool isSecondEpic =
                    isArena && ClientCharacterUtility::IsEpic(hero.get()) &&
                    std::ranges::any_of(members, [](auto& member) { return ClientCharacterUtility::IsEpic(member.get()); });
                return !isSecondEpic && (anyRole || CharacterUtils::GetCharacterClass(hero.get())->_role == wanted) &&
                       (!rule || CharacterUtils::IsMatch(hero.get(), *rule));
            };
            // Takes the strongest with the wanted role, or else the strongest of any role. The
            // rule and the epic limit hold in both searches. If no support is left for the third
            // slot, a second tank may stand there.
            auto found = std::ranges::find_if(left, [&](const auto& hero) { return fits(hero, false); });
            if (found == left.end())
                found = std::ranges::find_if(left, [&](const auto& hero) { return fits(hero, true); });
            // Cleared after one slot, whether he was found or not, so that the others are filled
            // in the usual way.
            first = nullptr;
            if (found == left.end())
                continue;
            members.push_back(*found);
            left.erase(found);
        }
    }
    // A slot that nobody fits is passed over and not kept as null. Once the empty squads are gone,
    // squads.front() has somebody in it whenever the list itself isn't empty.
    std::erase_if(squads, [](const Squad& squad) { return squad.empty(); });
    return squads;
}

/// At the level that the battle asks for or just below it, and after a defeat only once he has grown.
bool MonthPlayer::Dares(const BattleData& battle, const std::vector<Squad>& squads) const {
    if (squads.empty() || !Affords(battle._cost))
        return false;
    // Averages the levels of the first squad alone. A recommended level of 20 asks for at least
    // 18.5.
    float levels = 0;
    for (const auto& hero : squads.front())
        levels += float(hero->CurrentLevel) / float(squads.front().size());
    // Play notes the power at each attempt, won or lost, so another try for more stars needs
    // growth as well. After an attempt with 1,000 the squads must have more than 1,030.
    const auto tried = _triedWith.find(battle._guid);
    return levels >= float(battle._recommendedCharacterLevel) - 1.5f &&
           (tried == _triedWith.end() || float(PowerOf(squads)) > 1.03f * float(tried->second));
}

bool MonthPlayer::Play(BattleStartParameters params, const std::string& rival) {
    const BattleData& battle = *params.BattleData;
    BattleStartRequest request;
    request.BattleData = params.BattleData;
    request.PvPOpponentId = rival;
    for (const Squad& squad : params.PlayerComp)
        for (const auto& hero : squad)
            request.Characters.push_back(hero->UnitDataID);
    // Noted before the request, so that Dares turns down a battle whose start was refused. No time
    // passes on a refusal, and Visit could otherwise choose the same battle again and again.
    _triedWith[battle._guid] = PowerOf(params.PlayerComp);
    const auto start = Answer(BATTLE_START, request);
    if (!start)
        return false;
    params.RandomSeed = start->BattleRandomSeed;
    params.MainTank = ClientCharacterUtility::GetMainTank(params.PlayerComp.front());
    // Comes after the start request, which has just renewed _account. A clone is handed over so
    // that the fight's side doesn't share the object that decisions are made from.
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(std::make_shared<UserAccount>(Cloned(*_account)), true);

    _fight.Begin(std::make_shared<BattleStartParameters>(params));
    double seconds = 0;
    // Battles that count as complete when all are dead get a time limit: the rest of the visit,
    // but at least 120 seconds. With 45 seconds left he still fights for 120. Other battles run
    // until they end by themselves.
    for (const double most = std::max(_left, 120.0); !_fight.IsOver(); seconds += Fight::STEP) {
        _fight.Step();
        if (battle._allDeadCountsAsComplete && seconds > most && !_fight.IsOver() && _fight.Encounters->BattleData())
            _fight.Encounters->ForceEndCombat(false, true);
    }
    auto result = std::make_shared<BattleResult>(Cloned(*_fight.Battle->BattleResult));
    result->Id = start->BattleGuid;
    result->BattleId = battle._guid;
    if (params.PvPMatchInfo)
        result->RankBattleInfo = params.PvPMatchInfo->BattleResult->RankBattleInfo;
    // The clock has to move before the report goes out, so that the server sees the battle end
    // later than it began. A fight of 90 seconds takes 90 + 25 = 115 from the visit.
    Wait(result->TimeToCompletion + BETWEEN_FIGHTS);
    BattleCompleteRequest report;
    report.Result = result;
    // A refused start is an ordinary no, but a refused result means that the simulation and the
    // server disagree, so the whole run stops.
    if (!Ask(BATTLE_COMPLETE, report))
        throw std::runtime_error("The server refuses the result of " + battle._name);
    const bool isWon = result->Result != BattleProgressState::NotCompleted;
    Fights++;
    // A set, so that winning the same battle again doesn't raise BattlesWon.
    if (isWon)
        _firstWins.insert(battle._guid);
    else
        Losses++;
    if (BattleUtility::GetBattleType(&battle) == BattleType::DailyDungeon)
        DeepestFloor = std::max(DeepestFloor, result->LeaderboardScore);
    return isWon;
}

int MonthPlayer::StarsIn(const BattleData& battle) const {
    // A battle that belongs to events is judged by the active ones and has 0 stars while none is
    // on. Only a battle without events is looked up in the campaign.
    int stars = 0;
    const auto events = ScheduledEventUtility::GetEventDataForBattle(&battle);
    if (events.empty())
        CampaignUtility::IsBattleComplete(*_account, &battle, &stars);
    for (const ScheduledEventData* event : events)
        if (ScheduledEventUtility::GetActiveEvent(event, *_account))
            ScheduledEventUtility::IsEventBattleComplete(*_account, &battle, event, &stars);
    return stars;
}

/// The story's first, then those of other campaigns and of the feasts that are on.
std::vector<BattleData*> MonthPlayer::OpenBattles() const {
    std::vector<BattleData*> open;
    // The main campaign turns up again among all the records. Without the check for battles
    // already listed, its own would appear twice.
    auto add = [&](const CampaignData* campaign) {
        if (CampaignUtility::IsCampaignUnlocked(*_account, campaign))
            for (const WorldData* world : campaign->_worlds)
                for (BattleData* battle : world->_battles)
                    if (!CampaignUtility::IsBattleLocked(*_account, battle) && !std::ranges::count(open, battle) &&
                        CampaignUtility::MeetsBattleRequirements(*_account, battle))
                        open.push_back(battle);
    };
    // The order matters, because FightNewBattle and FightForStars take the first battle that will
    // do.
    add(Records().Globals()->_mainCampaign);
    // Weapon quests are left out, since FightNewBattle asks for them hero by hero.
    for (const CampaignData* campaign : AllRecords<CampaignData>())
        if (campaign->_guid != Records().Globals()->_weaponQuestCampaign._guid)
            add(campaign);
    for (const auto& own : _account->EventInfo->ActiveEvents)
        if (const auto* event = Records().Get<ScheduledEventData>(own->EventId, true))
            for (BattleData* battle : event->_eventBattles.list)
                if (!ScheduledEventUtility::IsEventBattleLocked(*_account, battle, event))
                    open.push_back(battle);
    return open;
}

/// What nobody has won yet comes first, then whatever he hasn't done for the longest time.
bool MonthPlayer::FightSomething() {
    if (FightNewBattle())
        return true;
    struct Mode {
        const char* Name;
        bool (MonthPlayer::*Play)();
    };
    // The names are keys in _lastTime. FightInUndercroft reads "undercroft" there itself, so the
    // two spellings must stay the same.
    std::vector<Mode> modes{{"challenge", &MonthPlayer::FightChallenge}, {"arena", &MonthPlayer::FightInArena},
                            {"tower", &MonthPlayer::FightInTower},       {"raid", &MonthPlayer::FightInRaid},
                            {"stars", &MonthPlayer::FightForStars},      {"undercroft", &MonthPlayer::FightInUndercroft}};
    // A mode that was never played reads as 0 and goes to the front, and equals keep the order of
    // the list. On the first visit the challenge is therefore tried before the arena.
    std::ranges::stable_sort(modes, std::less(), [this](const Mode& mode) { return _lastTime[mode.Name]; });
    for (const Mode& mode : modes)
        if ((this->*mode.Play)()) {
            _lastTime[mode.Name] = _now;
            return true;
        }
    return false;
}

bool MonthPlayer::FightNewBattle() {
    // No star means not won yet. The answer is true even after a defeat, because the visit's time
    // has been spent and there may be more to do.
    for (BattleData* battle : OpenBattles())
        if (const auto squads = Lineup(*battle); StarsIn(*battle) == 0 && Dares(*battle, squads)) {
            Play({.BattleData = battle, .PlayerComp = squads});
            return true;
        }
    // The strongest heroes get their quests first, and each is passed to Lineup so that he takes
    // part in his own.
    for (const auto& hero : Heroes()) {
        BattleData* quest = ClientCharacterUtility::GetNextWeaponQuest(hero.get(), *_account);
        if (!quest || !ClientCharacterUtility::WeaponQuestAvailable(*_account, hero.get(), true))
            continue;
        if (const auto squads = Lineup(*quest, hero.get()); Dares(*quest, squads)) {
            Play({.BattleData = quest, .PlayerComp = squads});
            return true;
        }
    }
    return false;
}

/// With three stars a battle can be farmed.
bool MonthPlayer::FightForStars() {
    // Battles without a star have had their turn in FightNewBattle, which FightSomething tries
    // first. Those with one or two are left for here.
    for (BattleData* battle : OpenBattles())
        if (const auto squads = Lineup(*battle); StarsIn(*battle) < 3 && Dares(*battle, squads)) {
            Play({.BattleData = battle, .PlayerComp = squads});
            return true;
        }
    return false;
}

bool MonthPlayer::FightChallenge() {
    for (const ChallengeData* challenge : AllRecords<ChallengeData>())
        if (ChallengeUtility::IsChallengeAvailable(challenge))
            for (BattleData* battle : challenge->_battles | std::views::reverse) {
                if (ChallengeUtility::IsChallengeBattleLocked(*_account, battle))
                    continue;
                const auto squads = Lineup(*battle);
                const int stars = StarsIn(*battle);
                // Tried from the last battle to the first. With three stars a farmable challenge
                // is left to Farm, while one that can't be farmed is fought again. A battle that
                // has a star already needs only its cost, not Dares.
                if (Affords(battle->_cost) && (challenge->_disallowFarm || stars < 3) && (stars > 0 || Dares(*battle, squads))) {
                    // Time passes only if the start was accepted. Where Dares was skipped, nothing
                    // else would keep Visit from choosing a refused battle endlessly.
                    const double before = _now;
                    Play({.BattleData = battle, .PlayerComp = squads});
                    return _now > before;
                }
            }
    return false;
}

/// The best placed of those whom he should beat, or else the weakest.
bool MonthPlayer::FightInArena() {
    const auto& rules = *Records().Get<PvPGlobalsData>();
    BattleData* bout = rules._pvpBattles.list.at(0);
    PvPMatchesRefreshRequest request;
    const auto offered = Affords(bout->_cost) ? Answer(REFRESH_PVP_MATCHES, request) : std::nullopt;
    if (!offered || offered->Matches.empty())
        return false;
    const auto squads = Lineup(*bout);
    const int own = PowerOf(squads);
    // Rivals weaker than his own squad sort as 0 and then by rank, the others as 1 and then by
    // power. With 5,000 of his own, a rival of 4,800 in place 40 beats one of 4,500 in place 90,
    // and one of 6,000 in place 10 comes last.
    const PvPArenaMatch& match = *std::ranges::min_element(offered->Matches, std::less(), [&](const PvPArenaMatch& rival) {
        int power = 0;
        for (const CharacterBattleResult& member : rival.BattleResult->CharacterResults)
            power += CharacterUtils::CalculatePowerLevel(member, Records());
        return power < own ? std::pair(0, rival.OpponentRank) : std::pair(1, power);
    });
    Play({.BattleData = bout,
          .PlayerComp = squads,
          .SquadTactics = {rules._tacticsOptions.at(0)},
          .PvPMatchInfo = std::make_shared<PvPArenaMatch>(Cloned(match))},
         match.OpponentId);
    return true;
}

/// Until half his guild has fallen.
bool MonthPlayer::FightInTower() {
    // Asked first because it renews _account, from which the floor is read next.
    Ask(REFRESH_CLONE_TOWER);
    const auto floor = CloneTowerUtility::GetCurrentBattleFloor(*_account->CloneTowerInfo);
    if (!floor || _account->FeatureUnlocks->Get(Records().Get<FeatureUnlockGlobalsData>()->_cloneTower._guid) == false)
        return false;
    BattleData* battle =
        CloneTowerUtility::GetFloorData(Records().Get<EvilCloneTowerGlobalsData>(), floor->FloorNumber)->_battleData;
    const auto squads = Lineup(*battle);
    // Lineup has left out the fallen, so he stops once fewer than three can go. Dares isn't asked:
    // neither his level nor an earlier defeat holds him back here.
    if (squads.empty() || squads.front().size() < 3)
        return false;
    if (Play({.BattleData = battle,
              .CloneTowerBattleInfo = std::make_shared<CloneTowerBattleInfo>(Cloned(*floor)),
              .PlayerComp = squads}))
        HighestFloor = std::max(HighestFloor, floor->FloorNumber);
    return true;
}

bool MonthPlayer::FightInUndercroft() {
    BattleData* battle = Records().Globals()->_dailyDungeon;
    // Needs 12 hours since the last run and four minutes of the visit. FightSomething notes the
    // time after a fight, so the hours count from its end. A run that never happened reads as 0
    // and doesn't hold back the first.
    if (_now - _lastTime["undercroft"] < 12 * HOUR || _left < 240 ||
        !_account->FeatureUnlocks->Get(Records().Get<FeatureUnlockGlobalsData>()->_dailyDungeon._guid))
        return false;
    Play({.BattleData = battle, .PlayerComp = Lineup(*battle)});
    return true;
}

/// Whatever energy is left goes where a material is missing, else to the furthest battle with three stars.
void MonthPlayer::Farm() {
    std::vector<BattleData*> open = OpenBattles();
    for (const ChallengeData* challenge : AllRecords<ChallengeData>())
        if (ChallengeUtility::IsChallengeAvailable(challenge) && !challenge->_disallowFarm)
            std::ranges::copy(challenge->_battles, std::back_inserter(open));
    std::erase_if(open, [this](const BattleData* battle) {
        return !battle->_cost._energy || battle->_cost._amount <= 0 || StarsIn(*battle) < 3;
    });
    // Both passes below walk this order, so the energy goes to the highest level first.
    std::ranges::stable_sort(open, std::greater(), &BattleData::_recommendedCharacterLevel);
    auto farm = [this](BattleData* battle, int most) {
        FarmBattleRequest request;
        request.BattleData = battle;
        // Counts up while one more is affordable. With 20 energy, a cost of 6 and a limit of 4 it
        // stops at 3, because a fourth would need 24.
        while (request.Attempts < most && Affords(battle->_cost, request.Attempts + 1))
            request.Attempts++;
        if (request.Attempts > 0 && Ask(FARM_BATTLE, request))
            Wait(A_TAP);
    };
    // Worked out once, so a material found on the way still counts as missing for the rest of the
    // pass.
    const std::set<std::string> missing = MissingMaterials();
    // At most four attempts each, so that one battle doesn't eat the energy for the others with
    // missing materials. The second pass spends what remains.
    for (BattleData* battle : open)
        if (std::ranges::any_of(LootUtility::AllPossibleLoot(battle->_winLootBox, true, true),
                                [&](const LootData& loot) { return missing.contains(loot._data._guid); }))
            farm(battle, 4);
    for (BattleData* battle : open)
        farm(battle, 20);
}
