#include "engine/render/World.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/render/FigureAnimator.h"
#include "engine/render/Line.h"
#include "engine/render/Locator.h"
#include "engine/render/Particles.h"
#include "engine/render/SceneMesh.h"
#include "engine/render/Sprite.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

struct WorldTest : testing::Test {
    WorldTest() {
        LoadWorldFiles(Content::FolderBesideProgram());
        Templates::SetPreview(true);  // the game's classes aren't there
    }
    ~WorldTest() override {
        Frame::RequestReset({});
        Frame::Run(0.1);
        Templates::SetPreview(false);
        Templates::Clear();
    }
    Object* Make(const std::string& xml) {
        Templates::Add("Made.xml", xml);
        Templates::ForgetPatterns();
        return Templates::Instantiate("Made", nullptr);
    }
};

TEST_F(WorldTest, BonesLieWhereThePoseSays) {
    const Rig& rig = WorldStyle::Current().Skeleton();
    Pose pose;
    pose.At[Pose::RightHand] = {0.3f, 0, 0.1f};
    pose.At[Pose::LeftHand] = {-9, 0, 0};
    pose.At[Pose::RightFoot] = {0.1f, 0, 0};
    pose.At[Pose::LeftFoot] = {-0.1f, 0.2f, 0};
    pose.Turn[Pose::Chest] = {0, 90, 0};
    Rig::BoneArray bones;
    rig.PlaceBones(pose, {1, 1, 1}, {}, bones);
    auto expect = [&](int bone, Vec3 at) {
        EXPECT_LT(glm::distance(Vec3(bones[size_t(bone)][3]), at), 0.002f) << Rig::BoneName(bone);
    };
    expect(Rig::Chest, {0, 0.64f, 0});     // hips 0.56, chest 0.08 above
    expect(Rig::Head, {0.01f, 1.01f, 0});  // 0.37 above and 0.01 before it, which is to the right now
    expect(Rig::RightHand, {0.1f, 0.64f, -0.3f});
    expect(Rig::RightFoot, {0.1f, 0, 0});
    expect(Rig::LeftFoot, {-0.1f, 0.2f, 0});
    float reach = glm::distance(Vec3(bones[Rig::LeftHand][3]), Vec3(bones[Rig::LeftArm][3]));
    EXPECT_NEAR(reach, 0.4f * 1.02f, 0.002f);  // a limb doesn't grow
}

TEST_F(WorldTest, AFaceShowsWhatItIsToldWithTheFormsThatItHas) {
    const std::tuple<const char*, Face, std::string_view> CASES[] = {
        {"Odo", {}, "rightBrow leftBrow eyes lips"},
        {"Odo", {.Arcs = 1}, "rightBrow leftBrow arcs lips"},
        {"Odo", {.Smile = -1, .Mouth = 1}, "rightBrow leftBrow eyes gape"},
        {"Mourner", {.Arcs = 1, .Mouth = 1}, "rightBrow leftBrow eyes lips"}};
    for (auto& [name, face, shown] : CASES) {
        const Object* object = Templates::Instantiate(name, nullptr);
        const WorldModel& model = *object->Get<Figure>()->Model();
        Rig::BoneArray bones;
        model.Skeleton->PlaceBones(model.How->Rest, model.Proportions, {}, bones, face);
        std::string seen;
        for (int bone = Rig::RightBrow; bone < Rig::BoneCount; bone++)
            if (glm::length(Vec3(bones[size_t(bone)][0])) > 0)
                seen += (seen.empty() ? "" : " ") + std::string(Rig::BoneName(bone));
        EXPECT_EQ(seen, shown) << name;
    }
}

TEST_F(WorldTest, StandingFeetDontSlide) {
    Object* object = Templates::Instantiate("Durgan", nullptr);
    auto* figure = object->Get<Figure>();
    float x = 0, yaw = 90, worst = 0;
    int stood = 0, steps = 0;
    Vec3 before[2];
    bool flat[2] = {};
    for (int frame = 0; frame < 240; frame++) {  // walks, strikes, turns, runs, stands
        x += (frame < 60 ? 1.1f : frame >= 150 && frame < 200 ? -3.4f : 0) / 30;
        if (frame == 70)
            EXPECT_TRUE(figure->Play("BasicWeaponAttack"));
        if (frame >= 110 && frame < 140)
            yaw -= 6;
        object->SetLocal({{x, 0, 0}, Turned({0, yaw, 0}), Vec3(1)});
        Frame::Run(1 / 30.0);
        for (size_t i : {0, 1}) {
            Mat4 foot = object->World() * figure->Bones()[Rig::RightFoot + i * 3];
            Vec3 at(foot[3]);
            bool isFlat = at.y < 0.0005f && Normalized(Vec3(foot[1])).y > 0.99999f;
            if (isFlat && flat[i]) {
                worst = std::max(worst, glm::distance(at, before[i]));
                stood++;
            }
            steps += isFlat && !flat[i];
            before[i] = at;
            flat[i] = isFlat;
        }
    }
    EXPECT_LT(worst, 0.0001f);
    EXPECT_GT(stood, 150);
    EXPECT_GT(steps, 8);
}

