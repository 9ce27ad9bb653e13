/*
 * Walks the ability and buff records and checks that their icons, effects and sounds exist and
 * behave. Follow goes from a payload to its effects, hazards and projectiles, handing visuals to
 * ShowOnce, which spawns them on the Bearer, and assets to Hear, which gathers their sounds.
 * Sounds belongs to the ability in hand and is cleared for each, while Shown lasts for the whole
 * test. A record has to be preloaded before its assets are followed.
 */
#include "assets/AssetReferenceUtility.h"
#include "assets/AutoKillParticleSystem.h"
#include "assets/TemplatePoolManager.h"
#include "assets/visuals/EffectSound.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/visuals/EffectSpawning.h"
#include "engine/canvas/PictureSheet.h"
#include "engine/content/Content.h"
#include "engine/render/Particles.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/abilities/PracticeGround.h"

namespace {

/// Holds the catalogue to this: whatever happens in a fight is seen and heard.
struct AbilityLookCatalogueTest : PracticeGround {
    AbilityLookCatalogueTest() { ServiceLocator::Get<TemplatePoolManager>()->InitializePoolParent(); }

    // A duration of zero marks an ability of which only the icon is checked.
    static bool IsPassive(const AbilityData& data) { return data._abilityDuration == 0; }

    // Looks at the start payloads only, and each of them must have an effect, since the pointer is
    // followed unchecked.
    static bool IsSaid(const AbilityData& data) {
        return std::ranges::any_of(data._abilityStartPayloads, [](const AbilityPayload& payload) {
            return payload._abilityEffect->_effectType == EffectType::StartConversation;
        });
    }

    void Hear(const AssetReference& effect) {
        const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(effect);
        // A failed assertion leaves Hear alone; the caller goes on with its next asset.
        ASSERT_TRUE(pattern) << effect.Path << " isn't preloaded";
        for (const EffectSound* sound : pattern->Tree()->GetAllInChildren<EffectSound>(true))
            Sounds.push_back(sound);
    }

    /// Twice, since the second comes from the pool.
    void ShowOnce(const std::unique_ptr<CastFXLocatorPair>& fx) {
        if (!fx)
            return;
        SCOPED_TRACE(fx->_fx.Path);
        // Comes before the check of Shown: an effect shared by two abilities is played for the
        // first only, but its sounds must count for both.
        Hear(fx->_fx);
        if (!Shown.insert(fx->_fx.Path).second)
            return;
        for (int use = 0; use < 2; use++) {
            Ref<Object> effect = AssetReferenceUtility::SpawnVfx(fx.get(), Bearer, true, 1, 1, VFXPriority::Default);
            ASSERT_TRUE(effect);
            // The effect must still be active and have something to draw after this short run, and
            // then switch itself off within the longer one. The second use would fail if an effect
            // came back from the pool already spent.
            Run(0.15f, 0.05f);
            EXPECT_TRUE(effect->ActiveSelf() && !effect->GetAllInChildren<Renderer>().empty()) << "it is gone at once";
            EXPECT_TRUE(RunUntil([&] { return !effect->ActiveSelf(); }, 7, 0.25f)) << "it doesn't end";
        }
    }

    void Follow(const AbilityPayload& payload) {
        const EffectData& effect = *payload._abilityEffect;
        if (effect._effectType == EffectType::Stat)
            EXPECT_TRUE(effect._targetApplyFx) << "nothing shows on who is hurt or healed";
        // These are pointers to the owning pointers, which can't be copied into the list. Empty
        // ones are fine, as ShowOnce passes over them.
        for (const auto* fx : {&payload._onPayloadExecute, &payload._onPayloadExecuteAimTargets, &effect._targetApplyFx})
            ShowOnce(*fx);
        for (const HazardData* hazard : effect._hazards.list) {
            Hear(hazard->_visualAsset);
            for (const EffectData& tick : hazard->_tickEffects)
                ShowOnce(tick._targetApplyFx);
        }
        for (const ProjectileData* projectile : effect._projectiles.list) {
            Hear(projectile->_visualAsset);
            ShowOnce(projectile->_hitFX);
            // Compares the effect pointers, not their contents. A projectile that carries the very
            // effect that launched it would otherwise be followed without end.
            for (const AbilityPayload& carried : projectile->_payloads)
                if (carried._abilityEffect != payload._abilityEffect)  // it leaps on
                    Follow(carried);
        }
    }

