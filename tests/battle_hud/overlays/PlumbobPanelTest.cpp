/*
 * Plays short battles with a simulated finger and a stepped clock and checks the bars, markers and
 * cards that float over units, squads and hazards. A test starts a battle, changes the units or
 * the shared data, lets time pass and then looks for named parts under an overlay. PartsOf leaves
 * hidden parts out, so Shows amounts to a visibility check. Data that shapes the battle itself,
 * such as squad sizes, is changed before the start.
 */
#include "battle_hud/overlays/PlumbobPanel.h"
#include "assets/visuals/MaterialGlowModifier.h"
#include "battle_hud/overlays/EnemyPlumbobOverlay.h"
#include "battle_hud/overlays/HazardPlumbobOverlay.h"
#include "battle_hud/overlays/HpBarPlumbob.h"
#include "battle_hud/overlays/PlayerPlumbobOverlay.h"
#include "battle_hud/overlays/UnitStatusOverlay.h"
#include "battle_hud/panels/BuffChiclet.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/Hazard.h"
#include "combat/ai/ThreatTable.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/UIManager.h"

struct PlumbobPanelTest : HudTest {
    static PlumbobPanel& Overlays() { return *ServiceLocator::Get<UIManager>()->Get<PlumbobPanel>(); }
    static size_t Bars() { return Overlays().Owner().GetAllInChildren<HpBarPlumbob>().size(); }
    /// Those of that id that are shown.
    static std::vector<Widget*> PartsOf(const Component& overlay, std::string_view id) {
        // Names are matched by their beginning, so "_healthBar" also collects
        // "_healthBarDamageFill". The order is that of the child search, which FillOf relies on.
        std::vector<Widget*> parts = overlay.Owner().GetAllInChildren<Widget>();
        std::erase_if(parts, [&](Widget* part) { return !part->Owner().Name().starts_with(id); });
        return parts;
    }
    static bool Shows(const Component& overlay, std::string_view id) { return !PartsOf(overlay, id).empty(); }
    // Takes the last match. For "_healthBar" this has to be the health fill itself, so the
    // trailing damage fill must come before it among the children.
    static float FillOf(Unit& unit, std::string_view id) {
        return PartsOf(*Overlays().GetHpBar(&unit), id).back()->Owner().Get<ImageFillHelper>()->Fill();
    }
    PlayerPlumbobOverlay& Marker(int squad = 0) const { return *Overlays().GetSquadPlumbob(Heroes(squad).get()); }
    // at(0) throws while the big marker is hidden, so a tap can't go to a meaningless spot.
    Vec2 MarkerPixel() const { return Canvas::Screen().PixelOf(*PartsOf(Marker(), "_plumbobBig").at(0)); }
    // A failed ASSERT in here leaves just this helper; the calling test goes on.
    void Give(Unit& unit, std::string_view buff) const {
        Get<BuffData>(buff)->_ongoingFx = nullptr;  // this battle hasn't loaded it
        ASSERT_TRUE(unit.Buffs->TryAddBuff(
            std::make_shared<Buff>(EffectContext{.Source = &unit, .Caster = &unit, .Target = &unit}, *Get<BuffData>(buff))));
    }
};

TEST_F(PlumbobPanelTest, ABarStandsOnItsUnitAndShowsWhatHappensToHim) {
    StartAtPeace("toll-bridge");
    Unit& hero = *Units->PlayerUnits()[1];
    HpBarPlumbob& bar = *Overlays().GetHpBar(&hero);
    Put(hero, {-1, 0, -2});
    Step();
    // Head minus bar in pixels. Subtracting it from the head again, as the touch check below does,
    // therefore gives the very pixel of the bar.
    const Vec2 above = PixelOf(hero.Top()) - Canvas::Screen().PixelOf(*PartsOf(bar, "_mainObject").at(0));
    EXPECT_NEAR(above.x, 0, 2);
    EXPECT_NEAR(above.y, 22, 4);
    EXPECT_FALSE(Canvas::Screen().WidgetAt(PixelOf(hero.Top()) - above)) << "it takes touches from the battle";

    // The health fill drops to half within 0.2 seconds while the damage fill still stands above
    // 0.8; three seconds later it has caught up. An odd maximum halves to slightly less than 0.5,
    // which the tolerance absorbs.
    hero.HitPointsStat()->SetCurrent(hero.HitPointsStat()->Max() / 2);
    Run(0.2f);
    EXPECT_NEAR(FillOf(hero, "_healthBar"), 0.5, 0.01);
    EXPECT_GT(FillOf(hero, "_healthBarDamageFill"), 0.8);
    Run(3);
    EXPECT_EQ(FillOf(hero, "_healthBarDamageFill"), FillOf(hero, "_healthBar"));

    // Four buffs make two icons: slowed and hexed now share one, netted has its own and drilled
    // adds none. Removing netted therefore leaves one.
    Get<BuffData>("hexed")->_miniIconAsset = Get<BuffData>("slowed")->_miniIconAsset;
    for (const char* buff : {"slowed", "hexed", "netted", "drilled"})
        Give(hero, buff);
    EXPECT_EQ(PartsOf(bar, "_buffs").size(), 2u);
    hero.Buffs->RemoveBuffsOfType(Get<BuffData>("netted"));
    EXPECT_EQ(PartsOf(bar, "_buffs").size(), 1u);

    hero.Die();
    Run(1);
    EXPECT_TRUE(Shows(bar, "_deathGroup"));
    hero.Resurrect();
    hero.HitPointsStat()->SetCurrent(1);
    Step();
    EXPECT_FALSE(Shows(bar, "_deathGroup"));
}