TEST_F(WorldTest, WeaponCarriesItsLocator) {
    Object* object = Templates::Instantiate("Brannoc", nullptr);
    auto* cast = object->GetInChildren<Locator>();
    ASSERT_TRUE(cast && cast->Tag() == "cast");
    Vec3 rest = cast->Position();
    EXPECT_GT(rest.y, 0.5f);
    object->SetPosition({3, 0, 0});
    EXPECT_NEAR(cast->Position().x, rest.x + 3, 1e-4f);
    auto* figure = object->Clone(nullptr)->Get<Figure>();
    EXPECT_FALSE(figure->Play("Cartwheel"));
    EXPECT_TRUE(figure->Play("BasicWeaponAttack"));
    for (int i = 0; i < 6; i++)
        Frame::Run(1 / 30.0);
    EXPECT_GT(glm::distance(figure->Owner().GetInChildren<Locator>()->Position(), cast->Position()), 0.2f);
    for (int i = 0; i < 30; i++)
        Frame::Run(1 / 30.0);
    EXPECT_EQ(figure->Playing(), nullptr);
    EXPECT_TRUE(figure->Play("Dead"));
    for (int i = 0; i < 60; i++)
        Frame::Run(1 / 30.0);
    EXPECT_EQ(figure->PlayedShare(), 1);  // stays down
}

TEST_F(WorldTest, WrongScenesNameTheirPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"<Node>\n<Shape form='bxo' color='brass'/></Node>", "Made.xml:2: there is no form \"bxo\""},
        {"<Node>\n\n<Shape form='box' color='bras'/></Node>", "Made.xml:3: there is no colour \"bras\""},
        {"<Node><Shape form='box' color='brass' glwo='1'/></Node>", "Made.xml:1: <Shape> has no \"glwo\""},
        {"<Node><Shape form='box' color='brass' size='1 x'/></Node>", "Made.xml:1: size=\"1 x\" should be 1 to 3 numbers"},
        {"<Node><Shape form='box' color='brass' size='1 0 1'/></Node>", "Made.xml:1: a shape needs a size above 0"},
        {"<Node><Node><Shpae/></Node></Node>", "Made.xml:1: there is no element or template <Shpae>"},
        {"<Node><Node bone='head'/></Node>", "Made.xml:1: only a figure has bones"},
        {"<Node rig='humanoid'>\n<Node bone='tail'/></Node>", "Made.xml:2: there is no bone \"tail\""},
        {"<Node rig='humanoid' stance='lazy'/>", "Made.xml:1: there is no stance \"lazy\""},
        {"<Node><Light color='fire' reach='0'/></Node>", "Made.xml:1: a light reaches further than 0"},
        {"<Node><Node clip='jig'/></Node>", "Made.xml:1: there is no clip \"jig\""},
        {"<Node><Node when='Open=yes'/></Node>",
         "Made.xml:1: \"Open=yes\" is no condition such as Open, !Open, Stars=2 or Won+Stars>1"},
        {"<Node repeat='100000'/>", "Made.xml:1: repeat counts from 1 to 1000"},
    };
    for (auto& [text, message] : cases)
        try {
            Make(text);
            ADD_FAILURE() << text;
        } catch (const TemplateError& error) {
            EXPECT_STREQ(error.what(), message);
        }
    EXPECT_THROW(WorldStyle::Current().Read("rig.xml", "<rig><Stance name='a' like='b'/></rig>"), TemplateError);
}

