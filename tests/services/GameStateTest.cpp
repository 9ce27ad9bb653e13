/*
 * Checks how long game states live and how scenes are loaded, shared, unloaded and searched.
 * States write one sign per call into Said, so that a whole life can be compared as one string.
 * Scenes come from small templates that SceneLoadingTest writes into a temporary folder, and Await
 * runs frames until a load or unload has finished. The tests depend on that, since nothing
 * proceeds while no frames run.
 */
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "services/DontDestroyOnLoadHelper.h"
#include "services/GameStateManager.h"
#include "services/SceneLoadingManager.h"
#include "services/SceneUtility.h"
#include "tests/server/TestServer.h"
#include "tests/start/EndClient.h"
#include "tests/Test.h"

// Shared by all states of a test, so it shows the order of calls but not which state made them.
// The fixture clears it before each test.
static std::string Said;

struct WorkState : GameState {
    void Enter() override { Said += "+"; }
    void Update() override { Said += "."; }
    void TearDown() override { Said += "x"; }
};
// Registered but never entered: it shows what happens to a state that was not in use.
struct RestState : WorkState {};

struct WorkManager : GameStateManager {
    OBJECT(WorkManager, GameStateManager)
public:
    void InitialResolve() override {
        _stateMachine.RegisterState<WorkState>();
        _stateMachine.RegisterState<RestState>();
    }
};
FIELDS(WorkManager)

struct GameStateTest : testing::Test {
    GameStateTest() {
        // Said is static and would otherwise begin with the signs of the test before.
        Said.clear();
        ServiceLocator::AllowUnbound(true);
        Templates::AddElement("Thing", [](Element&, Object&, auto&) { return true; });
    }
    ~GameStateTest() override {
        EndClient();
        ServiceLocator::AllowUnbound(false);
        Content::Shutdown();
    }
};

TEST_F(GameStateTest, GameStatesLiveAsLongAsTheirManager) {
    Object* object = Object::Create("manager");
    object->Add<WorkManager>();
    ServiceLocator::Bind<GameStateManager>(std::make_shared<HierarchyProvider<GameStateManager>>());
    auto* manager = ServiceLocator::Get<GameStateManager>();
    GameState* work = manager->ChangeState<WorkState>();
    Frame::Run(0.1);
    EXPECT_TRUE(work->Active());
    EXPECT_FALSE(manager->GetState<RestState>()->Active());
    EXPECT_EQ(manager->CurrentStateName(), "WorkState");
    object->Destroy();
    Frame::Run(0.1);
    // One Enter, one Update, then a TearDown for each of the two registered states, though
    // RestState was never entered. Destroying the object before the second frame also means no
    // second dot.
    EXPECT_EQ(Said, "+.xx");
    EXPECT_EQ(ServiceLocator::Get<GameStateManager>(), nullptr);
}

struct Driver : Component {
    OBJECT(Driver, Component)
};
FIELDS(Driver)

template <class T> static T Await(OperationOf<T> operation) {
    // Runs frames until the operation is done, then passes on its exception, so that a test can
    // expect it with EXPECT_THROW. The operation is taken by value, which is why a stored one has
    // to be moved in.
    EXPECT_TRUE(RunUntil([&] { return operation.IsDone(); }));
    if (operation.Exception())
        std::rethrow_exception(operation.Exception());
    return operation.Result();
}

struct SceneLoadingTest : GameStateTest {
    SceneLoadingTest() {
        WriteFile(Folder / "scenes/Yard.xml",
                  R"(<Thing><Thing><Thing class="Driver"/></Thing><Thing hidden="yes" class="Driver"/></Thing>)");
        WriteFile(Folder / "scenes/Cave.xml", R"(<Thing class="Driver"><Thing class="Driver DontDestroyOnLoadHelper"/></Thing>)");
        // No such class is registered, so building this scene fails with a TemplateError.
        WriteFile(Folder / "scenes/Broken.xml", R"(<Thing class="NoSuchClass"/>)");
        for (const char* name : {"Yard", "Cave", "Broken"})
            Templates::Add(std::string(name) + ".xml", ReadFile(Folder / "scenes" / (std::string(name) + ".xml")));
        Content::UseFolder(Folder);
    }
    ~SceneLoadingTest() override { std::filesystem::remove_all(Folder); }

