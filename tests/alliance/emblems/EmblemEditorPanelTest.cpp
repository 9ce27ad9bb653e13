/*
 * Plays the emblem editor through its own buttons and fields in a launched game, then checks the
 * easel, the list of layers, the saved emblems and the alliance's screen. The fixture launches,
 * plays to the home screen and opens the editor before each test; a test that needs a restart
 * launches again halfway, so that only what was stored can come back. A question raised by saving,
 * loading or applying must be answered before the test goes on, and steps without an answer show
 * where none is expected.
 */
#include "alliance/emblems/EmblemEditorPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/emblems/EmblemFileListItem.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/render/Gl.h"
#include "model/account/UserAccount.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

struct EmblemEditorPanelTest : ClientTest {
    void SetUp() override {
        Gl::Start();  // pictures are painted for it alone
        Begin();
    }
    // Doubles as a restart in the middle of a test. A failed ASSERT_TRUE leaves only this method,
    // before the editor is opened.
    void Begin() {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Open();
    }
    static EmblemEditorPanel& Open() {
        auto* panel = ServiceLocator::Get<UIManager>()->Open<EmblemEditorPanel>();
        Robot::Run(1);
        return *panel;
    }
    // Looked up anew at each call, so no test holds on to the preferences across a relaunch.
    static auto& Saved() { return ServiceLocator::Get<AccountManager>()->UserPrefs()->SavedEmblems; }
    static const std::vector<Ref<ShapeLayer>>& Layers() { return Robot::At<Emblem>("EmblemEditorPanel/Emblem").Layers(); }

    static void Tap(const std::string& place) {
        Widget& widget = Robot::At(place);
        // A shape or a row may lie outside the visible part of its scroll, where a tap would miss
        // it, so it is brought to the middle first. Outside a scroll there is no such parent and
        // the widget is tapped where it is.
        if (auto* scroll = widget.Owner().GetInParents<Scroll>())
            scroll->ScrollToCenter(widget);
        Robot::Run(0.4f);
        Robot::Tap(place);
    }
    /// Each into its field, at the topmost row of the layers.
    static void Draw(const std::string& shape, const std::vector<std::pair<std::string, std::string>>& numbers) {
        Tap("ShapeContent/" + shape);
        // The number fields write into the chosen layer, so the row of the new shape has to be
        // tapped before anything is typed.
        Tap("LayersContent/" + shape + "/ShapeDisplay");
        for (auto& [field, text] : numbers)
            Robot::Type(field, text);
    }
    // Returns without waiting, so a question that comes of it is left for Answer.
    static void Save(const std::string& name) {
        Robot::At<InputField>("fileNameInput").SetText(name);
        Robot::Tap("saveButton");
    }
    static void Load(const std::string& name) {
        Robot::At<InputField>("fileNameInput").SetText(name);
        Robot::Tap("loadButton");
    }
    /// One of those below the easel.
    static void TapSaved(const std::string& name) {
        // Rows are told apart by the text of their fileName, so the wanted one is renamed to give
        // it a path of its own. The name stays on the row, and a test can then reach its parts, as
        // in "saved Owl/_delete".
        for (Object* row : Robot::At("filesContent").Owner().Children())
            if (row->Get<EmblemFileListItem>()->fileName->Value() == name)
                row->SetName("saved " + name);
        Tap("saved " + name);
    }
    /// To a question that has to come.
    static void Answer(bool yes) {
        Robot::Run(0.5f);
        Robot::Tap(yes ? "ConfirmYesNoPanel/_yesButton" : "ConfirmYesNoPanel/_noButton");
        Robot::Run(0.5f);
    }
    /// All that is painted of the emblem alone.
    static std::string Look() {
        Robot::Run(0.5f);
        Canvas::Screen().Update();
        std::vector<const Strokes*> list;
        Robot::At("EmblemEditorPanel/Emblem").ListStrokes(list);
        std::string bytes;
        // The quads are joined as raw bytes, so two looks are equal only if they match bit for bit
        // and in the same order; no rounding is forgiven.
        for (const Strokes* strokes : list)
            bytes.append(reinterpret_cast<const char*>(strokes->Quads().data()), strokes->Quads().size() * sizeof(Quad));
        return bytes;
    }
};

