/*
 * Drives the scene system through its public calls: a test registers templates as XML text,
 * instantiates or creates objects, advances time by hand with Frame::Run, and checks what is left.
 * Lifecycle callbacks append to one shared string, so a single comparison covers both which
 * callbacks ran and in what order. Templates, objects and that string are global, so the fixture
 * cleans up before and after each test. Much of the work, such as destruction, loading and resets,
 * is finished by a later frame, so the place of each Frame::Run between the checks matters.
 */
#include "engine/scene/Scene.h"
#include "engine/scene/Pattern.h"
#include "tests/Test.h"

// Shared by all Talkers. Said() hands it out and empties it, so each expectation covers only what
// happened since the previous one.
static std::string Calls;

// Not derived from Component, so finding a component through it needs a cast across to another
// base rather than up the component hierarchy.
struct IHeard {
    virtual ~IHeard() = default;
};

// Records its callbacks and has one field of each kind a template has to deal with: text,
// reference, optional reference, list and pattern.
struct Talker : Component, IHeard {
    OBJECT(Talker, Component)
public:
    // The default tells a field that was not written from one that was written empty.
    std::string _word = "?";
    Ref<Talker> _friend;
    // Left unset in the tests. Templates::EmptyFields doesn't report it, while it does report an
    // empty _friend or _row.
    Optional<Talker> _rival;
    std::vector<Ref<Object>> _things;
    TemplateOf<Talker> _row;

    // Reads _word only after the wait, so a result of 1 shows that the component was still
    // readable by then, even if it was destroyed meanwhile.
    Task<> Wait(int* done) {
        co_await Seconds(1);
        *done = _word == "slow" ? 1 : 2;
    }
    // Has no end of its own, so it stops only when something stops it. The counter must live until
    // then.
    Task<> Blink(int* count) {
        while (true) {
            co_await NextFrame();
            ++*count;
        }
    }

protected:
    void OnCreated() override { Calls += _word + ".created "; }
    void OnEnabled() override { Calls += _word + ".enabled "; }
    void OnStarted() override { Calls += _word + ".started "; }
    void OnFrame() override { Calls += _word + ".frame "; }
    void OnDisabled() override { Calls += _word + ".disabled "; }
    void OnDestroyed() override { Calls += _word + ".destroyed "; }
};
FIELDS(Talker, _word, _friend, _rival, _things, _row)

struct Twins : Component {
    OBJECT(Twins, Component)
public:
    TemplateOf<Talker> _one, _other;
};
FIELDS(Twins, _one, _other)

static std::string Said() { return std::exchange(Calls, {}); }

struct SceneTest : testing::Test {
    SceneTest() {
        // Must come before Calls is cleared, because Talkers left by an earlier test log their
        // last callbacks here.
        Clean();
        Calls.clear();
        // The maker does nothing itself, so what a test sees comes from the attributes and the
        // nesting alone.
        Templates::AddElement("Thing", [](Element&, Object&, auto&) { return true; });
    }
    ~SceneTest() override { Clean(); }

    /// Others leave patterns and objects behind, which would count.
    static void Clean() {
        // The reset is only requested here and carried out by the next frame, hence the Run before
        // the templates are cleared.
        Frame::RequestReset({});
        Frame::Run(0.1);
        Templates::Clear();
    }
};

TEST_F(SceneTest, CallbacksComeInOrderAndOnlyWhileActive) {
    Templates::Add("Pair.xml", R"(<Thing class="Talker" _word="a"><Thing class="Talker" id="_friend" _word="b"/></Thing>)");
    Object* pair = Templates::Instantiate("Pair", nullptr);
    // The whole tree is created before any part of it is enabled, parents first.
    EXPECT_EQ(Said(), "a.created b.created a.enabled b.enabled ");
    Frame::Run(0.1);
    EXPECT_EQ(Said(), "a.started b.started a.frame b.frame ");
    pair->Get<Talker>()->_friend->SetActive(false);
    Frame::Run(0.1);
    EXPECT_EQ(Said(), "b.disabled a.frame ");
    Ref<Talker> second = pair->Get<Talker>()->_friend;
    pair->Destroy();
    EXPECT_FALSE(second);
    EXPECT_EQ(second->_word, "b");  // still readable in this frame
    Frame::Run(0.1);
    // There is no second b.disabled, since b was already switched off above.
    EXPECT_EQ(Said(), "a.disabled a.destroyed b.destroyed ");
    EXPECT_THROW(second->_word.clear(), MissingObject);
}

