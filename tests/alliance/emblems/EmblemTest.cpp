/*
 * Loads stored records into an emblem without launching the game and checks the layers, their
 * order and the painted quads. The fixture binds and initializes the manager before it creates the
 * emblem; each test then passes Shape records through LoadFromStorage and reads them back from the
 * scene, from the converted storage or from the canvas. Together they fix the rules for records of
 * any content: unknown shapes are left out, the number of layers is bounded and the painting stays
 * finite and inside the emblem.
 */
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

using Texts = std::vector<std::string>;

struct EmblemTest : ScreenTest {
    EmblemTest() {
        Gl::Start();  // pictures are painted for it alone
        Content::UseFolder(Content::FolderBesideProgram());
        ServiceLocator::Bind<GravemoorEmblemManager>(std::make_shared<HierarchyProvider<GravemoorEmblemManager>>());
        Manager = Object::Create("Manager")->Add<GravemoorEmblemManager>();
        Manager->Initialize();
        Shown = Templates::Instantiate("Emblem", &Canvas::Screen().Owner())->Get<Emblem>();
        // A fixed size, at which one unit of a layer's position comes out as one pixel; the
        // painted numbers below depend on it.
        Canvas::Screen().SetPixels(1920, 1080);
    }
    ~EmblemTest() override { Content::Shutdown(); }

    static Shape Layer(std::string name, Vec3 position = Vec3(0), Vec3 scale = Vec3(1), float rotation = 0) {
        Shape shape;
        shape.Name = std::move(name);
        shape.Color = {0.5f, 0.25f, 1};
        shape.Position = position;
        shape.Scale = scale;
        shape.RotationZ = rotation;
        return shape;
    }
    void LoadAll(std::vector<Shape> layers) const {
        EmblemStorage storage;
        storage.Layers = std::move(layers);
        Manager->LoadFromStorage(storage, *Shown);
    }
    // The records keep the order of the arguments, and a later one lies over an earlier one.
    template <class... Layers> void Load(Layers... layers) const {
        std::vector<Shape> all;
        (all.push_back(std::move(layers)), ...);
        LoadAll(std::move(all));
    }
    Texts Drawn() const {
        Texts names;
        for (const Object* layer : Shown->Owner().Children())
            names.push_back(layer->Name());
        return names;
    }
    // Goes through the conversion used for saving, so comparing it with Drawn shows whether the
    // record and the scene agree.
    Texts Stored() const {
        Texts names;
        const auto storage = GravemoorEmblemManager::ConvertToEmblemStorage("", *Shown);
        for (const Shape& shape : storage->Layers)
            names.push_back(shape.Name);
        return names;
    }

    GravemoorEmblemManager* Manager;
    Emblem* Shown;
};

TEST_F(EmblemTest, AnEmblemShowsTheLastRecordAlone) {
    int added = 0, removed = 0;
    Load(Layer("FieldHeater"), Layer("PartBend"), Layer("SignOwl"));
    Shown->OnLayerAdded.AddListener([&](ShapeLayer*) { added++; });
    Shown->OnLayerRemoved.AddListener([&](ShapeLayer*) { removed++; });
    const Texts two{"FieldPlank", "SignFox"};
    // The manager has no SignUnicorn, so each round adds two layers, 2 + 2 = 4. The first round
    // removes the three from before the listeners were added and the second removes two, 3 + 2 =
    // 5.
    for (int i = 0; i < 2; i++)
        Load(Layer("FieldPlank"), Layer("SignUnicorn"), Layer("SignFox"));
    EXPECT_EQ(Drawn(), two);
    EXPECT_EQ(Stored(), two);
    EXPECT_EQ(added, 4);
    EXPECT_EQ(removed, 5);
}