TEST_F(EmblemEditorPanelTest, AnEmblemLooksTheSameOnceItIsSavedLoadedAndAfterARestart) {
    // Taken before anything is drawn, to compare with the easel after the restart.
    const auto empty = Look();
    Draw("FieldHeater", {{"_hex", "#2A6040"}});
    Draw("PartBend", {{"editorScaleX", "-1"}, {"_hex", "#F0B840"}});
    Draw("SignSword", {{"editorCordX", "-60"}, {"editorCordY", "40"}, {"editorScaleY", "1.7"}, {"editorRotZ", "35"}});
    Robot::Tap("_flipVertical");
    const auto drawn = Look();
    EXPECT_FALSE(drawn == empty);
    // The name looks like markup and must still find the same emblem when it is loaded.
    Save("Green <b>Bend");
    // Changes the easel after saving. Without it, the look would match even if loading did
    // nothing, and no question would come.
    Tap("ShapeContent/SignOwl");
    EXPECT_FALSE(Look() == drawn);
    Load("Green <b>Bend");
    Answer(true);
    EXPECT_TRUE(Look() == drawn);

    Begin();
    EXPECT_TRUE(Look() == empty);
    // The easel is empty after the restart, so the saved emblem is taken without a question.
    Robot::Tap("filesContent/preview");
    EXPECT_TRUE(Look() == drawn);
}

TEST_F(EmblemEditorPanelTest, TheListOfLayersFollowsTheArrows) {
    auto listed = [] {
        std::string names;
        for (const Object* row : Robot::At("LayersContent").Owner().Children())
            names += row->Name() + " ";
        return names;
    };
    for (const char* shape : {"FieldPlank", "PartBend", "SignOwl"})
        Tap(std::string("ShapeContent/") + shape);
    EXPECT_EQ(listed(), "SignOwl PartBend FieldPlank ");
    // MoveDown carries a row one place towards the start of the list and MoveUp one towards its
    // end. FieldPlank goes from third to second here; then SignOwl goes from first to second,
    // which leaves FieldPlank first.
    Tap("LayersContent/FieldPlank/MoveDown");
    EXPECT_EQ(listed(), "SignOwl FieldPlank PartBend ");
    Tap("LayersContent/SignOwl/MoveUp");
    // FieldPlank already stands first, so this tap must change nothing.
    Tap("LayersContent/FieldPlank/MoveDown");
    EXPECT_EQ(listed(), "FieldPlank SignOwl PartBend ");
    const std::string before = listed();
    Save("Moss");
    Load("Moss");
    Robot::Run(1);
    EXPECT_EQ(listed(), before);
}

TEST_F(EmblemEditorPanelTest, EachNumberIsSlidOrWritten) {
    Robot::Drag("editorSliderX", {60, 0});  // nothing is chosen yet
    Draw("SignOwl", {{"editorCordX", "50"}, {"editorScaleX", "0.5"}, {"editorRotZ", "-90"}});
    // Points at the layer itself, so later edits are seen through it; it is not used once the owl
    // is deleted below.
    ShapeLayer* owl = Layers()[0].Get();
    EXPECT_EQ(owl->Position().x, 50);
    EXPECT_EQ(owl->Scale().x, 0.5f);
    // Angles are kept within one full turn: -90 + 360 = 270.
    EXPECT_EQ(owl->RotationZ(), 270);
    // Text that is no number sets a position to 0, but leaves a scale at its last value, here 0.5.
    Robot::Type("editorCordX", "x");
    Robot::Type("editorScaleX", "x");
    EXPECT_EQ(owl->Position().x, 0);
    EXPECT_EQ(owl->Scale().x, 0.5f);

    Robot::Drag("editorSliderY", {40, 0});
    // Only a lower bound, since the exact step depends on the slider; the field must then show the
    // same number as the layer.
    EXPECT_GT(owl->Position().y, 20);
    EXPECT_EQ(TextAt("editorCordY"), NumberText(owl->Position().y));
    Robot::Tap("_centerVertical");
    Robot::Tap("_flipHorizontal");
    EXPECT_EQ(owl->Position().y, 0);
    // A flip turns the sign of the scale and keeps its size: 0.5 becomes -0.5.
    EXPECT_EQ(owl->Scale().x, -0.5f);

    Tap("ShapeContent/FieldHeater");
    Robot::Tap("LayersContent/SignOwl/Delete");
    // The chosen owl is gone, and the choice must not pass to the layer that is left: the slider
    // moves nothing and the heater stays at 0.
    Robot::Drag("editorSliderX", {60, 0});
    ASSERT_EQ(Layers().size(), 1u);
    EXPECT_EQ(Layers()[0]->Position(), Vec3(0));
}

