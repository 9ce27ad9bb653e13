#include "combat/visuals/UnitVisuals.h"
#include "assets/TemplatePoolManager.h"
#include "assets/visuals/MaterialColorBoost.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/visuals/DamageShaker.h"
#include "combat/visuals/UnitGroundCircle.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Json.h"
#include "engine/render/Figure.h"
#include "engine/render/Line.h"
#include "model/units/UnitFaceAnimationData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/effects/EffectsTest.h"

struct UnitVisualsTest : EffectsTest {
    UnitVisualsTest() {
        if (auto* pools = ServiceLocator::Get<TemplatePoolManager>(); !pools->IsIntialized())
            pools->InitializePoolParent();
    }
    static Vec4 Tint(const Unit* unit) { return unit->Owner().GetInChildren<Figure>()->Value(MaterialProperty::_BlowoutColor); }
    static std::vector<Renderer*> Lines() {
        std::vector<Renderer*> lines = Renderer::All();
        std::erase_if(lines, [](Renderer* renderer) { return !dynamic_cast<Line*>(renderer); });
        return lines;
    }
};

TEST_F(UnitVisualsTest, SelectionGoesBeforeTheLastBuffsTintAndDeathStays) {
    const Vec4 GREEN(0, 1, 0, 1), BLUE(0, 0, 1, 1);
    Give(NewBuff("red", R"("_meshFx": {"MeshFX": "Color", "Color": "#FF0000"})"));
    const BuffData& green = NewBuff("green", R"("_meshFx": {"MeshFX": "Color", "Color": "#00FF00"}, "_stackLimit": 2,
        "_stackedFx": [{"MinStackCount": 2, "MeshFx": {"MeshFX": "Color", "Color": "#0000FF"}}])");
    Give(green);
    EXPECT_EQ(Tint(Foe), GREEN);
    Foe->Visuals->EnableSelectionFX(true);
    Give(green);
    EXPECT_EQ(Tint(Foe), Rules->_enemyTargetingSelectionColor.ToVec4());
    Foe->Visuals->EnableSelectionFX(false);
    EXPECT_EQ(Tint(Foe), BLUE);
    Hit(-5000);
    Foe->Visuals->EnableSelectionFX(true);
    Foe->Visuals->EnableSelectionFX(false);
    EXPECT_EQ(Tint(Foe), Rules->_deathColor.ToVec4());
    Foe->Resurrect();
    EXPECT_EQ(Tint(Foe), Vec4(0));
}

TEST_F(UnitVisualsTest, AnotherMaterialComesAndGoesAndTintsStillArrive) {
    UnitMaterialController& materials = *Foe->UnitMaterialController();
    auto value = [&](MaterialProperty property) { return Foe->Owner().GetInChildren<Figure>()->Value(property).x; };
    auto stone = std::make_shared<MaterialProperties>();
    stone->Set(MaterialProperty::_Desaturate, 1.f);
    materials.SetXRayEffect(true);
    materials.OverrideMaterials(stone);
    EXPECT_EQ(value(MaterialProperty::_Desaturate), 1);
    materials.ClearOverrideMaterials();
    materials.SetBlowoutColor({1, 0, 0, 1});
    EXPECT_EQ(value(MaterialProperty::_Desaturate), 0);
    EXPECT_EQ(value(MaterialProperty::_L_F_XRAY_ON), 1);
    EXPECT_EQ(value(MaterialProperty::_BlowoutColor), 1);
}

TEST_F(UnitVisualsTest, TheRingFollowsItsUnitThroughDeathAndGoesWithIt) {
    Unit* boss = Dummy(false, "dummy-boss");
    const Ref<UnitGroundCircle> ring = Foe->Visuals->GroundCircle(), bossRing = boss->Visuals->GroundCircle();
    ASSERT_TRUE(ring && bossRing);
    Foe->Owner().SetPosition({1, 3, 1});
    Foe->Visuals->UpdateGroundCircleRotation();
    EXPECT_EQ(ring->Owner().Position(), Vec3(1, Foe->GroundPosition.y, 1));
    EXPECT_EQ(ring->Owner().Local().Scale, Vec3(0.5f));
    Foe->Die();
    boss->Die();
    EXPECT_FALSE(ring->Active());
    EXPECT_TRUE(bossRing->DisabledGroup->ActiveInHierarchy());
    EXPECT_EQ(Tint(boss), Vec4(0));
    boss->Resurrect();
    EXPECT_TRUE(bossRing->ActiveGroup->ActiveInHierarchy());
    Run(6);
    EXPECT_FALSE(ring);
}

TEST_F(UnitVisualsTest, LinesAreOnlyThereWhileTheyAreWanted) {
    Run(1.5f);
    ASSERT_TRUE(Lines().empty());
    Ally->Squad()->OrderUnitsToMoveToPoint({0, 0, 1}, 0.5f, true);
    Ally->Visuals->EnableSquadSelectionFX(true);
    ASSERT_EQ(Lines().size(), 1u);
    EXPECT_NEAR(glm::distance(Lines()[0]->WorldBounds().High, Vec3(0, 0.08f, 1)), 0, 0.01f);
    Ally->Visuals->EnableSquadSelectionFX(false);
    EXPECT_TRUE(Lines().empty());

    Set(Ally, {{StatType::PhysicalPower, 10}});  // or he is no threat
    const Ref<Unit> gnasher = Enemy("gnasher", {4, 0, 0});
    ASSERT_TRUE(RunUntil([&] { return gnasher->StrategyDriver->CurrentFocusAttackableTarget(); }, 1));
    EXPECT_FALSE(Lines().empty());
    gnasher->Visuals->EnablePreviewLineFx(true);
    gnasher->Owner().Destroy();
    Run(1.5f);
    EXPECT_TRUE(Lines().empty());
}

TEST_F(UnitVisualsTest, ABarFlashesByRealTimeAndOnlyForItsUnit) {
    auto* shaker = Object::Create("Bar")->Add<DamageShaker>();
    const MaterialColorBoost& boost = *shaker->Owner().Get<MaterialColorBoost>();
    shaker->Init(Foe);
    Time::SetScale(0);
    Hit(-20);
    EXPECT_EQ(boost.Color(), shaker->_damageGradient.Evaluate(0));
    Hit(20);
    EXPECT_EQ(boost.Color(), shaker->_healGradient.Evaluate(0));
    Run(shaker->_healDuration + 0.1f);
    EXPECT_EQ(boost.Color(), (Color{1, 1, 1, 0}));
    shaker->Init(Ally);
    Hit(-20);
    EXPECT_EQ(boost.Color().a, 0);
    Time::SetScale(1);
}

TEST_F(UnitVisualsTest, AnEmoteLastsItsTimeAndPlaysItsFrames) {
    UnitMaterialController& face = *Foe->UnitMaterialController();
    static const auto data = FromJson<UnitFaceAnimationData>(R"({"_blinkRateMin": 9, "_blinkRateMax": 9,
        "_defaultState": {"EyeFrames": [{"x": 1}], "MouthFrames": [{"x": 1}]},
        "_emotes": [{"Name": "gasp", "EyeFrames": [{"x": 1}, {"x": 2}, {"x": 1}], "MouthFrames": [{"y": 1}], "FrameLength": 0.2},
                    {"Name": "Nod", "EyeFrames": [{"x": 1}], "MouthFrames": [{"x": 2}], "Duration": 1}, {"Name": "faceless"}]})");
    face.SetFaceData(&data);
    const Figure& figure = *Foe->Owner().GetInChildren<Figure>();
    Foe->DoEmote("Gasp");
    EXPECT_FALSE(figure.Playing());
    Run(0.3f);
    EXPECT_GT(figure.ShownFace().Eyes, 1);
    Run(0.4f);
    EXPECT_EQ(face.FaceState(), "Neutral");
    Foe->DoEmote("Nod");
    EXPECT_EQ(figure.Playing()->Name, "Nod");
    Run(0.9f);
    EXPECT_EQ(face.FaceState(), "Emote");
    Foe->DoEmote("faceless");
    EXPECT_TRUE(TookError("missing frames"));
    Run(0.2f);
    EXPECT_EQ(face.FaceState(), "Neutral");
}

TEST_F(UnitVisualsTest, OneHearsTheHeavyWalk) {
    Unit* troll = Passive(Enemy("bog-troll", {3, 0, 2}));
    const AudioSource& source = *troll->Owner().Get<AudioSource>();
    Run(1);
    EXPECT_EQ(source._clip.Path, "");
    troll->OrderToPosition({-1, 0, 2}, 0, nullptr);
    EXPECT_TRUE(RunUntil([&] { return source._clip.Path == "sounds/battle/tread"; }, 3));
}
