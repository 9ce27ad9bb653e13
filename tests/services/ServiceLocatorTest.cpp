/*
 * Checks when services are made, found and disposed of, and in which order a state machine calls
 * its states. Clerk and Porter stand for the two kinds of provider: one makes its service at the
 * first Get, the other looks for a component in the scene each time. Named writes its calls into a
 * string of its own, which is compared at the end.
 */
#include "services/ServiceLocator.h"
#include "services/StateMachine.h"
#include "tests/Test.h"

struct Clerk : IResolvable {
    static inline int Resolved = 0, Disposed = 0;
    void InitialResolve() override {
        Resolved++;
        // The provider has to store the service before it calls this, or the inner Get would make
        // another one and never come to an end.
        EXPECT_EQ(ServiceLocator::Get<Clerk>(), this);  // no second one is made meanwhile
    }
    void Dispose() {
        Disposed++;
        // Fails the first time, to show that the reset logs the exception and goes on.
        if (Disposed == 1)
            throw std::runtime_error("the door is stuck");
    }
};
struct Porter : Component {
    OBJECT(Porter, Component)
};
FIELDS(Porter)

TEST(ServiceLocator, ServicesComeAtFirstUseAndGoWithTheReset) {
    // The counters are static, so a repeated run would start from old numbers.
    Clerk::Resolved = Clerk::Disposed = 0;
    ServiceLocator::Bind<Clerk>(std::make_shared<SingletonProvider<Clerk>>());
    ServiceLocator::Bind<Porter>(std::make_shared<HierarchyProvider<Porter>>());
    EXPECT_EQ(Clerk::Resolved, 0);
    EXPECT_EQ(ServiceLocator::Get<Clerk>(), ServiceLocator::Get<Clerk>());
    EXPECT_EQ(Clerk::Resolved, 1);

    EXPECT_EQ(ServiceLocator::Get<Porter>(), nullptr);
    Object* door = Object::Create("door");
    Porter* first = door->Add<Porter>();
    EXPECT_EQ(ServiceLocator::Get<Porter>(), first);
    door->Destroy();
    Porter* second = Object::Create("gate")->Add<Porter>();
    // The first Porter is destroyed, so an answer remembered from before would be stale.
    EXPECT_EQ(ServiceLocator::Get<Porter>(), second);

    ServiceLocator::SoftReset();
    EXPECT_EQ(Clerk::Disposed, 1);
    EXPECT_TRUE(TookError("Failed to Dispose IProvider SingletonProvider<Clerk>: std::runtime_error: the door is stuck"));
    // The reset drops the bindings as well, so asking again throws instead of making a new Clerk.
    EXPECT_THROW(ServiceLocator::Get<Clerk>(), std::logic_error);
    second->Destroy();
}

struct Named : State {
    void Enter() override { Said += "+"; }
    void Update() override { Said += "."; }
    void Exit() override { Said += "-"; }
    std::string Said;
};
struct Other : Named {};

TEST(StateMachine, ChangesInOrderAndTellsTheStateThatIsCurrentThen) {
    StateMachine<State> machine;
    auto* first = machine.RegisterState<Named>();
    auto* other = machine.RegisterState<Other>();
    std::vector<std::pair<State*, State*>> changes;
    machine.StateChangeSignal.AddListener([&](State* from, State* to) { changes.emplace_back(from, to); });
    // With no state yet, an update does nothing and leaves no dot in the string.
    machine.Update();
    machine.ChangeState<Named>();
    machine.ChangeState<Named>();
    machine.Update();
    machine.ChangeState(nullptr);
    // Changing to the current state isn't skipped: it is left and entered again, which is the "-+"
    // after the first plus. The change to null only leaves.
    EXPECT_EQ(first->Said, "+-+.-");
    EXPECT_EQ(machine.GetState<Other>(), other);
    EXPECT_EQ(changes, (std::vector<std::pair<State*, State*>>{{nullptr, first}, {first, first}, {first, nullptr}}));
    // State itself was never registered; being the base of registered states doesn't count.
    EXPECT_THROW(machine.GetState<State>(), std::out_of_range);
    EXPECT_TRUE(TookError("No State of type State is registered with the StateMachine."));
}