TEST_F(PlumbobPanelTest, AnEnemysBarShowsFromHisFirstThreatUntilShortlyAfterHisDeath) {
    StartAtPeace("toll-bridge");
    Unit& foe = *AddEnemy("gnasher");
    const HpBarPlumbob& bar = *Overlays().GetHpBar(&foe);
    // If the foe already had threat here, the hidden bar below would prove nothing about the first
    // threat.
    ASSERT_FALSE(foe.ThreatTable->EverHadThreat());
    EXPECT_FALSE(Shows(bar, "_mainObject"));
    foe.ThreatTable->AddThreat(&Leader(), 1);
    Step();
    EXPECT_TRUE(Shows(bar, "_mainObject"));

    foe.Die();
    // The delay before the bar goes is counted in battle time: a whole second of pause doesn't use
    // it up, but 0.4 seconds after the pause do.
    Encounters->SetPauseState(true);
    Run(1);
    EXPECT_TRUE(Shows(bar, "_mainObject"));
    Encounters->SetPauseState(false);
    Run(0.4f);
    EXPECT_FALSE(Shows(bar, "_mainObject"));
}

TEST_F(PlumbobPanelTest, EveryUnitButABossHasOneBarAlsoInTheNextBattle) {
    // Both battles run in one test, so a bar left over from the first would spoil the count in the
    // second.
    for (std::string_view battle : {"mother-mires-kitchen", "toll-bridge"}) {
        StartAtPeace(battle);
        // A unit that is removed without dying must take its bar along.
        AddEnemy(Enemies()[0]->UnitData->_guid)->Destroy();
        if (battle == "mother-mires-kitchen")
            AddEnemy("mother-mire");
        Step();
        // Hiding and showing the HUD must neither double the bars nor lose those of units already
        // in the battle.
        Battle->ShowUI(false);
        Battle->ShowUI(true);
        EXPECT_EQ(Bars(), size_t(Units->Units().Filter(std::not_fn(&Unit::IsMainBoss)).Count())) << battle;
        Win();
        EXPECT_TRUE(Overlays().Owner().GetAllInChildren<AbstractPlumbobOverlay>(true).empty());
    }
}

TEST_F(PlumbobPanelTest, MarkersShowWhatCanBeChosenAndKeepApart) {
    Get<BattleData>("toll-bridge")->_squadSizes = {1, 1};
    StartAtPeace("toll-bridge");
    const auto* enemy = Overlays().Owner().GetInChildren<EnemyPlumbobOverlay>();
    // Lets half a second pass first so that the scaling comes to rest, then gives the heights of
    // the first squad, the second squad and the enemy, in that order.
    auto scales = [&] {
        return Run(0.5f), std::vector{Marker(0).LocalScale().y, Marker(1).LocalScale().y, enemy->LocalScale().y};
    };
    EXPECT_EQ(scales(), (std::vector{2.f, 2.f, 0.f}));
    // The two leaders stand 0.05 apart, so markers that merely followed them would overlap.
    Put(*Heroes(1)->GetLeader(), Leader().Position() + Vec3(0.05f, 0, 0));
    Step();
    EXPECT_GT(glm::distance(Marker(0).LocalPosition(), Marker(1).LocalPosition()), 50);

    Hand->SelectSquad(Heroes(0));
    // With a squad selected, its own marker and the enemy's grow to 2.5 and the other squad's
    // shrinks to 0.
    EXPECT_EQ(scales(), (std::vector{2.5f, 0.f, 2.5f}));
    Encounters->SetPauseState(true);
    Hand->OnFocusOnInteractable.Invoke(enemy->Squad());
    // Read without a step in between, this is the stretched shape at the moment of focus. It
    // settles at 2.5 although the battle is paused, so the scaling doesn't wait for battle time.
    EXPECT_EQ(enemy->LocalScale(), Vec3(2, 4, 2));
    EXPECT_EQ(scales().back(), 2.5f);
    Hand->SetIsDraggingAbility(true, Leader().ActiveAbility, &Leader());
    EXPECT_EQ(scales().back(), 0);

    Hand->DeselectSquad();
    // The leader is far outside the view, but his marker stays at the edge instead of following
    // him.
    Put(Leader(), {-40, 0, 0});
    Run(0.5f);
    EXPECT_GT(Marker(0).LocalPosition().x, 30);
}