TEST_F(SceneTest, AReplacedTemplateIsReplacedInOthersToo) {
    Templates::Add("Outer.xml", "<Thing><Inner/></Thing>");
    // The first round instantiates Outer with the old Inner, so the second fails if anything
    // prepared for Outer is kept after Inner is replaced.
    for (const std::string word : {"old", "new"}) {
        Templates::Add("Inner.xml", R"(<Thing class="Talker" _word=")" + word + R"("/>)");
        EXPECT_EQ(Templates::Instantiate("Outer", nullptr)->GetInChildren<Talker>()->_word, word);
    }
}

TEST_F(SceneTest, AnElementFillsItsFieldAlsoIfItsMakerAddsAttributes) {
    Templates::AddElement("Place", [](Element& element, Object&, auto&) {
        // Long values and extra attributes make the element's storage likely to move while the
        // maker runs. The id written in the template must still fill _friend afterwards.
        element.Set("_word", std::string(200, 'x'));
        element.Set("tag", std::string(200, 'y'));
        return true;
    });
    Templates::Add("Map.xml", R"(<Thing class="Talker"><Place class="Talker" id="_friend"/></Thing>)");
    EXPECT_TRUE(Templates::Instantiate("Map", nullptr)->Get<Talker>()->_friend);
}

TEST_F(SceneTest, WhatIsPutUnderAnotherParentRunsAsLongAsThatIsOn) {
    Templates::Add("Tree.xml", R"(<Thing class="Talker" _word="a" tag="loot"><Thing class="Talker" _word="b"/>
        <Thing class="Talker" _word="c" hidden="yes"/></Thing>)");
    Object *tree = Templates::Instantiate("Tree", nullptr), *shelf = Object::Create("shelf");
    // c is hidden, so it isn't even created yet and logs nothing throughout this test.
    EXPECT_EQ(Said(), "a.created b.created a.enabled b.enabled ");
    tree->SetParent(shelf);
    // Both the old and the new place are active, so the move causes no callbacks.
    EXPECT_EQ(Said(), "");
    EXPECT_EQ(tree->Tag(), "loot");
    EXPECT_EQ(tree->Children()[0]->Tag(), "");

    Object* chest = Object::Create("chest");
    chest->SetActive(false);
    tree->SetParent(chest);
    EXPECT_EQ(Said(), "a.disabled b.disabled ");
    tree->SetParent(shelf);
    // Coming back enables them again but doesn't repeat the created callbacks.
    EXPECT_EQ(Said(), "a.enabled b.enabled ");
}

TEST_F(SceneTest, AStepThatFailsIsLoggedOnceAndTheFrameGoesOn) {
    // The step isn't removed at the end of the test, so its flag must outlive the function and be
    // off again before it returns.
    static bool fails;
    Frame::AddStep(Frame::Stage::Layout, [] {
        if (fails)
            throw std::runtime_error("no room");
    });
    fails = true;
    Frame::Run(0.1);
    Object* doomed = Object::Create("doomed");
    doomed->Add<Talker>();
    doomed->Destroy();
    Frame::Run(0.1);
    fails = false;
    // The object was destroyed in a frame whose Layout step threw, and still got its last
    // callback.
    EXPECT_TRUE(Said().ends_with("destroyed "));
    // The step failed in two frames but logged one error.
    EXPECT_EQ(LoggedErrors().size(), 1u);
    EXPECT_TRUE(TookError("no room"));
}

TEST_F(SceneTest, CopyPointsIntoItself) {
    Templates::Add("Family.xml", R"(<Thing class="Talker">
        <Thing class="Talker" id="_friend" _word="son"/><Thing id="_things"/><Thing id="_things"/><Thing class="Talker" id="_row" _word="row"/></Thing>)");
    Object* first = Templates::Instantiate("Family", nullptr);
    EXPECT_EQ(first->Children().size(), 3u);  // the pattern isn't shown
    // Changed after instantiation, so the clone must copy the present state and not start again
    // from the template.
    first->Get<Talker>()->_friend->_word = "changed";
    Talker* copy = first->Clone(nullptr)->Get<Talker>();
    EXPECT_EQ(copy->_friend->_word, "changed");
    // The reference must lead to the son inside the copy, not to the one in the original.
    EXPECT_TRUE(copy->_friend->Owner().IsInside(copy->Owner()));
    EXPECT_EQ(copy->_things.at(1)->Parent(), &copy->Owner());
    EXPECT_EQ(copy->_row.Instantiate(first)->_word, "row");
    EXPECT_EQ(Templates::EmptyFields(*first), "Family/_friend (Talker) has no _friend\nFamily/_friend (Talker) has no _row\n"
                                              "Family/_row (Talker) has no _friend\nFamily/_row (Talker) has no _row\n");
}

