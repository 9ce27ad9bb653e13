/*
 * Drives a real battle by touches and frames. Start begins the battle and waits for its HUD, and
 * StartAtPeace then quiets the units so that a test decides what happens. The touch methods pass a
 * pixel to Input and step one frame, so the battle has seen the touch when they return. They share
 * Finger, the place of the last press or move, which is where Lift lets go.
 */
#include "tests/battle_hud/HudTest.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/render/Camera.h"
#include "model/data/Dictionaries.h"
#include "ui/UIManager.h"

HudTest::HudTest()
    : Hand(ServiceLocator::Get<BattleInputManager>()) {
    // A touch left over from another test must not reach this one. The screen gets its size before
    // the panels are made.
    Input::Reset();
    Canvas::Screen().SetPixels(1280, 720);
    ServiceLocator::Get<UIManager>()->InstantiatePanels();
    ChangeAccount([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-autoplay"] = true; });
    ServiceLocator::Get<AccountManager>()->SetAutplaySetting(false);
    ServiceLocator::Get<AccountManager>()->SetCombatSpeedSetting(0);
}

void HudTest::Start(std::shared_ptr<BattleStartParameters> params) {
    Begin(std::move(params));
    ASSERT_TRUE(RunUntil([] { return Robot::Find("CombatHudPanel"); }));
    Hand->Autoplay = Robot::Find("_autoButton") && Robot::At<Toggle>("_autoButton").IsOn();
    Run(0.5f);
}

void HudTest::StartAtPeace(std::shared_ptr<BattleStartParameters> params) {
    Start(std::move(params));
    // Enemies may come later than the HUD, and those who came after the loop below would not be
    // quieted.
    ASSERT_TRUE(RunUntil([this] { return Enemies().Count() > 0; }));
    for (Unit* unit : Units->Units()) {
        unit->StrategyDriver->ManualControlEnabled = true;
        unit->StrategyDriver->ClearCurrentCommands();
        unit->StateMachine->ChangeToSearching();
        for (Ability* ability : {unit->ActiveAbility.get(), unit->EpicAbility.get()})
            if (ability)
                ability->AbilityInfo.SetCooldown(0);
    }
    // Shots already in flight would still hit somebody.
    ServiceLocator::Get<ProjectileManager>()->Clear();
    Run(0.2f);
}

void HudTest::Run(float realSeconds) {
    // The condition is never true, so the whole time passes.
    RunUntil([] { return false; }, realSeconds);
}

bool HudTest::RunUntil(const std::function<bool()>& isThere, float realSeconds) {
    // The condition is asked before each frame and once more at the end, so it should change
    // nothing. With a time of zero no frame is played, and the answer is that of the present
    // moment.
    for (int left = RoundToInt(realSeconds / STEP); left > 0 && !isThere(); left--)
        Step();
    return isThere();
}

Vec2 HudTest::PixelOf(Vec3 point) { return Camera::Live()->WorldToScreen(point); }

Vec2 HudTest::PixelOf(std::string_view place) { return Canvas::Screen().PixelOf(Robot::At(place)); }

void HudTest::Press(Vec2 pixel) {
    Input::TouchDown(0, Finger = pixel);
    Step();
}

void HudTest::MoveTo(Vec2 pixel) {
    Input::TouchMove(0, Finger = pixel);
    Step();
}

void HudTest::Lift() {
    Input::TouchUp(0, Finger);
    Step();
}

Unit* HudTest::AddEnemy(std::string_view id) const {
    std::vector<UnitWrapperData> entries;
    entries.emplace_back(Get<UnitData>(id), 1, 1, std::vector<BuffData*>());
    return Units->SpawnUnits(entries, Vec3(0), Quat(1, 0, 0, 0), 0, false, {}, nullptr, false, false, nullptr).at(0);
}

std::shared_ptr<Squad> HudTest::Heroes(int index) const {
    // The index counts the player's squads alone, wherever they stand among the others.
    return Units->Squads().Filter([](const auto& squad) { return squad->IsPlayerControlled; })[index];
}

std::string HudTest::TextAt(std::string_view place) { return Robot::At<Text>(place).Value(); }