    // Members are made before the constructor's body runs, so the folder is there when the scenes
    // are written.
    std::filesystem::path Folder = TemporaryFolder();
    AssetReference Yard{"scenes/Yard"}, Cave{"scenes/Cave"}, Broken{"scenes/Broken"};
    SceneLoadingManager Manager;
    Scene* Found = nullptr;
};

TEST_F(SceneLoadingTest, OneLoadForEverybody) {
    auto load = Manager.LoadScene(Yard);
    EXPECT_TRUE(Manager.IsLoading(Yard));
    EXPECT_FALSE(Manager.TryGetLoadedScene(Yard, Found));
    // Asked for while the first load is still under way. Only one scene may come of both, as the
    // count further down shows.
    Manager.LoadScene(Yard);
    Scene* scene = Await(std::move(load));
    EXPECT_EQ(scene->Name(), "Yard");
    EXPECT_EQ(Await(Manager.LoadScene(Yard)), scene);
    EXPECT_EQ(Scenes::Loaded().size(), 1u);

    Scene* cave = Await(Manager.LoadScene(Cave, Scenes::Mode::Additive));
    EXPECT_TRUE(Manager.TryGetLoadedScene(Yard, Found));
    Await(Manager.UnloadScene(Cave));
    EXPECT_EQ(Scenes::Find("Cave"), nullptr);
    // The pointer to the unloaded scene is used on purpose: the search must answer with null and
    // log an error.
    EXPECT_EQ(SceneUtility::GetRootComponent<Driver>(cave), nullptr);
    EXPECT_TRUE(TookError("on unloaded scene: Cave."));
    // Without the additive mode a load replaces what is there, so the Yard must be gone
    // afterwards.
    Await(Manager.LoadScene(Cave));
    EXPECT_FALSE(Manager.TryGetLoadedScene(Yard, Found));
}

TEST_F(SceneLoadingTest, FailureIsForgotten) {
    EXPECT_THROW(Await(Manager.LoadScene(Broken)), TemplateError);
    // The template is mended between the two loads. The second succeeds only if the manager hasn't
    // kept the failed load for this scene.
    Templates::Add("Broken.xml", "<Thing/>");
    EXPECT_EQ(Await(Manager.LoadScene(Broken))->Name(), "Broken");
}

TEST_F(SceneLoadingTest, NoLoadWhileItIsUnloaded) {
    Await(Manager.LoadScene(Yard));
    Task<> unload = Manager.UnloadScene(Yard), second = Manager.UnloadScene(Yard);
    // The unload reaches this state only after some frames. Asking for the scene now throws from
    // LoadScene itself, with no operation to wait for, while a second unload may simply join the
    // first.
    ASSERT_TRUE(RunUntil([&] { return Manager.IsUnloading(Yard); }));
    EXPECT_THROW(Manager.LoadScene(Yard), std::logic_error);
    EXPECT_TRUE(TookError("Can't load scene scenes/Yard that is in the middle of unloading"));
    Await(std::move(unload));
    Await(std::move(second));
    EXPECT_TRUE(Await(Manager.LoadScene(Yard)));
}

TEST_F(SceneLoadingTest, FindsDriversAndKeptObjects) {
    Scene* yard = Await(Manager.LoadScene(Yard));
    // The Driver found is the hidden one, so this search looks at inactive objects too. The other
    // search, below the roots, counts one of the two.
    EXPECT_EQ(SceneUtility::GetRootComponent<Driver>(yard)->Owner().ActiveSelf(), false) << "the one below isn't at the top";
    EXPECT_EQ(SceneUtility::GetRootComponentsInChidren<Driver>(yard).size(), 1u);

    Await(Manager.LoadScene(Cave));
    Await(Manager.LoadScene(Yard));
    // The kept object came with the Cave and has outlived it. It must be found before the Drivers
    // of the Yard that was loaded after it.
    EXPECT_EQ(&SceneObjectUtility::FindObjectOfType<Driver>()->Owner(), Scenes::Kept().front());
}