TEST_F(SceneTest, TwoFieldsMayShareAPattern) {
    // One id may name several fields, separated by a space.
    Templates::Add("Pair.xml", "<Thing class='Twins'><Thing id='_one _other' class='Talker' _word='row'/></Thing>");
    auto* twins = Templates::Instantiate("Pair", nullptr)->Get<Twins>();
    EXPECT_EQ(twins->_one.Instantiate(nullptr)->_word, "row");
    EXPECT_EQ(twins->_other.Instantiate(nullptr)->_word, "row");
}

TEST_F(SceneTest, ANewParentLeavesAThingWhereItIs) {
    Object *moved = Object::Create("moved"), *between = Object::Create("between", moved),
           *thing = Object::Create("thing", between);
    moved->SetPosition({3, 0, 0});
    // By default the world position is kept: thing stays at x = 3, which it had from moved.
    thing->SetParent(nullptr);
    EXPECT_EQ(thing->Position(), Vec3(3, 0, 0));
    thing->SetLocal({});
    // With false the local placement is kept instead: zero under between, which stands at x = 3,
    // gives 3 again.
    thing->SetParent(between, false);
    EXPECT_EQ(thing->Position(), Vec3(3, 0, 0));
}

TEST_F(SceneTest, AFieldWrittenEmptyIsClearedAndOneWithoutItsPlaceIsLeftAlone) {
    // The placeholder has nothing after its bar. If no word is given, the field isn't written and
    // stays "?". An explicit empty _word from outside, as in Muted, does clear it.
    Templates::Add("Inner.xml", R"(<Thing class="Talker" _word="{word|}"/>)");
    Templates::Add("Named.xml", R"(<Inner word="a"/>)");
    Templates::Add("Muted.xml", R"(<Named _word=""/>)");
    EXPECT_EQ(Templates::Instantiate("Inner", nullptr)->Get<Talker>()->_word, "?");
    EXPECT_EQ(Templates::Instantiate("Named", nullptr)->Get<Talker>()->_word, "a");
    EXPECT_EQ(Templates::Instantiate("Muted", nullptr)->Get<Talker>()->_word, "");
}

TEST_F(SceneTest, WrongTemplatesNameTheirPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"<Thing>\n<Thnig/></Thing>", "Bad.xml:2: there is no element or template <Thnig>"},
        {"<Thing class='Nobody'/>", "Bad.xml:1: there is no component Nobody"},
        {"<Thing class='Talker'>\n\n<Thing id='_fried'/></Thing>", "Bad.xml:3: no class above has a field _fried"},
        {"<Thing class='Talker' _things='1'/>", "Bad.xml:1: _things: this field can't be written in a template"},
        {"<Thing class='Talker'><Thing id='_friend'/></Thing>", "Bad.xml:1: _friend should be a Talker"},
        {"<Thing class='Talker'><Record id='_things'/></Thing>", "Bad.xml:1: _things is not a list of records"},
        {"<Thing id='a' id='b'/>", "Bad.xml:1: id is written twice"},
        {"<Thing _word='x'/>", "Bad.xml:1: no class here has a field _word"},
    };
    // Each failing Instantiate below must give back whatever it had built before it threw, or the
    // count would rise.
    int before = Referable::Count();
    for (auto& [text, message] : cases) {
        Templates::Add("Bad.xml", text);
        try {
            Templates::Instantiate("Bad", nullptr);
            ADD_FAILURE() << text;
        } catch (const TemplateError& error) {
            EXPECT_STREQ(error.what(), message);
        }
    }
    EXPECT_EQ(Referable::Count(), before);
    // Malformed XML fails already in Add, unlike the cases above, which are accepted there and
    // fail when instantiated.
    EXPECT_THROW(Templates::Add("Bad.xml", "<Thing>\n<Thing>\n</Thing>"), TemplateError);
    Templates::Add("Ring.xml", "<Thing><Gnir/></Thing>");
    Templates::Add("Gnir.xml", "<Thing><Ring/></Thing>");
    // Ring and Gnir contain each other, so expanding has to end in an error instead of recursing
    // without end.
    EXPECT_THROW(Templates::Expand("Ring"), TemplateError);
}

