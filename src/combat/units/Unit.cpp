#include "combat/units/Unit.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/LayerUtility.h"
#include "assets/VectorUtility.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "core/services/ServiceLocator.h"
#include "engine/physics/Collider.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatModifier.h"
#include "model/units/UnitData.h"

FIELDS(Unit)

static constexpr int MAX_LEVEL = 200;

void Unit::Init(const ::UnitData* unitData, bool playerControlled, int level, float scale, const ::AIStrategyData* overrideAI) {
    ServiceLocator::Populate(_unitManager);
    UnitData = unitData;
    CharacterClassData = dynamic_cast<const ::CharacterClassData*>(unitData->_class.Data());
    AIStrategyData = overrideAI ? overrideAI : unitData->_aiStrategy.Data();
    CurrentLevel = std::clamp(level, 1, MAX_LEVEL);
    PlayerControlled = playerControlled;
    Tags = unitData->Tags;

    Stats.Init(*unitData, CurrentLevel, playerControlled);
    Stats.Stat(StatType::ShieldPoints)->SetCurrent(0);
    InitScale(scale);

    if (!Owner().Get<Collider>())
        AddCollider();
    Owner().SetLayer(Layers::NumberOf(playerControlled ? LayerUtility::PLAYER_UNIT : LayerUtility::ENEMY_UNIT), true);
    Locators = Owner().GetOrAdd<LocatorSet>();
    Locators->Init(true);
    _unitManager->RegisterUnit(this);
}

void Unit::InitScale(float scale) {
    StatModifier modifier(StatType::Scale, StatModifierType::Multiplicative, scale);
    Stat* stat = Stats.Stat(StatType::Scale);
    stat->AddModifier(&modifier);
    stat->BakeModifiers();
    float divider = ServiceLocator::Get<ClientStaticDataManager>()->Globals()->_combatGlobals->_scaleStatDivider;
    if (divider == 0)
        return Log::Error("BAD DATA: scaleStatDivider = 0!");
    _scaleCached = float(stat->Current()) / divider;
    Owner().SetLocalScale(Owner().Local().Scale * _scaleCached);
}

void Unit::AddCollider() {
    Vec3 objectScale = Owner().Local().Scale;
    auto* capsule = Owner().Add<CapsuleCollider>();
    capsule->_radius = Radius() / objectScale.x;
    capsule->_height = Height() / objectScale.y;
    capsule->_center = {0, capsule->_height / 2, 0};
}

void Unit::Clear() {
    _isCleared = true;
    if (_unitManager)
        _unitManager->DeregisterUnit(this);
}

Vec3 Unit::Position() const { return IsDestroyed() ? Vec3(0) : Owner().Position(); }
float Unit::Radius() const { return UnitData->_radius * Scale(); }
float Unit::Height() const { return UnitData->_height * Scale(); }
float Unit::EdgeDistanceFrom(Vec3 point) const { return glm::distance(xz(Position()), xz(point)) - Radius(); }

UnitAnimationController* Unit::Animation() const { return Owner().GetOrAdd<UnitAnimationController>(); }
void Unit::DoEmote(std::string_view name) const { Animation()->SetTrigger(name); }