TEST_F(EmblemEditorPanelTest, EmblemsAreKeptByTheirNames) {
    Tap("ShapeContent/FieldHeater");
    Save("Ours");
    Tap("ShapeContent/SignOwl");
    // The same drawing goes on under its own name, so it replaces the first record without a
    // question. With "Theirs" that makes two records, and "Ours" holds both layers.
    Save("Ours");
    Save("Theirs");
    EXPECT_EQ(Saved().size(), 2u);
    EXPECT_EQ(Saved()["Ours"]->Layers.size(), 2u);
    Load("Nobody's");
    EXPECT_EQ(WaitForBox(), "Emblem Error | No emblem Nobody's found.");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(0.5f);

    Robot::Tap("filesContent/_delete");
    EXPECT_EQ(Saved().size(), 1u);
    Robot::Tap("backButton");
    Begin();  // the game was killed
    // Two records less the deleted one; the deletion has to outlast the relaunch too.
    EXPECT_EQ(Saved().size(), 1u);

    Texts hung;
    Open().OnEmblemSelected.AddListener([&](const std::string& name) { hung.push_back(name); });
    Tap("ShapeContent/FieldHeater");
    Robot::At<InputField>("fileNameInput").SetText("New");
    // Applying also saves under the name in the field, tells the listeners that name and closes
    // the panel.
    Robot::Tap("applyButton");
    EXPECT_EQ(hung, Texts{"New"});
    EXPECT_TRUE(Saved()["New"]);
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("EmblemEditorPanel"));
    Open();
    EXPECT_EQ(TextAt("filesContent/fileName"), "New");
}