TEST_F(SceneTest, TaskKeepsItsObjectReadableAndRoutineEndsWithIt) {
    Talker* talker = Object::Create("one")->Add<Talker>();
    talker->_word = "slow";
    int done = 0, blinks = 0;
    // Start lets the task go on after its object is destroyed, while StartRoutine below ties it to
    // the component.
    Start(talker->Wait(&done));
    talker->StartRoutine(talker->Blink(&blinks));
    Frame::Run(0.1);
    EXPECT_EQ(blinks, 1);
    talker->Destroy();
    // Twelve frames of 0.1 make 1.2 seconds, enough to pass the one-second wait in Wait().
    for (int i = 0; i < 12; i++)
        Frame::Run(0.1);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(blinks, 1);
}

TEST_F(SceneTest, LoadDestroysAllButWhatIsKept) {
    Templates::Add("Yard.xml", R"(<Thing><Thing class="Talker" _word="yard"/></Thing>)");
    Ref<Object> kept = Object::Create("kept"), old = Object::Create("old");
    kept->KeepAcrossLoads();
    bool loaded = false;
    // The flag is a parameter and not a capture: the lambda is a temporary that is gone while the
    // coroutine is suspended, but parameters are copied into the coroutine's frame.
    Start([](bool* loaded) -> Task<> { *loaded = (co_await Scenes::Load("Yard"))->Find<Talker>() != nullptr; }(&loaded));
    EXPECT_TRUE(old);
    Frame::Run(0.1);
    EXPECT_TRUE(loaded);
    EXPECT_TRUE(kept);
    EXPECT_FALSE(old);
    Start([](bool* loaded) -> Task<> {
        co_await Scenes::Load("Nowhere");
        *loaded = false;
    }(&loaded));
    Frame::Run(0.1);
    // The failed load throws out of co_await, so the assignment after it doesn't run and loaded
    // stays true. The scene Yard remains as well.
    EXPECT_TRUE(loaded && TookError("there is no template Nowhere"));
    EXPECT_NE(Scenes::Find("Yard"), nullptr);
}

TEST_F(SceneTest, ATemplateThatNoneOfTheLastScenesUsedIsForgotten) {
    Templates::Add("Yard.xml", "<Thing/>");
    Templates::Add("Guest.xml", "<Thing/>");
    // The same id means the same pattern tree, a different one that it was built anew.
    auto guest = [] { return Templates::PatternOf("Guest").Tree()->InstanceId(); };
    auto loadScenes = [](int count) {
        for (; count > 0; count--) {
            Start(Scenes::Load("Yard"));
            Frame::Run(0.1);
            Frame::Run(0.1);
        }
    };
    const uint64_t first = guest();
    loadScenes(3);
    EXPECT_EQ(guest(), first);
    // The check above asked for Guest once more, so these six loads are counted from that use.
    loadScenes(6);
    EXPECT_NE(guest(), first);
}

TEST_F(SceneTest, ResetLeavesNothing) {
    int before = Referable::Count();
    Templates::Add("One.xml", R"(<Thing class="Talker"/>)");
    Templates::Instantiate("One", nullptr);
    Object::Create("kept")->KeepAcrossLoads();
    int blinks = 0;
    Start(Object::Create("x")->Add<Talker>()->Blink(&blinks));
    bool again = false;
    Frame::RequestReset([&] { again = true; });
    Frame::Run(0.1);
    EXPECT_TRUE(again);
    // Patterns hold objects too and survive the reset, so they must go before the count can match.
    Templates::ForgetPatterns();  // they are for the next start, too
    EXPECT_EQ(Referable::Count(), before);
    EXPECT_EQ(Tasks::Running(), 0);
}

TEST_F(SceneTest, ComponentsAreFoundByTheirInterface) {
    Object *root = Object::Create("root"), *asleep = Object::Create("asleep", root), *awake = Object::Create("awake", root);
    IHeard *first = asleep->Add<Talker>(), *second = awake->Add<Talker>();
    asleep->SetActive(false);
    EXPECT_EQ(root->Get<IHeard>(), nullptr);
    EXPECT_EQ(awake->Get<IHeard>(), second);
    // asleep comes first but is inactive and is passed over. Passing true below includes it, in
    // the order of the children.
    EXPECT_EQ(root->GetInChildren<IHeard>(), second);
    EXPECT_EQ(root->GetAllInChildren<IHeard>(true), (std::vector{first, second}));
}

TEST_F(SceneTest, WhatIsDestroyedBeforeItsFirstFrameGetsNone) {
    Object::Create("short-lived")->Add<Talker>()->Destroy();
    // Drops what was logged up to and including Destroy, so the disabled callback expected below
    // comes from the frame itself.
    Calls.clear();
    Frame::Run(0.01);
    EXPECT_EQ(Calls, "?.disabled ?.destroyed ");
}