    Unit* Bearer = Post({0, 0, 0});
    std::vector<const EffectSound*> Sounds;
    std::set<std::string> Shown;
};

}  // namespace

TEST_F(AbilityLookCatalogueTest, EveryAbilityIsSeenAndHeard) {
    const std::string folder = "pictures/abilities";
    const std::vector<std::string> pictures = PictureSheet(Content::Read(folder + ".sheet")).Names();
    std::map<const AbilityData*, bool> areOfEnemies;
    for (const UnitData* unit : AllRecords<UnitData>()) {
        const bool isEnemy = unit->_modelAsset.Path.starts_with("world/enemies/");
        // emplace keeps the first entry, so an ability shared by several units takes its side from
        // the first unit that has it.
        areOfEnemies.emplace(unit->_deathAbility, isEnemy);
        for (const AbilityData* data : unit->_class->_abilities)
            areOfEnemies.emplace(data, isEnemy);
    }
    for (const AbilityData* data : AllRecords<AbilityData>()) {
        SCOPED_TRACE(data->_guid);
        // Drops the folder and its slash, so "pictures/abilities/x" is looked up as "x". A path
        // shorter than that prefix makes substr throw.
        EXPECT_TRUE(std::ranges::count(pictures, data->_abilityIconAsset.Path.substr(folder.size() + 1)));
        if (IsPassive(*data))
            continue;
        Preload(data);
        Sounds.clear();
        for (const AbilityPayload* payload : AbilityUtils::AllPayloads(*data))
            Follow(*payload);
        // Asked before the cast effects are heard, so a sound on the wind-up or the release can't
        // stand in for one on the payloads. An ability that starts a conversation may be silent.
        EXPECT_TRUE(!Sounds.empty() || IsSaid(*data));
        if (data->_castTime > 0) {
            ASSERT_TRUE(data->_castFx && data->_castFx->_onCastLoop) << "its wind-up doesn't show";
            // The loop is only heard, as ShowOnce would demand that it end by itself.
            Hear(data->_castFx->_onCastLoop->_fx);
        }
        if (data->_castFx)
            ShowOnce(data->_castFx->_onCastExecute);
        for (const EffectSound* sound : Sounds) {
            EXPECT_FALSE(Content::Locate(sound->_clip.Path).empty()) << sound->_clip.Path;
            // An ability that no unit holds has no known side and may use either kind of sound.
            if (auto found = areOfEnemies.find(data); found != areOfEnemies.end())
                EXPECT_EQ(sound->_ofEnemy, found->second) << sound->_clip.Path;
        }
    }
}

TEST_F(AbilityLookCatalogueTest, ABuffHasItsIconAndOneThatPassesShowsOnTheFigure) {
    for (const BuffData* buff : AllRecords<BuffData>()) {
        if (buff->_hiddenOnUI)
            continue;
        SCOPED_TRACE(buff->_guid);
        EXPECT_FALSE(Content::Locate(buff->_iconAsset.Path).empty());
        // A buff with a duration of 0 may go without an ongoing effect, but if it has one, that is
        // checked below like the others.
        EXPECT_TRUE(buff->_duration == 0 || buff->_ongoingFx);
        if (!buff->_ongoingFx)
            continue;
        Preload(buff);
        const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(buff->_ongoingFx->_fx);
        ASSERT_TRUE(pattern);
        EXPECT_FALSE(pattern->Tree()->Get<AutoKillParticleSystem>()) << "it is no lasting effect";
    }
}
