/*
 * Plays out days in the tower for guilds of several levels and writes the averages as a Markdown
 * table. For each level and day, Climb makes a fresh TowerGuild and sends it against one floor
 * after another, until nobody can fight or the floors run out. What a hero has left is kept in the
 * account, not in the guild, so each fight starts from what Attack wrote there after the last one.
 */
#include "tools/fight/TowerTable.h"
#include "account/AccountManager.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "server/Neighbours.h"
#include "services/ServiceLocator.h"

// Two squads: whoever has rested goes first.
static constexpr const char* GUILD[] = {"brannoc", "isolde", "corvin", "ravenna", "durgan", "odo", "tamsin", "kestra"};

namespace {

// Also serves Write as the sum of several days; Floors stays 0 there, since only the range of it
// is shown.
struct Day {
    int Floors = 0, Fights = 0;
    float Seconds = 0;
};

/// What the server would keep of it.
class TowerGuild {
public:
    TowerGuild(Fight& fight, int level)
        : _fight(fight) {
        for (const char* hero : GUILD)
            _heroes.push_back(Neighbours::HeroOf(hero, level));
        // The account outlives the guild, so without this a new day would begin with the wounds of
        // the day before.
        Keep([](CloneTowerInfo& info) { info.TrackedCharacters.clear(); });
    }

    /// Answers whether it was won.
    bool Attack(const CloneTowerFloorData& floor, Shared<CloneTowerBattleInfo>& state, Day& day, int seed) {
        // Heroes with equal health keep their order from the fight before.
        std::ranges::stable_sort(_heroes, std::greater(), [&](const Shared<Character>& hero) { return HealthOf(*hero); });
        BattleStartParameters params{.BattleData = floor._battleData, .CloneTowerBattleInfo = state, .RandomSeed = seed};
        // One iterator runs through all squads, so no hero stands in two. With sizes 4 and 4 and
        // six heroes alive, the first squad gets the four healthiest and the second the other two.
        auto next = _heroes.begin();
        for (int size : params.BattleData->_squadSizes)
            for (auto& squad = params.PlayerComp.emplace_back(); std::ssize(squad) < size && next != _heroes.end(); ++next)
                if (HealthOf(**next) > 0)
                    squad.push_back(*next);
        std::erase_if(params.PlayerComp, [](const auto& squad) { return squad.empty(); });
        const BattleResult& result = _fight.Play(std::make_shared<BattleStartParameters>(params));
        day.Fights++;
        day.Seconds += float(result.TimeToCompletion);

        // A new state takes the old one's place in the caller's variable, so another attack on
        // this floor starts from this result.
        auto after = std::make_shared<CloneTowerBattleInfo>(Cloned(*state));
        after->BattleResult = std::make_shared<BattleResult>(Cloned(result));
        state = after;
        Keep([&](CloneTowerInfo& info) {
            for (const CharacterBattleResult& hero : result.CharacterResults) {
                PersistentCharacterInfo& left = info.TrackedCharacters[hero.Character->UnitDataID];
                left.IsAlive = hero.Alive;
                left.Health = hero.Alive ? hero.FinalHealth : 0;
            }
        });
        return result.Result != BattleProgressState::NotCompleted;
    }
    bool CanFight() const {
        return std::ranges::any_of(_heroes, [&](const Shared<Character>& hero) { return HealthOf(*hero) > 0; });
    }

private:
    static AccountManager& Accounts() { return *ServiceLocator::Get<AccountManager>(); }
    static float HealthOf(const Character& hero) {
        return ClientCharacterUtility::GetCloneTowerHealthPercent(1, Records(), *Accounts().UserAccount(), &hero);
    }
    // Changes a copy of the account and hands it over whole; HealthOf reads the new values from
    // then on.
    static void Keep(const std::function<void(CloneTowerInfo&)>& change) {
        auto account = std::make_shared<UserAccount>(Cloned(*Accounts().UserAccount()));
        change(account->CloneTowerInfo.Edit());
        Accounts().UpdateUserAccount(account, true);
    }

    Fight& _fight;
    std::vector<Shared<Character>> _heroes;
};

}  // namespace

static Day Climb(Fight& fight, int level, int seed) {
    Day day;
    TowerGuild guild(fight, level);
    for (const CloneTowerFloorData* floor : Records().Get<EvilCloneTowerGlobalsData>()->_floorData) {
        auto begun = std::make_shared<CloneTowerBattleInfo>();
        begun->FloorNumber = day.Floors + 1;
        for (const UnitDataList& squad : floor->_enemySquads)
            begun->EnemySquads.push_back(Cloned(squad));
        // A lost floor is attacked again with whoever still stands, under a new seed, and doesn't
        // count if they all fall. A floor won by the last survivors does count.
        for (Shared<CloneTowerBattleInfo> state = begun; !guild.Attack(*floor, state, day, seed++);)
            if (!guild.CanFight())
                return day;
        day.Floors++;
        if (!guild.CanFight())
            break;
    }
    return day;
}

std::string TowerTable::Write(Fight& fight, int days) {
    std::string table = "| the guild's level | floors a day | fights | seconds a fight |\n|---|---|---|---|\n";
    for (int level : {8, 10, 12, 14, 16, 18, 20}) {
        Day sum;
        int lowest = INT_MAX, highest = 0;
        for (int i = 0; i < days; i++) {
            // Days start from seeds 1000, 2000 and so on, the same for each level, so that the
            // levels meet like conditions.
            const Day day = Climb(fight, level, 1000 * (i + 1));
            sum.Fights += day.Fights;
            sum.Seconds += day.Seconds;
            lowest = std::min(lowest, day.Floors);
            highest = std::max(highest, day.Floors);
        }
        // Time is averaged over fights, not days: 10 fights in 600 seconds and 5 in 450 give 70.
        // Needs at least one day, as both averages divide by what was counted.
        table += Format("| {0} | {1} to {2} | {3:F1} | {4:F0} |\n", level, lowest, highest, float(sum.Fights) / float(days),
                        sum.Seconds / float(sum.Fights));
    }
    return table;
}