TEST_F(EmblemTest, LayersAreStoredAsTheyLie) {
    Load(Layer("FieldHeater"), Layer("PartBend"), Layer("SignOwl", {7, 8, 0}, {-1, 2, 1}, 30));
    ShapeLayer* owl = Shown->Layers()[2].Get();
    // BringForward moves a layer one place towards the start of the order, so the owl goes from
    // index 2 to 1, under PartBend. BringBackward goes the other way and leaves the last layer
    // where it is.
    Shown->BringForward(owl);
    EXPECT_EQ(Drawn(), (Texts{"FieldHeater", "SignOwl", "PartBend"}));
    EXPECT_EQ(Stored(), Drawn());
    // The copy is put at the end, over everything, and not beside its original.
    Shown->DuplicateLayer(owl);
    EXPECT_EQ(Drawn(), (Texts{"FieldHeater", "SignOwl", "PartBend", "SignOwl"}));
    const Shape copy = Shown->Layers()[3]->Shape();
    EXPECT_EQ(copy.Position, Vec3(7, 8, 0));
    EXPECT_EQ(copy.Scale, Vec3(-1, 2, 1));
    EXPECT_EQ(copy.RotationZ, 30);
    Shown->BringBackward(Shown->Layers()[3].Get());  // nothing lies over it
    EXPECT_EQ(Drawn().back(), "SignOwl");
}

TEST_F(EmblemTest, StoredLayersCountUpwardsAndTurnAgainstTheClock) {
    Load(Layer("SignSword", {100, 50, 0}, {-2, 0.5f, 1}, 90));
    // The sword is the only layer and is painted last, so the last quad is its own.
    const Quad sword = Canvas::Screen().Painted().Quads().back();
    const Vec2 way = sword.Center - Canvas::Screen().PixelOf(*Shown->Owner().Get<Widget>());
    EXPECT_NEAR(way.x, 100, 0.01);
    // Stored heights count upwards but pixels count downwards, so 50 turns into -50.
    EXPECT_NEAR(way.y, -50, 0.01);
    EXPECT_NEAR(sword.Axis.x, 0, 0.01);
    EXPECT_NEAR(sword.Axis.y, -1, 0.01);   // what was its right side points up
    // The scale of -2 by 0.5 gives halves of 240 and 60, both from an unscaled 120. The minus sign
    // doesn't reach the size; it swaps From and To along the first axis.
    EXPECT_NEAR(sword.Half.x, 240, 0.01);  // drawn out along its own axes
    EXPECT_NEAR(sword.Half.y, 60, 0.01);
    EXPECT_GT(sword.From[0], sword.To[0]);  // and mirrored
    EXPECT_LT(sword.From[1], sword.To[1]);
}

TEST_F(EmblemTest, NobodysEmblemHarmsWhoSeesIt) {
    const float infinite = std::numeric_limits<float>::infinity();
    std::vector<Shape> layers;
    // Far more layers than an emblem may hold, with positions, scales and an angle that would
    // overflow if they were used as they come.
    for (int i = 0; i < 1000; i++)
        layers.push_back(Layer("FieldHeater", {infinite, -1e30f, 0}, {1e38f, -infinite, 1}, 1e38f));
    LoadAll(std::move(layers));
    EXPECT_EQ(Shown->Layers().size(), 64u);
    const Strokes& painted = Canvas::Screen().Painted();
    const Rect emblem = Shown->Owner().Get<Widget>()->Place();
    // Other quads on the canvas are passed over; only pictures have to keep within the emblem.
    for (const Quad& quad : painted.Quads())
        if (quad.Kind == Quad::PICTURE) {
            // One sum is enough for all four, since a sum with an infinity or a NaN in it can't be
            // finite.
            EXPECT_TRUE(std::isfinite(quad.Center.x + quad.Center.y + quad.Half.x + quad.Half.y));
            EXPECT_GE(quad.Clip.x, emblem.X);
            EXPECT_LE(quad.Clip.z, emblem.X + emblem.Width);
        }
    // A full emblem takes no copy either, so the bound holds for editing as well as for loading.
    Shown->DuplicateLayer(Shown->Layers()[0].Get());
    EXPECT_EQ(Shown->Layers().size(), 64u);
}

TEST_F(EmblemTest, NoShapesNameIsPartOfAnother) {  // a stored layer finds its shape by a part of the name
    EXPECT_EQ(Manager->Palette().Names().size(), 70u);
    // The count of 1 is the name finding itself. A shape called "Sign" would also be found in
    // "SignOwl", and a stored layer could then get the wrong picture.
    for (const std::string& name : Manager->Palette().Names())
        EXPECT_EQ(std::ranges::count_if(Manager->Palette().Names(),
                                        [&](const std::string& other) { return other.find(name) != other.npos; }),
                  1)
            << name;
}
