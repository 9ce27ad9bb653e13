#include "combat/effects/BuffSimulation.h"
#include "combat/movement/DashState.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/content/Content.h"
#include "engine/navigation/NavMesh.h"
#include "model/data/Records.h"
#include "tests/battle/session/FightTest.h"
#include <future>

static constexpr int SHARES = 8;
static constexpr float BESIDE = 1.5f, LONGEST_IDLE = 5, ON_THE_MESH = 0.3f;

/// Sees what must never be seen in a battle, and says it in words.
class Referee : public Referable {
public:
    explicit Referee(UnitManager& units)
        : _units(units) {
        units.OnAbilityCastStarted.AddListener(this, &Referee::OnCast);
    }

    /// Empty while all is well.
    std::string Look(float seconds) {
        for (Unit* unit : _units.Units()) {
            if (unit->IsDestroyed() || !unit->IsAlive())
                continue;
            const Vec3 at = unit->Position();
            Watched& watched = _watched[unit];
            const bool hasMoved = std::exchange(watched.At, at) != at;
            const bool hasTurned = std::exchange(watched.Facing, unit->Forward()) != unit->Forward();
            const bool isLeaping = unit->StateMachine->Current<DashState>();
            if (hasMoved &&
                (!std::isfinite(at.x + at.y + at.z) || (!isLeaping && !NavMesh::SamplePosition({at.x, 0, at.z}, ON_THE_MESH))))
                return Format("{0} is off the ground at {1} {2} {3}", unit->Owner().Name(), at.x, at.y, at.z);
            watched.Idle = !hasMoved && !hasTurned && CouldAct(*unit) && HasEnemyBeside(*unit) ? watched.Idle + seconds : 0;
            if (watched.Idle > LONGEST_IDLE)
                return Format("{0} stands idle beside an enemy, in {1}", unit->Owner().Name(),
                              unit->StateMachine->NameOf(unit->StateMachine->CurrentState()));
        }
        return {};
    }

private:
    struct Watched {
        Vec3 At{1e9f}, Facing{0};
        float Idle = 0;
    };

    void OnCast(Unit* unit, std::shared_ptr<AbilityCommand>) { _watched[unit].Idle = 0; }
    static bool CouldAct(const Unit& unit) {
        return !unit.IsCasting() && !unit.IsCinematic() && !unit.Abilities().empty() && unit.Buffs->PreventedCapabilities.empty();
    }
    bool HasEnemyBeside(const Unit& unit) const {
        return std::ranges::any_of(_units.Units(), [&](const Unit* other) {
            return other->PlayerControlled != unit.PlayerControlled && other->IsAlive() && other->CanBeTargeted() &&
                   unit.DistanceToTarget(*other) < BESIDE;
        });
    }

    UnitManager& _units;
    std::unordered_map<Ref<Unit>, Watched> _watched;
};

/// FIGHT_SEEDS=100 plays so many seeds of every battle, in short frames and in long ones.
struct EveryBattleTest : FightTest, testing::WithParamInterface<int> {
    void Watch(BattleData* battle, int seed, float step) {
        SCOPED_TRACE(Format("fight {0} --seed {1}, in frames of {2}", battle->_guid, seed, step));
        Referee referee(*Units);
        Begin(Parameters(battle, seed));
        for (; !IsOver(); Step(step))
            ASSERT_EQ(referee.Look(step), "") << "after " << Encounters->BattleTime() << " seconds";
        EXPECT_LT(Result().TimeToCompletion, LONGEST) << "it doesn't end";
        EXPECT_EQ(std::exchange(LoggedErrors(), {}), std::vector<std::string>());
    }
};

TEST_P(EveryBattleTest, EndsAndNobodyStraysOrDawdles) {
    const char* wished = std::getenv("FIGHT_SEEDS");
    const int seeds = wished ? std::atoi(wished) : 2;
    int count = 0;
    for (BattleData* battle : AllRecords<BattleData>()) {
        if (!PlaysByItself(*battle))
            continue;
        if (count++ % SHARES == GetParam())
            for (int seed = 1; seed <= seeds; seed++) {
                Watch(battle, seed, STEP);
                Watch(battle, seeds + seed, 0.2f);
            }
    }
    EXPECT_GT(count, SHARES);
}
INSTANTIATE_TEST_SUITE_P(Catalogue, EveryBattleTest, testing::Range(0, SHARES));

static std::string OutputOf(const std::string& command) {
    std::string output;
    FILE* program = popen(command.c_str(), "r");
    for (int c; (c = std::fgetc(program)) != EOF;)
        output += char(c);
    EXPECT_EQ(pclose(program), 0) << command;
    return output;
}

/// OTHER_FIGHT=build/play/fight holds this build against another one.
TEST_F(FightTest, TheSameSeedGivesTheSameBattleHereAndInAnotherProcess) {
    auto play = [&](const char* battle, int seed) {
        const std::string outcome = Outcome(Play(Parameters(Get<BattleData>(battle), seed)));
        return LogText() + outcome;
    };
    const std::string first = play("mother-mires-kitchen", 7);
    EXPECT_NE(play("mother-mires-kitchen", 8), first);
    play("corpse-road", 1);
    EXPECT_EQ(play("mother-mires-kitchen", 7), first);

    const char* other = std::getenv("OTHER_FIGHT");
    const std::string program = other ? other : Content::FolderBesideProgram("fight").string();
    const std::string printed = OutputOf("'" + program + "' mother-mires-kitchen --seed 7 --log");
    EXPECT_EQ(printed.substr(0, printed.rfind(" speed=")), first);
}

TEST_F(FightTest, WorkOnAnotherThreadDoesNotChangeABattle) {
    Play(ParamsOf("toll-bridge"));
    const std::string undisturbed = LogText();

    Begin(ParamsOf("toll-bridge"));
    std::promise<void> done;
    Tasks::Work([end = done.get_future().share()] { end.wait_for(std::chrono::seconds(1)); });
    for (int frame = 0; frame < 30; frame++)
        Step();
    done.set_value();
    Finish();
    EXPECT_TRUE(LogText() == undisturbed);
}