TEST_F(EmblemEditorPanelTest, NoDrawingTakesThePlaceOfAnotherUnasked) {
    // Reads the live layers, while the next helper reads the stored record, so a test can tell a
    // changed easel from a changed save.
    auto easel = [] {
        std::string shapes;
        for (const Ref<ShapeLayer>& layer : Layers())
            shapes += layer->Owner().Name() + " ";
        return shapes;
    };
    auto saved = [](const std::string& name) {
        std::string shapes;
        for (const Shape& layer : Saved()[name]->Layers)
            shapes += layer.Name + " ";
        return shapes;
    };
    Texts hung;
    Open().OnEmblemSelected.AddListener([&](const std::string& name) { hung.push_back(name); });
    Tap("ShapeContent/FieldHeater");
    Save("Shield");
    // Once its last layer is deleted, the drawing counts as a new one, so saving it as "Shield"
    // asks first. Adding the moon to the owl below only continues "Owl", and no question comes.
    Tap("LayersContent/FieldHeater/Delete");
    Tap("ShapeContent/SignOwl");
    Save("Shield");
    Answer(false);
    EXPECT_EQ(saved("Shield"), "FieldHeater ") << "this one was begun anew";
    Save("Owl");
    Tap("ShapeContent/SignMoon");
    Save("Owl");

    TapSaved("Shield");
    EXPECT_EQ(easel(), "FieldHeater ");
    Robot::Tap("applyButton");
    Robot::Run(1);
    EXPECT_EQ(hung, Texts{"Shield"});
    EXPECT_EQ(saved("Shield") + saved("Owl"), "FieldHeater SignOwl SignMoon ");

    // The easel comes back with the applied "Shield" on it. PartBend is then an unsaved change, so
    // taking up "Owl" asks, and a no keeps both the name and the layers.
    Open();
    Tap("ShapeContent/PartBend");
    TapSaved("Owl");
    Answer(false);
    EXPECT_EQ(TextAt("fileNameInput") + ": " + easel(), "Shield: FieldHeater PartBend ");
    Robot::At<InputField>("fileNameInput").SetText("Owl");
    Robot::Tap("applyButton");
    Answer(false);
    // After a no the panel stays open, with the button ready for another try.
    EXPECT_TRUE(Robot::CanTap("applyButton"));
    EXPECT_EQ(saved("Owl"), "SignOwl SignMoon ");
    Robot::Tap("applyButton");
    Answer(true);
    Robot::Run(1);
    // The listener was added once, yet hears both applies, though the panel was closed and opened
    // in between.
    EXPECT_EQ(hung, (Texts{"Shield", "Owl"}));
    EXPECT_EQ(saved("Owl"), "FieldHeater PartBend ");

    Open();
    TapSaved("Shield");
    TapSaved("Owl");
    // The easel shows "Owl" unchanged, but with its record deleted the drawing exists nowhere
    // else, so taking up "Shield" has to ask.
    Robot::Tap("saved Owl/_delete");
    TapSaved("Shield");
    Answer(true);
    EXPECT_EQ(TextAt("fileNameInput") + ": " + easel(), "Shield: FieldHeater ");
}

TEST_F(EmblemEditorPanelTest, TheAllianceShowsWhatItsLeaderHangs) {
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
    ASSERT_TRUE(Await(ServiceLocator::Get<AccountManager>()->CreateNewAlliance("The Owls")));
    auto layers = [](std::string_view place) {
        // Stored under an empty name on both sides, so that only the layers are compared.
        return ToJson(*GravemoorEmblemManager::ConvertToEmblemStorage("", Robot::At<Emblem>(place)));
    };
    auto isHung = [&](const std::string& drawn) {
        const std::string place = "AlliancePanel/_emblemParent";
        Screens::Alliance();
        // Find comes first, because the screen may not have its emblem yet when the waiting
        // begins.
        return WaitUntil([&] { return Robot::Find(place) && layers(place) == drawn; });
    };
    Robot::Tap("backButton");
    Screens::Alliance();
    ASSERT_TRUE(WaitFor("AlliancePanel/_emblemEditor"));
    Robot::Tap("AlliancePanel/_emblemEditor");
    Robot::Run(1);
    Draw("FieldHeater", {{"_hex", "#2A6040"}});
    Draw("SignOwl", {{"editorCordY", "30"}, {"editorScaleX", "-1.5"}, {"editorRotZ", "15"}});
    // Taken before applying, which closes the editor.
    const std::string drawn = layers("EmblemEditorPanel/Emblem");
    Robot::Tap("applyButton");
    EXPECT_TRUE(isHung(drawn)) << "its name was proposed";

    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_TRUE(isHung(drawn));
    Robot::Run(0.5f);
    Robot::Tap("AlliancePanel/_emblemEditor");
    Robot::Run(1);
    EXPECT_FALSE(Saved().Contains(TextAt("fileNameInput")));
    // The name of the one saved emblem is put over an easel without layers. Neither saving nor
    // applying may then wipe the record or the hung emblem, so the two layers remain.
    Robot::At<InputField>("fileNameInput").SetText(Saved().begin()->first);
    Robot::Tap("saveButton");
    Robot::Tap("applyButton");
    Robot::Run(1);
    EXPECT_TRUE(isHung(drawn)) << "the easel is empty";
    EXPECT_EQ(Saved().begin()->second->Layers.size(), 2u);
}
