#include "combat/visuals/UnitAnimationController.h"
#include "engine/render/FigureAnimator.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/UnitData.h"
#include "tests/combat/effects/EffectsTest.h"

using CastingAnimState = UnitAnimationController::CastingAnimState;

struct UnitAnimationControllerTest : EffectsTest {
    static Figure& BodyOf(const Unit* unit) { return *unit->Owner().GetInChildren<Figure>(); }
    static std::string Playing(const Unit* unit) { return BodyOf(unit).Playing() ? BodyOf(unit).Playing()->Name : ""; }
    static void ExpectToLandWithItsMotion(const Unit* unit, const AbilityData& ability);
};

TEST_F(UnitAnimationControllerTest, AttacksGoRoundInThrees) {
    for (const char* suffix : {"", "2", "3", "", "2"}) {
        Foe->UnitAnimationController()->DoBasicAttack();
        EXPECT_EQ(Playing(Foe), std::string("BasicWeaponAttack") + suffix);
    }
}

TEST_F(UnitAnimationControllerTest, AResetLeavesTheStunnedDazedAndTheDeadDown) {
    UnitAnimationController& animation = *Foe->UnitAnimationController();
    animation.SetCastingState(CastingAnimState::CastLoop);
    animation.Flinch();
    animation.SetCastingState(CastingAnimState::NotCasting);
    EXPECT_EQ(Playing(Foe), "Flinch");
    Give(NewBuff("stun", R"("_tags": ["Stun"])"));
    animation.ResetAnimation();
    EXPECT_EQ(Playing(Foe), "Stunned");
    Hit(-5000);
    Run(1);
    animation.ResetAnimation();
    animation.DoCelebration();
    EXPECT_EQ(Playing(Foe), "Dead");
    EXPECT_EQ(BodyOf(Foe).PlayedShare(), 1);
    Foe->Resurrect();
    EXPECT_EQ(Playing(Foe), "Revive");
    Run(2);
    EXPECT_EQ(Playing(Foe), "");
}

TEST_F(UnitAnimationControllerTest, AFigureThatIsPushedDoesNotRun) {
    auto highestStep = [&] {
        float highest = 0;
        for (int i = 0; i < 20; i++) {
            Foe->Owner().SetPosition(Foe->Position() + Foe->Forward() * 0.1f);
            Step();
            highest = std::max(highest, BodyOf(Foe).Bones()[Rig::RightFoot][3].y);
        }
        return highest;
    };
    Run(0.3f);
    EXPECT_LT(highestStep(), 0.01f);
    Foe->UnitAnimationController()->SetIsMoving(true);
    EXPECT_GT(highestStep(), 0.05f);
}

void UnitAnimationControllerTest::ExpectToLandWithItsMotion(const Unit* unit, const AbilityData& ability) {
    if (ability._animationType == AbilityAnimationType::None || ability._abilityStartPayloads.empty())
        return;
    SCOPED_TRACE(ability._guid);
    UnitAnimationController& animation = *unit->UnitAnimationController();
    animation.SetCastingLoopId(ability._castingLoopAnimationId);
    animation.SetCastingExecuteId(ability._castingExecuteAnimationId);
    for (int i = 0; i < UnitAnimationController::WEAPON_ATTACK_COMBO_MAX; i++) {
        if (ability._castTime > 0) {
            animation.SetCastingState(CastingAnimState::CastLoop);
            EXPECT_NE(Playing(unit), "");
            animation.SetCastingState(CastingAnimState::CastExecute);
        } else
            animation.DoInstantCastAbility(AbilityInfo(&ability, true));
        const Motion* motion = BodyOf(unit).Playing();
        ASSERT_TRUE(motion && !motion->Cues.empty());
        EXPECT_FLOAT_EQ(ability._abilityStartPayloads[0]._deliveryDelaySeconds, motion->Cues[0].Time) << motion->Name;
        animation.SetCastingState(CastingAnimState::NotCasting);
        animation.ResetAnimation();
    }
}

TEST_F(UnitAnimationControllerTest, EveryAbilityLandsWhenItsOwnersWeaponDoes) {
    std::vector<UnitData*> records;
    Records->Get(records);
    for (const UnitData* record : records) {
        if (!record->_class || record->_class->_abilities.empty())
            continue;
        const Unit* unit = Dummy(false, record->_guid);
        if (!unit->Owner().GetInChildren<Figure>())
            continue;
        std::vector<const AbilityData*> abilities(record->_class->_abilities.begin(), record->_class->_abilities.end());
        if (const CharacterClassData* hero = unit->CharacterClassData) {
            abilities.insert(abilities.end(), {hero->_activeAbility.Ability(), hero->_epicAbility.Ability()});
            for (const UnlockableAbilityWrapper& unlockable : hero->_unlockableAbilities)
                abilities.push_back(unlockable.Ability());
        }
        for (const AbilityData* ability : abilities)
            if (ability)
                ExpectToLandWithItsMotion(unit, *ability);
        EXPECT_TRUE(BodyOf(unit).Knows("Intro")) << record->_guid;
    }
}