/// Does what a test tells it to.
struct Puppet : Component {
    OBJECT(Puppet, Component)
public:
    // Both default to doing nothing, so the callbacks can call them without a check.
    Action WhenCreated = [] {}, WhenDisabled = [] {};
    bool Remains = false;

    // Uses its owner only after the wait, then throws, so that both the late access and the error
    // report of a destroyed component can be checked.
    Task<> Report(Later<bool> go, std::string* report) {
        co_await go;
        *report = Format("{0} at {1}", Owner().Name(), Owner().Position().x);
        throw std::runtime_error("too late");
    }

protected:
    void OnCreated() override { WhenCreated(); }
    void OnDisabled() override { WhenDisabled(); }
    bool LeavesRemains() const override { return Remains; }
};
FIELDS(Puppet)

TEST_F(SceneTest, WhatATaskKeepsOutlivesItsParentAndEveryLoad) {
    Templates::Add("Empty.xml", "<Thing/>");
    for (bool remains : {false, true}) {
        Object* parent = Object::Create("parent");
        // The child has no offset of its own. The 3 in the report comes from the parent, which the
        // loads have destroyed by then.
        parent->SetLocalPosition({3, 0, 0});
        Puppet* child = Object::Create("child", parent)->Add<Puppet>();
        child->Remains = remains;
        Ref<Puppet> kept = child;
        Later<bool> go;
        std::string report;
        Start(child->Report(go, &report));
        child->Destroy();
        for (int load = 0; load < 3; load++) {
            Frame::Run(0.1);
            Start(Scenes::Load("Empty"));
        }
        go.Resolve(true);
        Frame::Run(0.1);
        EXPECT_EQ(report, "child at 3");
        EXPECT_TRUE(TookError("child (Puppet): std::runtime_error: too late"));
        // Once the task has ended nothing keeps the component readable. The Ref alone doesn't.
        EXPECT_FALSE(kept.Readable());
    }
}

TEST_F(SceneTest, WhatIsSwitchedOnAgainWhileItFallsAsleepIsWhollyAwake) {
    Object* root = Object::Create("root");
    Puppet* stubborn = root->Add<Puppet>();
    Talker *beside = root->Add<Talker>(), *below = Object::Create("child", root)->Add<Talker>();
    // Switches root on again from inside its own deactivation, which may not have reached beside
    // and below yet. None of them may end up half asleep.
    stubborn->WhenDisabled = [root] { root->SetActive(true); };
    root->SetActive(false);
    EXPECT_TRUE(root->ActiveInHierarchy());
    EXPECT_TRUE(stubborn->ActiveAndEnabled() && beside->ActiveAndEnabled() && below->ActiveAndEnabled());
}

TEST_F(SceneTest, TheLastCallbacksMayAddToWhatIsBeingDestroyed) {
    Object* root = Object::Create("root");
    Object* child = Object::Create("child", root);
    child->Add<Puppet>()->WhenDisabled = [=] {
        // A Talker added here would log as "?". The expected text has no such entry.
        child->GetOrAdd<Talker>();
        // Adds a child to root while root is being destroyed.
        Object::Create("late", root);
    };
    child->Add<Talker>()->_word = "beside";
    Object::Create("sibling", root)->Add<Talker>()->_word = "sibling";
    Calls.clear();
    root->Destroy();
    Frame::Run(0.1);
    EXPECT_EQ(Said(), "beside.disabled beside.destroyed sibling.disabled sibling.destroyed ");
}

TEST_F(SceneTest, ARoutineMayStartWhileItsComponentIsStillWaking) {
    for (bool staysAwake : {true, false}) {
        Object* root = Object::Create("root");
        root->SetActive(false);
        Puppet* first = root->Add<Puppet>();
        Talker* second = root->Add<Talker>();
        int blinks = 0;
        // Runs only when root is switched on, as components added to an inactive object aren't
        // created until then. The routine thus starts on second while first is still in its
        // created callback.
        first->WhenCreated = [&] {
            second->StartRoutine(second->Blink(&blinks));
            root->SetActive(staysAwake);
        };
        root->SetActive(true);
        Frame::Run(0.1);
        // If root is switched off again within the callback, the routine must not get even one
        // frame.
        EXPECT_EQ(blinks, staysAwake ? 1 : 0);
        // Ends the routine, which holds the address of this round's blinks.
        root->Destroy();
    }
}