TEST_F(WorldTest, BakedMeshesAreUsedAndBrokenOnesRefused) {
    std::string data = BakeWorld("Brannoc");
    Element element = Templates::Expand("Brannoc");
    auto model = WorldModel::Take(element);
    auto mesh = MeshLibrary::Current().Find(model->MeshKey());
    ASSERT_TRUE(mesh);  // it came with the content
    EXPECT_EQ(mesh, model->Mesh());
    int dark = 0;
    for (const WorldVertex& vertex : mesh->Vertices)
        dark += vertex.Occlusion < 128;
    EXPECT_GT(dark, 100);
    EXPECT_NEAR(mesh->High.y, 1.35f, 0.3f);
    MeshLibrary library;
    EXPECT_FALSE(library.AddBaked(data.substr(0, data.size() - 1)));
    const std::string one{1, 0, 0, 0};  // solid index: their count comes after the key and two other counts
    EXPECT_FALSE(library.AddBaked(std::string(data).replace(16, one.size(), one)));
    data[data.size() - 1] = char(0xFF);  // an index behind the last vertex
    EXPECT_FALSE(library.AddBaked(data));
    EXPECT_FALSE(library.Find(model->MeshKey()));
}

TEST_F(WorldTest, APlaceKeepsItsBakedMeshWhateverStandsInIt) {
    Templates::Add("Made.xml", "<HomeYard><Locator tag='exit' at='1 0 2'/><Particles color='gold'/></HomeYard>");
    Element element = Templates::Expand("Made");
    EXPECT_TRUE(MeshLibrary::Current().Find(WorldModel::Take(element)->MeshKey()));
}

TEST_F(WorldTest, CameraFindsPointsAndItsRival) {
    Make("<Node><Camera at='0 2 -10' look='0 2 0' view='90'/><Camera at='5 0 0' priority='-1'/></Node>");
    Camera* camera = Camera::Live();
    ASSERT_TRUE(camera);
    Camera::SetScreenSize({1600, 900});
    auto near = [](Vec3 a, Vec3 b) { return glm::distance(a, b) < 0.01f; };
    EXPECT_TRUE(near(camera->WorldToScreen({0, 2, 0}), {800, 450, 10}));
    EXPECT_TRUE(near(camera->WorldToScreen({0, 12, 0}), {800, 0, 10}));  // 45 degrees up: the upper edge
    EXPECT_TRUE(near(camera->WorldToViewport({0, 12, 0}), {0.5f, 1, 10}));
    EXPECT_TRUE(near(camera->ScreenToWorld(camera->WorldToScreen({3, 1, 7})), {3, 1, 7}));
    Camera::Ray ray = camera->RayThroughScreen({800, 900});
    EXPECT_TRUE(near(ray.From + ray.Way * std::sqrt(8.f), {0, 0, -8}));
    camera->SetEnabled(false);
    EXPECT_EQ(Camera::Live()->Owner().Position().x, 5);
}

TEST_F(WorldTest, ParticlesLiveAndEnd) {
    Object* object = Make("<Particles rate='100' life='0.5' duration='1' speed='2'><Particles rate='0'/></Particles>");
    auto* fire = object->Get<Particles>();
    auto run = [](float seconds) {
        for (int i = 0; i < int(seconds * 30 + 0.5f); i++)
            Frame::Run(1 / 30.0);
    };
    run(0.5f);
    EXPECT_NEAR(float(fire->Alive().size()), 45, 10);
    EXPECT_GT(fire->WorldBounds().High.y, 0.5f);
    run(1.5f);
    EXPECT_FALSE(fire->IsAlive());  // its duration is over, and all have ended
    fire->Restart();
    EXPECT_TRUE(fire->IsAlive());
    fire->Stop();
    fire->Emit(7);
    EXPECT_EQ(fire->Alive().size(), 7u);
    fire->SimulationSpeed = 0;
    run(2);
    EXPECT_TRUE(fire->IsAlive());
    fire->Clear();
    EXPECT_FALSE(fire->IsAlive());
    object->Children()[0]->Get<Particles>()->Emit(1);
    EXPECT_TRUE(fire->IsAlive());
    object->Children()[0]->SetActive(false);
    EXPECT_FALSE(fire->IsAlive()) << "what is switched off would never end";
}

TEST_F(WorldTest, ParticlesComeInTheirNumberHoweverLongAFrameIs) {
    const std::pair<const char*, size_t> cases[] = {
        {"burst='20'", 20}, {"burst='20' delay='0.6'", 20}, {"rate='105' duration='0.1' delay='0.6'", 10}};
    for (auto& [attributes, count] : cases)
        for (double step : {1 / 60.0, 0.25}) {
            SCOPED_TRACE(attributes);
            auto* particles = Make(std::string("<Particles life='3' ") + attributes + "/>")->Get<Particles>();
            auto run = [&](double seconds) {
                for (int i = 0; i < int(seconds / step + 0.5); i++)
                    Frame::Run(step);
            };
            for (int use = 0; use < 2; use++, particles->Restart()) {
                EXPECT_TRUE(particles->IsAlive());
                run(0.5);
                EXPECT_EQ(particles->Alive().size(), particles->_delay > 0 ? 0 : count);
                run(0.5);
                EXPECT_EQ(particles->Alive().size(), count);
                run(4);
                EXPECT_FALSE(particles->IsAlive());
            }
            particles->Destroy();
        }
}

