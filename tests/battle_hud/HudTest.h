#pragma once
#include "battle_hud/input/BattleInputManager.h"
#include "combat/ai/Squad.h"
#include "engine/canvas/Robot.h"
#include "tests/battle/session/FightTest.h"

/// Real battles with their real HUD, played by a finger. The account has auto-play, switched off.
struct HudTest : FightTest {
    static constexpr std::string_view CARD = "_squadDisplaysSingle/_portrait",
                                      LEADER_BUTTON = "_squadDisplaysSingle/_activeAbilityIcon",
                                      EPIC_BUTTON = "_squadDisplaysSingle/_epicAbilityGroup";

    HudTest();
    ~HudTest() override { Input::Reset(); }

    /// Until the HUD stands still.
    void Start(std::shared_ptr<BattleStartParameters> params);
    /// Nobody does anything of his own accord, and all leaders' abilities are ready.
    void StartAtPeace(std::shared_ptr<BattleStartParameters> params);
    void StartAtPeace(std::string_view battle, const std::vector<Hero>& heroes = {}) { StartAtPeace(ParamsOf(battle, heroes)); }
    void Run(float realSeconds);
    bool RunUntil(const std::function<bool()>& isThere, float realSeconds = 30);

    static Vec2 PixelOf(Vec3 point);
    static Vec2 PixelOf(const Unit& unit) { return PixelOf(unit.Position() + Vec3(0, unit.Height() / 2, 0)); }
    static Vec2 PixelOf(std::string_view place);
    // Each takes a frame.
    void Press(Vec2 pixel);
    void MoveTo(Vec2 pixel);
    void Lift();
    void Tap(Vec2 pixel) { Press(pixel), Lift(); }
    /// The finger stays down.
    void Pull(Vec2 from, Vec2 to) { Press(from), MoveTo((from + to) / 2.f), MoveTo(to); }
    void Drag(Vec2 from, Vec2 to) { Pull(from, to), Lift(); }

    static void Put(Unit& unit, Vec3 at) { unit.Owner().SetPosition(unit.GroundPosition = at); }
    /// Of a kind that the battle has loaded. He only stands there.
    Unit* AddEnemy(std::string_view id) const;
    std::shared_ptr<Squad> Heroes(int index = 0) const;
    Unit& Leader() const { return *Heroes()->GetLeader(); }
    static std::string TextAt(std::string_view place);

    BattleInputManager* Hand;
    Vec2 Finger{0};
};
