#include "tools/fight/AbilityStrips.h"
#include "assets/TemplatePoolManager.h"
#include "assets/TransformUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/units/Unit.h"
#include "engine/canvas/Robot.h"
#include "engine/render/Camera.h"
#include "model/abilities/AbilityData.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tools/picture/Sheet.h"
#include "tools/picture/WebP.h"

static constexpr int FRAMES = 5, WIDTH = 384, HEIGHT = 240;
static constexpr int LEVEL = 10, EXTRAS_LEVEL = 60, TIER = 6;

static bool IsHero(const UnitData& record) { return dynamic_cast<const CharacterClassData*>(record._class.Data()); }

static std::vector<std::shared_ptr<Ability>> KitOf(Unit& unit) {
    std::vector<std::shared_ptr<Ability>> kit = unit.Abilities();
    kit.insert(kit.end(), {unit.ActiveAbility, unit.EpicAbility});
    std::erase(kit, nullptr);
    return kit;
}

static bool Has(const AbilityData& data, EffectType type) {
    return std::ranges::any_of(data._abilityStartPayloads,
                               [&](const AbilityPayload& payload) { return payload._abilityEffect->_effectType == type; });
}

static bool Helps(const Ability& ability) {
    const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(ability.Data()->_abilityStartPayloads.at(0));
    if (!targeting || targeting->_targetRequirements.empty())
        return ability.TargetsAllies;
    return targeting->_targetRequirements[0]._targetAffiliation == TargetAffiliation::Ally;
}

/// How far from its target the caster stands.
static float DistanceFor(const AbilityData& data) {
    if (data._dashToTarget)
        return 4.5f;
    return data._aimTargetRange > 0 ? std::min(data._aimTargetRange + 0.4f, 4.5f) : 3;
}

AbilityStrips::AbilityStrips(std::filesystem::path folder)
    : _folder(std::move(folder)) {
    std::filesystem::create_directories(_folder);
    Begin();
    ServiceLocator::Get<TemplatePoolManager>()->InitializePoolParent();
    _camera = Object::Create("camera")->Add<Camera>();
    _camera->_priority = INT_MAX;
}

std::string AbilityStrips::Draw(std::string_view unitId) {
    std::string heroes, others;
    for (const UnitData* record : AllRecords<UnitData>())
        if (!record->_class->_abilities.empty() && (unitId.empty() || record->_guid == unitId))
            (IsHero(*record) ? heroes : others) += DrawKitOf(*record);
    if (heroes.empty() && others.empty())
        throw std::invalid_argument(Format("there is no unit {0} with abilities", unitId));
    return "# Abilities\n\nEach is used by its real owner in the fens, and drawn by the game: the wind-up, the moment that it is "
           "let go, and\nwhat follows. `tools/pictures abilities` makes the pictures and this page anew.\n" +
           heroes + others;
}

std::string AbilityStrips::DrawKitOf(const UnitData& record) {
    std::string text = "\n## " + record._name + "\n";
    std::vector<const AbilityData*> kit;
    for (const auto& ability : KitOf(*Enter(record, {})))
        kit.push_back(ability->Data());
    for (size_t i = 0; i < kit.size(); i++) {
        const AbilityData& data = *kit[i];
        ClearStage();
        Unit& owner = *Enter(record, {-DistanceFor(data) / 2, 0, 0});
        const std::shared_ptr<Ability> ability = KitOf(owner)[i];
        Unit* target = SetStage(owner, *ability, DistanceFor(data));
        ability->AbilityInfo.SetCooldown(0);
        const auto targets = ability->RequiresTargets() ? std::vector<TargetRef>{target} : std::vector<TargetRef>();
        const bool begins = ability == owner.ActiveAbility ? owner.AttemptActiveAbility(false, targets)
                            : ability == owner.EpicAbility ? owner.AttemptEpicAbility(false, targets)
                                                           : owner.StrategyDriver->TryExecuteAbility(ability, false, true);
        if (!begins)
            throw std::runtime_error(record._guid + " doesn't use " + data._guid);
        Watch(owner, data);
        SaveWebP(_strip, _folder / (data._guid + ".webp"));
        text += Format("\n**{0}.** {1}\n\n![{0}](pictures/abilities/{2}.webp)\n", data._displayName, data._displayDescription,
                       data._guid);
    }
    ClearStage();
    return text;
}