TEST_F(WorldTest, ParticlesAreSlowedStretchedAndShaped) {
    auto draw = [&](const std::string& attributes) {
        auto* particles = Make("<Particles burst='1' life='9' spread='0' size='0.2' " + attributes + "/>")->Get<Particles>();
        for (int i = 0; i < 30; i++)
            Frame::Run(1 / 30.0);
        WorldPicture picture;
        particles->Draw(picture);
        const Vec3 first = picture.Quads.at(0).Corners[0].Position;
        Bounds bounds{first, first};
        for (const WorldPicture::Quad& quad : picture.Quads)
            for (const EffectVertex& corner : quad.Corners)
                bounds.Add({corner.Position, corner.Position});
        particles->Destroy();
        return std::tuple(bounds.Center().y, bounds.High - bounds.Low, picture.Quads.size());
    };
    const auto [height, size, quads] = draw("speed='10' stretch='0.1'");
    EXPECT_GT(height, 6);
    EXPECT_NEAR(size.x, 0.2f, 0.001f);
    EXPECT_NEAR(size.y, 1.2f, 0.31f);
    EXPECT_LT(std::get<0>(draw("speed='10' drag='10'")), 1.4f);
    const auto [rest, star, facets] = draw("speed='0' form='star'");
    EXPECT_NEAR(rest, 0, 0.001f);
    EXPECT_NEAR(star.y, 0.2f, 0.001f);
    EXPECT_GT(facets, quads);
}

static Picture Shot() {
    GlTarget target(160, 90);
    target.Bind();
    World::Draw();
    return target.Read();
}

static int Different(const Picture& a, const Picture& b) {
    int count = 0;
    for (size_t i = 0; i < a.Pixels.size(); i += 4)
        count += std::abs(a.Pixels[i] - b.Pixels[i]) + std::abs(a.Pixels[i + 1] - b.Pixels[i + 1]) > 12;
    return count;
}

TEST_F(WorldTest, FiguresAreSeenAndEqualOnesShareTheirCalls) {
    ASSERT_TRUE(Gl::Start());
    Object* scene = Make("<Node><Camera at='0 1 -8' look='0 1 0' view='20'/><Sky/><Shape form='disc' size='9 0.1 9' at='0 -0.1 "
                         "0' color='stone'/></Node>");
    Shot();  // draws the scenery's shadow, which is kept
    Picture empty = Shot();
    int before = World::LastCount().Calls;
    Object* first = Templates::Instantiate("Gnasher", scene);
    Picture one = Shot();
    EXPECT_GT(Different(empty, one), 300);
    EXPECT_EQ(World::LastCount().Calls, before + 3);  // shadow, colour, outline
    Templates::Instantiate("Gnasher", scene)->SetPosition({1, 0, 0});
    Picture two = Shot();
    EXPECT_GT(Different(one, two), 300);
    EXPECT_EQ(World::LastCount().Calls, before + 3);
    first->SetPosition({0, 0, -100});  // behind the camera
    first->Get<Figure>()->Properties.Set(MaterialProperty::_Color, Color{1, 1, 1, 0.4f});
    EXPECT_GT(Different(two, Shot()), 300);
    first->SetPosition({0, 0, 0});
    Picture ghost = Shot();
    EXPECT_GT(Different(two, ghost), 200);
    first->Get<Figure>()->Properties.Set(MaterialProperty::_Color, Color());
    first->Get<Figure>()->Properties.Set(MaterialProperty::_BlowoutColor, Color{0, 0, 0, 1});
    Picture black = Shot();
    EXPECT_LT(black.At(80, 50)[0] + black.At(80, 50)[1], 60);
    int marks = 0;
    auto mark = [&](World::Shapes& shapes) {
        marks++;
        shapes.Quad({-1, 0, -4}, {1, 0, -4}, {1, 2, -4}, {-1, 2, -4}, {1, 0, 0, 1});
    };
    World::OnPostRender.AddListenerOneShot(mark);
    EXPECT_EQ(Shot().At(80, 50)[0], 255);
    EXPECT_EQ(marks, 1);
}

