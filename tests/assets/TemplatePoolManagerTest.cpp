/*
 * Checks how template instances are lent out, taken back and reused, and how many effects may run
 * at once. Retrieve gives an idle instance or makes a new one, and Release normally stores it for
 * a later Retrieve. InitializePoolParent has to come first, and calling it again forgets the pools
 * made so far. PooledSpark writes down what the pool tells it, so a test can read the history of
 * an instance.
 */
#include "assets/TemplatePoolManager.h"
#include "assets/AutoKillParticleSystem.h"
#include "engine/render/Particles.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"
#include "tests/Test.h"

struct PooledSpark : Component, IPoolable {
    OBJECT(PooledSpark, Component)
public:
    void OnRetrievedFromPool() override { Said += "+"; }
    void OnReleasedToPool() override { Said += "-"; }
    std::string Said;
};
FIELDS(PooledSpark)

struct TemplatePoolManagerTest : testing::Test {
    TemplatePoolManagerTest() {
        Templates::AddElement("Thing", [](Element&, Object&, auto&) { return true; });
        Templates::Add("Spark.xml", R"(<Thing class="PooledSpark"/>)");
        Templates::Add("Stone.xml", "<Thing/>");
        manager = Object::Create("pools")->Add<TemplatePoolManager>();
    }
    ~TemplatePoolManagerTest() override {
        Frame::RequestReset({});
        Frame::Run(0.1);
        Templates::Clear();
    }
    TemplatePoolManager* manager;
    Pattern spark() { return Templates::PatternOf("Spark"); }
};

TEST_F(TemplatePoolManagerTest, InstancesAreReusedAndTold) {
    EXPECT_EQ(manager->Retrieve(spark()), nullptr);
    EXPECT_TRUE(TookError("prefab pool manager is not initialized"));
    manager->InitializePoolParent();

    Object* place = Object::Create("place");
    Object* first = manager->Retrieve(spark(), place);
    EXPECT_EQ(first->Parent(), place);
    manager->Release(first);
    // The second release must change nothing: had it stored the instance twice, both retrievals
    // below would hand out the same object. It must not add a second minus to the history either.
    manager->Release(first);
    EXPECT_FALSE(first->ActiveSelf());
    EXPECT_EQ(first->Parent()->Name(), "InactivePrefabPoolObjects");
    EXPECT_EQ(manager->Retrieve(spark()), first);
    EXPECT_TRUE(first->ActiveInHierarchy());
    EXPECT_NE(manager->Retrieve(spark()), first);
    EXPECT_EQ(first->Get<PooledSpark>()->Said, "+-+");

    // Becomes false when the object is destroyed, which the raw pointer could not show.
    const Ref<Object> unpooled = first;
    TemplatePoolManager::Debug_DisablePrefabPools = true;
    manager->Release(first);
    TemplatePoolManager::Debug_DisablePrefabPools = false;
    EXPECT_FALSE(unpooled);
}

TEST_F(TemplatePoolManagerTest, StrangersAndLostInstances) {
    manager->InitializePoolParent();
    Ref<Object> stranger = Object::Create("stranger"), old = manager->Retrieve(spark()), free = manager->Retrieve(spark());
    // An object that came from no pool is destroyed instead of stored.
    manager->Release(stranger);
    EXPECT_FALSE(stranger);

    manager->Release(free);
    // Destroyed while it lies idle in the pool, so the next retrieval has to pass over it, log the
    // loss and make a new one.
    free->Destroy();
    Ref<Object> next = manager->Retrieve(spark());
    EXPECT_TRUE(next);
    EXPECT_TRUE(TookError("Found a destroyed object in pool for Spark"));
    manager->Release(free);

    manager->InitializePoolParent();
    manager->Release(old);
    EXPECT_FALSE(old) << "it belonged to a pool before the clearing";
    EXPECT_TRUE(next);
}

TEST_F(TemplatePoolManagerTest, CustomReleaseLeavesInstancesWhereTheyAre) {
    manager->InitializePoolParent();
    EXPECT_TRUE(manager->TryCreatePool(spark(), true));
    EXPECT_FALSE(manager->TryCreatePool(spark(), true));
    Object* place = Object::Create("place");
    Object* instance = manager->Retrieve(spark(), place);
    // A pool made with custom release only tells the instance; it neither switches it off nor
    // moves it away.
    manager->Release(instance);
    EXPECT_TRUE(instance->ActiveSelf());
    EXPECT_EQ(instance->Parent(), place);
    EXPECT_EQ(instance->Get<PooledSpark>()->Said, "+-");
    // Stone holds no IPoolable component that could be told of a release. The error is logged, yet
    // the call returns true.
    EXPECT_TRUE(manager->TryCreatePool(Templates::PatternOf("Stone"), true));
    EXPECT_TRUE(TookError("Stone can't create custome release pool"));
}

TEST_F(TemplatePoolManagerTest, OnlyEffectsThatMatterPassTheCap) {
    // Before initialization effects are allowed but not counted.
    EXPECT_TRUE(manager->IncrementFXCount(VFXPriority::Default));
    EXPECT_EQ(manager->NumFX(), 0);
    manager->InitializePoolParent();
    for (int i = 0; i < 100; i++)
        EXPECT_TRUE(manager->IncrementFXCount(VFXPriority::Default));
    // With 100 running, a default effect is refused; a high one passes and is still counted,
    // giving 101.
    EXPECT_FALSE(manager->IncrementFXCount(VFXPriority::Default));
    EXPECT_TRUE(manager->IncrementFXCount(VFXPriority::High));
    EXPECT_EQ(manager->NumFX(), 101);
}

TEST_F(TemplatePoolManagerTest, EffectsComeBackByThemselves) {
    ServiceLocator::Bind<TemplatePoolManager>(std::make_shared<HierarchyProvider<TemplatePoolManager>>());
    manager->InitializePoolParent();
    manager->IncrementFXCount(VFXPriority::Default);
    Object* effect = manager->Retrieve(Templates::PatternOf("Stone"));
    auto* end = effect->Add<AutoKillParticleSystem>();
    end->IsPooled = end->DoDecrimentFXCount = true;
    end->SetDelayDeathTime(0.15f);
    auto* particles = effect->Add<Particles>();
    // The delay of 0.15 seconds is not over after 0.1 but is after 0.2, and the return also takes
    // the effect off the count.
    Frame::Run(0.1);
    EXPECT_TRUE(effect->ActiveSelf());
    Frame::Run(0.1);
    EXPECT_FALSE(effect->ActiveSelf()) << "the delay counts, not the particles";
    EXPECT_EQ(manager->NumFX(), 0);

    EXPECT_EQ(manager->Retrieve(Templates::PatternOf("Stone")), effect);
    Frame::Run(0.1);
    EXPECT_TRUE(effect->ActiveSelf());
    particles->Stop();
    particles->Clear();
    Frame::Run(0.1);
    EXPECT_FALSE(effect->ActiveSelf());
    ServiceLocator::SoftReset();
}