Unit* AbilityStrips::Enter(const UnitData& record, Vec3 at) {
    const bool isOurs = record._modelAsset.Path.starts_with("world/heroes/");
    Unit* unit = Passive(IsHero(record) ? Hero(record._guid, at, LEVEL, TIER) : Spawn(record._guid, at, LEVEL, isOurs));
    unit->LookAt(at + Vec3(1, 0, 0));
    return unit;
}

Unit* AbilityStrips::Extra(std::string_view id, Vec3 at, bool playerControlled) {
    Unit* unit = Passive(playerControlled ? Hero(id, at, EXTRAS_LEVEL) : Enemy(id, at, EXTRAS_LEVEL));
    unit->LookAt(at + Vec3(-1, 0, -0.4f));
    unit->HitPointsStat()->SetCurrent(unit->HitPointsStat()->Max() / 2);
    return unit;
}

/// Answers who is aimed at.
Unit* AbilityStrips::SetStage(Unit& owner, const Ability& ability, float distance) {
    const AbilityData& data = *ability.Data();
    const bool side = Helps(ability) == owner.PlayerControlled;
    const bool isWide = data._aimTargetRange <= 0 || AbilityUtils::IsAoE(data) || Has(data, EffectType::Hazard);
    Unit* target = Extra(side ? "durgan" : "bonewalker", {distance / 2, 0, 0}, side);
    if (isWide)
        Extra(side ? "corvin" : "gnasher", {distance / 2 + 0.8f, 0, -1}, side);
    if (Has(data, EffectType::Resurrect))
        target->Die();
    for (const TargetingFilter& filter : data._targetRequirements)
        if (filter._type == TargetFilter::HasBuffFromSource)
            target->ReceiveBuffEffect(*filter._buffData, {.Source = &owner, .Target = target});

    const Vec3 back = Normalized(Vec3(0, 0.56f, -0.83f));
    const float away = (isWide ? 12 : 6 + distance * 0.7f) + std::max(0.f, owner.Height() - 2) * 2.5f;
    _camera->Owner().SetPosition(Vec3(isWide ? 0.4f : 0, owner.Height() / 2, 0) + back * away);
    TransformUtility::LookAlong(_camera->Owner(), -back);
    Run(2);  // what they do on arriving is over
    return target;
}

void AbilityStrips::Watch(Unit& owner, const AbilityData& data) {
    _strip = Sheet::Blank((WIDTH + Sheet::GAP) * FRAMES - Sheet::GAP, HEIGHT);
    _shots = 0;
    auto waitFor = [&](CastingState::Phase phase) { RunUntil([&] { return owner.CastingState()->CurrentPhase() == phase; }, 5); };
    if (data._castTime > 0) {
        waitFor(CastingState::Phase::Casting);
        Run(data._castTime * 0.7f);
        Shoot();
    } else if (data._dashToTarget) {
        Run(0.2f);
        Shoot();
    }
    waitFor(CastingState::Phase::ExecutingPayloads);
    const float delay = data._abilityStartPayloads.at(0)._deliveryDelaySeconds;
    Run(delay * 0.7f);
    if (_shots == 0)
        Shoot();
    Run(delay * 0.3f + 2 * STEP);
    if (Has(data, EffectType::Projectile)) {
        Run(2 * STEP);
        Shoot();
        RunUntil([] { return ServiceLocator::Get<ProjectileManager>()->ActiveProjectiles().empty(); });
        Run(2 * STEP);
    }
    for (float wait = 0.12f; _shots < FRAMES; wait *= 1.9f) {
        Shoot();
        Run(wait);
    }
}

void AbilityStrips::Shoot() { Sheet::Paste(_strip, Robot::Look(WIDTH, HEIGHT), _shots++ * (WIDTH + Sheet::GAP), 0); }

void AbilityStrips::ClearStage() {
    ServiceLocator::Get<HazardManager>()->Clear();
    for (Unit* unit : Units->Units())
        if (!Encounters->IsEncounterDirector(unit))
            unit->Destroy();
    Run(2);
}