TEST_F(WorldTest, NoShadowStaysBehind) {
    ASSERT_TRUE(Gl::Start());
    Make("<Node><Camera at='0 9 -9' look='0 0 0'/><Shape form='box' size='20 0.1 20' color='linen'/></Node>");
    Picture empty = Shot();
    for (const char* caster : {"<Node><Sun/><Shape form='box' size='3' color='stone'/></Node>", "<BogTroll/>",
                               "<Node><Shape form='box' size='0.3' repeat='9 9' step='0.4 0 0.4' color='stone'/></Node>"}) {
        Object* object = Make(caster);
        EXPECT_GT(Different(empty, Shot()), 100) << caster;
        object->SetPosition({0, -9, 0});  // under the floor, and still where the sun looks
        EXPECT_EQ(Different(empty, Shot()), 0) << caster;
        object->SetPosition({0, 0, 0});
        Shot();
        object->SetActive(false);
        EXPECT_EQ(Different(empty, Shot()), 0) << caster;
    }
}

TEST_F(WorldTest, OfALargeThingOnlyWhatIsInSightIsDrawn) {
    ASSERT_TRUE(Gl::Start());
    Object* row = Make("<Node><Sky/><Shape form='box' size='0.8' repeat='101' step='1 0 0' color='stone'/></Node>");
    const int triangles = int(row->GetInChildren<SceneMesh>()->Model()->Mesh()->SolidIndices / 3);
    Object* camera = Make("<Camera at='0 5 -9' look='0 0 0'/>");
    World::SetShadowDistance(0);
    const Picture middle = Shot();
    for (float x : {-30.f, 17.f, 40.f}) {
        camera->SetPosition({x, 5, -9});
        EXPECT_LT(Different(middle, Shot()), 20) << x;
        EXPECT_GT(World::LastCount().Triangles, 0);
        EXPECT_LT(World::LastCount().Triangles, triangles / 2);
    }
    World::SetShadowDistance(150);
}

TEST_F(WorldTest, LampLightsTheMiddleOfALargeFace) {
    ASSERT_TRUE(Gl::Start());
    Make("<Node><Camera at='0 9 -9' look='0 0 0'/><Shape form='box' size='20 0.1 20' color='stone-low'/></Node>");
    int unlit = Shot().At(80, 45)[0];
    Make("<Light at='0 1 0' color='fire' power='4' reach='3'/>");
    EXPECT_GT(Shot().At(80, 45)[0], unlit + 20);
}

TEST_F(WorldTest, OnlyWhatIsBuriedForGoodIsDropped) {
    const std::pair<const char*, bool> cases[] = {{"at='0 0.4 0'", true},
                                                  {"at='0 0.4 0' bone='head'", false},
                                                  {"at='0 1.01 0'", false}};  // its foot sees nothing but the box
    auto triangles = [](const std::string& shapes, bool baked) {
        Templates::Add("Made.xml", "<Node rig='humanoid'><Shape form='box' color='brass'/>" + shapes + "</Node>");
        Element element = Templates::Expand("Made");
        return WorldModel::Take(element)->BuildMesh(baked)->SolidIndices / 3;
    };
    for (auto [place, isBuried] : cases) {
        std::string stone = Format("<Shape form='slab' size='0.2' color='stone' {0}/>", place);
        EXPECT_EQ(triangles(stone, true), triangles(isBuried ? "" : stone, false)) << place;
    }
}

TEST_F(WorldTest, MotionPlaysBackwardsAtANegativeSpeed) {
    auto* figure = Templates::Instantiate("Gnasher", nullptr)->GetInChildren<Figure>();
    ASSERT_TRUE(figure->Play("BasicWeaponAttack", 1));
    float length = figure->Playing()->Length;
    figure->MotionSpeed = -2;
    Frame::Run(length / 8);
    EXPECT_NEAR(figure->PlayedShare(), 0.75f, 0.001f);
    Frame::Run(length);
    EXPECT_EQ(figure->Playing(), nullptr);
}

TEST_F(WorldTest, FewerPixelsFillTheSameScreen) {
    ASSERT_TRUE(Gl::Start());
    Templates::Instantiate("Gnasher", Make("<Node><Camera at='0 1 -8' look='0 1 0' view='20'/><Sky/></Node>"));
    Device::SetScreen({.Width = 160, .Height = 90});
    auto draw = [](int width, int height, int quality) {
        Device::SetResolution(width, height);
        World::SetQualityLevel(quality);
        GlTarget window(160, 90, 1);
        window.Bind();
        World::DrawOnScreen();
        return window.Read();
    };
    Picture jagged = draw(160, 90, 0), coarse = draw(32, 18, 2);
    Picture best = draw(160, 90, 2), smoothed = draw(160, 90, 1);
    EXPECT_GT(Different(jagged, smoothed), 20);
    EXPECT_LT(Different(best, smoothed), Different(best, coarse)) << "the right way up";
    World::SetQualityLevel(2);
    EXPECT_GT(Different(best, jagged), 20);
    EXPECT_GT(Different(best, coarse), Different(best, jagged));
    EXPECT_LT(Different(best, coarse), 160 * 90 / 4) << "the same view, all over";
    Device::Reset();
}