TEST_F(PlumbobPanelTest, AMarkerSelectsThenFiresOrIsDraggedOntoItsCancelButton) {
    StartAtPeace("toll-bridge", {{"ravenna", 5}, {"brannoc", 5}});
    Put(Leader(), {0, 0, 1});
    int orders = 0;
    Hand->OnGaveActiveAbilityCommand.AddListener([&] { orders++; });
    Run(0.2f);
    Tap(MarkerPixel());
    Run(0.3f);
    ASSERT_TRUE(Hand->IsSquadSingleSelected(Heroes().get()));

    // The finger stays down after the pull, so the same drag can be led on to the cancel button
    // below.
    Pull(MarkerPixel(), PixelOf(*Enemies()[0]));
    ASSERT_TRUE(Hand->IsDraggingAbility());
    const Widget& aimed = *PartsOf(Marker(), "_squadMemberIcon").at(0);
    const auto* look = aimed.Owner().GetInChildren<MaterialGlowModifier>();
    EXPECT_LT(glm::distance(Canvas::Screen().PixelOf(aimed), Finger), 6);
    EXPECT_TRUE(look->EnableGlow() && !look->Darken());
    MoveTo(Canvas::Screen().PixelOf(*Marker().CancelObject()->Get<Widget>()));
    EXPECT_TRUE(Hand->IsOverCancelButton(Finger));
    EXPECT_TRUE(Shows(Marker(), "_cancelHover"));
    EXPECT_FALSE(look->EnableGlow());
    // Letting go over the cancel button drops the selection without an order, so the taps below
    // start from nothing selected.
    Lift();
    EXPECT_FALSE(Hand->SelectedSquad());
    EXPECT_EQ(orders, 0);

    // The first tap selects the squad again and the second fires, hence one order from two taps.
    for (int tap = 0; tap < 2; tap++) {
        Run(0.3f);
        Tap(MarkerPixel());
    }
    EXPECT_EQ(orders, 1);
    EXPECT_FALSE(Hand->SelectedSquad());
    // The order alone doesn't use up the ability, so the small marker is awaited until the ability
    // is no longer available.
    ASSERT_TRUE(RunUntil([this] { return !Leader().ActiveAbility->IsAvailable(); }));
    Step();
    EXPECT_TRUE(Shows(Marker(), "_plumbobSmall"));
}

TEST_F(PlumbobPanelTest, ASquadIsSentAtWhatAMarkerStandsFor) {
    StartAtPeace("mother-mires-kitchen");
    HazardData* stew = Get<HazardData>("spilled-stew");
    stew->_isTargetable = true;
    auto hazard = std::make_shared<Hazard>();
    // The hazard's marker is looked up right below without a step, so it must exist as soon as
    // Initialize returns.
    hazard->Initialize({.Source = Enemies()[0]}, stew, {0, 0, -2.5f}, nullptr);
    auto* ofEnemy = Overlays().Owner().GetInChildren<EnemyPlumbobOverlay>();
    auto* ofHazard = Overlays().Owner().GetInChildren<HazardPlumbobOverlay>();
    const std::pair<AbstractPlumbobOverlay*, FocusRef> MARKED[] = {{ofHazard, hazard}, {ofEnemy, ofEnemy->Squad()}};
    for (const auto& [marker, target] : MARKED) {
        Run(0.5f);
        // A squad has to be selected before a marker can be pressed as its target, so each round
        // begins at the card.
        Tap(PixelOf(CARD));
        Run(0.5f);
        Press(Canvas::Screen().PixelOf(*marker->Owner().GetInChildren<Image>()));
        Step();
        EXPECT_TRUE(Hand->IsHoveringOver(target.get()));
        EXPECT_TRUE(Shows(*marker, "_filledObj"));
        Lift();
        EXPECT_EQ(Heroes()->CurrentFocus(), target);
    }
    hazard->End();
    EXPECT_FALSE(Overlays().Owner().GetInChildren<HazardPlumbobOverlay>());
}

TEST_F(PlumbobPanelTest, AStatusCardHasOneChicletForEachKindOfBuff) {
    StartAtPeace("toll-bridge");
    Leader().Buffs->RemoveBuffs();
    // Both grants must be accepted: the first removal then leaves one slowed and the chiclet
    // stays, the second leaves none and it goes.
    Get<BuffData>("slowed")->_allowDuplicates = true;
    Get<BuffData>("slowed")->_stackLimit = 2;
    auto* card = Templates::Instantiate("UnitStatusOverlay", &Canvas::Screen().Owner())->Get<UnitStatusOverlay>();
    card->SetUnit(&Leader());
    // Chiclets without a buff are passed over. No step lies between a change and the count, so the
    // card has to follow at once.
    auto shown = [&] {
        return std::ranges::count_if(card->Owner().GetAllInChildren<BuffChiclet>(),
                                     [](BuffChiclet* one) { return bool(one->Buff()); });
    };
    const auto before = shown();
    Give(Leader(), "slowed");
    Give(Leader(), "slowed");
    for (int left : {1, 0}) {
        EXPECT_EQ(shown(), before + 1);
        Leader().Buffs->RemoveBuff(Leader().Buffs->GetBuffByData(Get<BuffData>("slowed")).at(0));
        EXPECT_EQ(shown(), before + left);
    }
}