struct FigureAnimatorTest : WorldTest {
    FigureAnimatorTest() {
        std::string rig = ReadFile(Content::FolderBesideProgram() / "world/rig.xml");
        WorldStyle::Current().Read("rig.xml", rig.insert(rig.find("</rig>"), R"(
            <Motion name="Chant" time="1" loop="yes" cues="0.5:word"><Pose at="0.5" head="20 0 0"/><Pose at="1" head="40 0 0"/></Motion>
            <Motion name="Blow" time="1" cues="0:begin 0.4:hit 1:end"/>
            <States rest="Locomotion" speed="Idle">
              <State name="Dead" when="IsDead"/>
              <State name="unknown" motion="Cartwheel" when="Attack"/>
              <State name="second" motion="Nod" when="Attack+Combo=1"/>
              <State name="first" motion="Blow" when="Attack" speed="Haste"/>
              <State name="Chant" when="Casting=2"/>
              <State name="Flinch" when="Flinch" gentle="yes"/>
            </States>)"));
        Object* object = Make("<Node rig='humanoid' _overrides='Victory:Bow'><Particles when='Chant'/></Node>")->Clone(nullptr);
        Body = object->Get<Figure>();
        Mover = object->Get<FigureAnimator>();
        Mover->OnEnter.AddListener([this](const std::string& state) { Story += state + " "; });
        Mover->OnCue.AddListener([this](const std::string& cue) { Story += "(" + cue + ") "; });
    }
    ~FigureAnimatorTest() override { Body->Destroy(); }
    Figure* Body;
    FigureAnimator* Mover;
    std::string Story;
};

TEST_F(FigureAnimatorTest, ParametersChooseTheState) {
    const std::pair<const char*, const char*> cases[] = {
        {"Attack wait", "first Locomotion (begin) (hit) (end) "},
        {"Combo=1 Attack Attack wait", "second Locomotion "},
        {"Wave Flinch Attack Flinch", "Wave Flinch first "},
        {"Casting=2 wait wait Wave Casting=0", "Chant (word) (word) Locomotion "},
        {"Casting=2 Combo=1 Attack wait", "Chant second Chant "},
        {"Casting=2 IsDead=1 Attack Wave wait IsDead=0", "Chant Dead Chant "},
        {"IsDead=1 Casting=2 Casting=0 IsDead=0", "Dead Locomotion "},
        {"Cartwheel Wave Combo=1 wait", "Wave Locomotion "},
    };
    for (auto [steps, story] : cases) {
        for (const char* parameter : {"Combo", "Casting", "IsDead"})
            Mover->SetInteger(parameter, 0);
        Mover->Play("Locomotion");
        Story.clear();
        for (std::string_view step : Words(steps))
            if (step == "wait")
                Frame::Run(2);
            else if (step.find('=') != std::string_view::npos)
                Mover->SetInteger(std::string(step.substr(0, step.size() - 2)), step.back() - '0');
            else
                Mover->SetTrigger(std::string(step));
        EXPECT_EQ(Story, story) << steps;
    }
}

TEST_F(FigureAnimatorTest, SpeedIsAParameterAndNoCueIsLost) {
    int exits = 0;
    Mover->OnExit.AddListener([&] { exits++; });
    Mover->SetFloat("Haste", -2 * Mover->GetFloat("Haste"));
    Mover->Play("first", 1);
    Frame::Run(0.125);
    EXPECT_FLOAT_EQ(Mover->NormalizedTime(), 0.75f);
    EXPECT_EQ(exits, 0);
    Mover->_speed = 1000000;
    Frame::Run(0.01);
    EXPECT_EQ(Story, "first (end) Locomotion (hit) (begin) ");
    EXPECT_EQ(exits, 1);
}

TEST_F(FigureAnimatorTest, OverridesReplaceMotionsAndElementsFollowTheState) {
    Mover->SetTrigger("Victory");
    EXPECT_EQ(Mover->State() + " " + Body->Playing()->Name, "Victory Bow");
    EXPECT_FALSE(Body->Owner().GetInChildren<Particles>());
    Mover->SetInteger("Casting", 2);
    EXPECT_TRUE(Body->Owner().GetInChildren<Particles>());
    const Motion& loop = *Body->Playing();
    EXPECT_EQ(loop.At(0, {}).Turn, loop.At(1, {}).Turn) << "no jump between its rounds";
}

TEST_F(WorldTest, WhatIsOnlyShownAtTimesHangsOnItsBone) {
    Object* object =
        Make("<Node rig='humanoid'><Node bone='head' at='0 0.5 0' when='Angry'><Shape form='box' color='bone'/><Particles/>"
             "</Node></Node>");
    object->Get<FigureAnimator>()->SetInteger("Angry", 1);
    Frame::Run(0.1);
    const auto* flames = object->GetInChildren<Particles>();
    ASSERT_TRUE(flames);
    EXPECT_GT(flames->Owner().Position().y, 1.3f);
    EXPECT_TRUE(flames->Owner().Parent()->GetInChildren<Renderer>());
}

TEST_F(WorldTest, ClipsMoveThingsByGameTime) {
    std::string styles = ReadFile(Content::FolderBesideProgram() / "styles.xml");
    styles.insert(styles.find("</styles>"),
                  "<clip name='open' time='2' ease='linear' z='0:0 2:4' turn='0:0 2:180' alpha='0:1 2:0'/>");
    WorldStyle::Current().Read("styles.xml", styles);
    Object* gate = Make("<Node><Shape form='box' color='brass' at='1 0 0' turn='90' when='Keys>1' clip='open'/></Node>");
    auto* animator = gate->Get<Animator>();
    Object* leaf = gate->Children()[0];
    animator->SetInteger("Keys", 1);
    EXPECT_FALSE(leaf->ActiveSelf());
    animator->SetInteger("Keys", 2);
    Time::SetScale(0.5f);
    Frame::Run(2);
    Time::SetScale(1);
    EXPECT_LT(glm::distance(leaf->Position(), Vec3(3, 0, 0)), 1e-4f);
    EXPECT_LT(glm::distance(leaf->Forward(), Vec3(0, 0, -1)), 1e-4f);
    EXPECT_FLOAT_EQ(leaf->Get<Renderer>()->Value(MaterialProperty::_Color).a, 0.5f);

    Object* copy = leaf->Clone(nullptr);
    copy->Get<ClipPlayer>()->Sample(0);
    EXPECT_LT(glm::distance(copy->Position(), Vec3(1, 0, 0)), 1e-4f);

    animator->OnAnimated.AddListener([leaf] { leaf->SetLocalPosition({7, 0, 0}); });
    Frame::Run(0.5);
    EXPECT_EQ(leaf->Position(), Vec3(7, 0, 0));
}

TEST_F(WorldTest, ZoneHearsOfEachParticleOnce) {
    struct {
        const char *particles, *zone;
        bool eats;
        size_t entered, left;
    } const cases[] = {{"speed='2' spread='0'", "0 2 0", false, 5, 5},
                       {"speed='2' spread='0'", "0 2 0", true, 5, 0},
                       {"speed='500' spread='0'", "0 2 0", true, 5, 0},
                       {"speed='2' spread='0'", "3 2 0", true, 0, 5},
                       {"speed='4' spread='90' pull='9'", "3 2 0", true, 5, 0}};
    for (auto& [attributes, zone, eats, entered, left] : cases) {
        auto* particles = Make(std::string("<Particles rate='0' life='9' ") + attributes +
                               "><Node id='_zone' class='SphereCollider' at='" + zone + "'/></Particles>")
                              ->Get<Particles>();
        size_t heard = 0;
        particles->OnZoneEntered.AddListener([&](std::span<Particles::Particle> reached) {
            heard += reached.size();
            for (Particles::Particle& particle : reached)
                particle.Age = eats ? particle.Life : particle.Age;
        });
        particles->Emit(5);
        for (int i = 0; i < 90; i++)
            Frame::Run(1 / 30.0);
        EXPECT_EQ(std::pair(heard, particles->Alive().size()), std::pair(entered, left)) << attributes << " " << zone;
        particles->Destroy();
    }
}

static std::shared_ptr<GlTexture> Texture(std::vector<uint8_t> pixels) {
    return std::make_shared<GlTexture>(Picture{int(pixels.size() / 4), 1, std::move(pixels)});
}

TEST_F(WorldTest, WhatOneSeesThroughIsDrawnFarToNear) {
    ASSERT_TRUE(Gl::Start());
    auto* camera = Make("<Camera at='0 0 -8'/>")->Get<Camera>();
    enum Kind { LINE, SPRITE, GHOST };
    auto put = [this](Kind kind, Vec3 at, Color color) {  // 8 wide, and nearly solid
        Object* object = kind == GHOST ? Make("<Node><Shape form='box' size='8 2 0.02' at='0 -1 0' color='#FFFFFF'/></Node>")
                                       : Object::Create("thing");
        if (kind == LINE) {
            auto* line = object->Add<Line>();
            line->_width = 2;
            line->SetEnds(at - Vec3(4, 0, 0), at + Vec3(4, 0, 0));
            line->SetColors(color, color);
            return object;
        }
        object->SetPosition(at);
        if (kind == SPRITE) {
            object->Add<Sprite>()->SetImage(Texture({255, 255, 255, 255}));
            object->SetLocalScale(Vec3(800));
        }
        object->Get<Renderer>()->Properties.Set(MaterialProperty::_Color, color);
        return object;
    };
    auto shown = [&](Kind first, Vec3 at, Kind second, float alpha) {
        Object *red = put(first, at, {1, 0, 0, alpha}), *blue = put(second, {0, 0, 1}, {0, 0, 1, 0.99f});
        Picture picture = Shot();
        red->Destroy();
        blue->Destroy();
        Frame::Run(0.01);
        return picture.At(80, 45)[0] > picture.At(80, 45)[2] ? "red" : "blue";
    };
    for (Kind first : {LINE, SPRITE, GHOST})
        for (Kind second : {LINE, SPRITE, GHOST}) {
            EXPECT_STREQ(shown(first, {0, 0, 0}, second, 0.99f), "red") << first << second;
            EXPECT_STREQ(shown(first, {0, 0, 2}, second, 0.99f), "blue") << first << second;
            EXPECT_STREQ(shown(first, {0, 0, 0}, second, 0.05f), "blue") << first << second;
        }
    EXPECT_STREQ(shown(SPRITE, {3.5f, 0, 0.8f}, SPRITE, 1), "blue") << "before it, but further from the camera";
    camera->_transparencySort = TransparencySort::Orthographic;
    EXPECT_STREQ(shown(SPRITE, {3.5f, 0, 0.8f}, SPRITE, 1), "red");
}

TEST_F(WorldTest, ALiftedLineIsNotCutByWhatItLiesOn) {
    ASSERT_TRUE(Gl::Start());
    Make("<Node><Camera at='0 4 -8' look='0 0 0'/><Shape form='box' size='30 1 30' at='0 -1 0' color='#4060FF'/></Node>");
    auto* line = Object::Create("line")->Add<Line>();
    line->_width = 0.8f;
    line->SetEnds({-2, 0, 0}, {2, 0, 0});
    line->SetColors({1, 0, 0, 1}, {1, 0, 0, 1});
    auto redPixels = [] {
        const Picture picture = Shot();
        int count = 0;
        for (size_t i = 0; i < picture.Pixels.size(); i += 4)
            count += picture.Pixels[i] > 2 * picture.Pixels[i + 2];
        return count;
    };
    const int cut = redPixels();
    line->_lift = 0.5f;
    EXPECT_GT(cut, 20);
    EXPECT_GT(redPixels(), cut * 3 / 2);
}

TEST_F(WorldTest, MaterialFromAFileScrollsASprite) {
    ASSERT_TRUE(Gl::Start());
    auto* sprite = Make("<Node><Camera at='0 0 -8'/><Sprite scale='200'/></Node>")->GetInChildren<Sprite>();
    sprite->SetImage(Texture({255, 0, 0, 255, 0, 0, 255, 255}));
    auto leftAndRight = [] {
        Picture picture = Shot();
        return std::pair(picture.At(57, 45)[0] / 100, picture.At(103, 45)[0] / 100);
    };
    EXPECT_EQ(leftAndRight(), std::pair(2, 0));
    sprite->Material = MaterialProperties::Parse({"a.material", "<Material _TextureOffset='-2.5 0.3' _Color='#A0FFFF'/>"});
    EXPECT_EQ(leftAndRight(), std::pair(0, 1));
    sprite->Properties.Set(MaterialProperty::_TextureOffset, 0.f);
    EXPECT_EQ(leftAndRight(), std::pair(1, 0)) << "its own come first";
    EXPECT_THROW(MaterialProperties::Parse({"a.material", "<Material _Colour='#FFF'/>"}), TemplateError);
}
