#include "battle_hud/panels/BossUIElement.h"
#include "assets/TemplatePoolManager.h"
#include "battle_hud/overlays/MarkedDamageType.h"
#include "battle_hud/panels/BuffChiclet.h"
#include "combat/abilities/AbilityInfo.h"
#include "combat/abilities/CastingState.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(BossUIElement, _elementIcon, _elementGroup, _elementMagicSprite, _elementPhysicalSprite, _healthBarFill,
       _healthBarFillBottom, _healthBarFillTop, _healthBarLabel, _mulltibarHPChunk, _castBarLabel, _castBarFill, _castBarGroup,
       _buffBarContent, _debuffBarContent, _buffChicletPrefab, _hpPips)

Unit* BossUIElement::Unit() const { return _unit.Get(); }

void BossUIElement::Init(::Unit* boss) {
    ClearUnitData();
    SetActive(true);
    ServiceLocator::Populate(_prefabPoolManager);
    _unit = boss;
    ShowCast(nullptr);
    boss->StateMachine->StateChangeSignal.AddListener(this, &BossUIElement::OnBossStateChange);
    boss->OnDeath.AddListener(this, &BossUIElement::ClearUnitData);
    boss->Buffs->OnBuffAdded.AddListener(this, &BossUIElement::OnBuffAdded);
    boss->Buffs->OnBuffRefreshed.AddListener(this, &BossUIElement::OnBuffRefreshed);
    boss->Buffs->OnBuffRemoved.AddListener(this, &BossUIElement::OnBuffRemoved);
    for (const auto& buff : boss->Buffs->Buffs())
        OnBuffAdded(buff);
    UpdateElementVisual();
    OnFrame();
}

void BossUIElement::ClearUnitData() {
    ClearBuffs();
    if (::Unit* boss = UnitOrRemains(std::exchange(_unit, nullptr))) {
        boss->StateMachine->StateChangeSignal.RemoveListener(this, &BossUIElement::OnBossStateChange);
        boss->OnDeath.RemoveListener(this, &BossUIElement::ClearUnitData);
        boss->Buffs->OnBuffAdded.RemoveListener(this, &BossUIElement::OnBuffAdded);
        boss->Buffs->OnBuffRefreshed.RemoveListener(this, &BossUIElement::OnBuffRefreshed);
        boss->Buffs->OnBuffRemoved.RemoveListener(this, &BossUIElement::OnBuffRemoved);
    }
    SetActive(false);
}

void BossUIElement::OnFrame() {
    if (!_unit)
        return ClearUnitData();
    const std::pair health(_unit->HitPointsStat()->Current(), _unit->HitPointsStat()->Max());
    if (std::exchange(_shownHealth, health) != health)
        ShowHealth(health.first, health.second);
    if (const CastingState* cast = _unit->CastingState(); cast->CurrentPhase() == CastingState::Phase::Casting)
        _castBarFill->SetValue(1 - cast->NormalizedCastTimeRemaining());
}

/// Layers alternate between the main fill and the two that lie under and over it.
void BossUIElement::ShowHealth(int current, int max) {
    const int chunk = _mulltibarHPChunk;
    const bool isLayered = chunk >= 1 && max > chunk, hasNext = isLayered && current > chunk;
    const int full = isLayered ? current / chunk : 0;
    const float share =
        !isLayered ? _unit->NormalizedHealthRemaining() : float(hasNext ? current % chunk : current) / float(chunk);
    const bool isOnTop = hasNext && full % 2 == 1;
    IfThere::ShowFirst(_hpPips, full);
    IfThere::SetValue(_healthBarFillBottom, hasNext && !isOnTop ? 1 : 0);
    _healthBarFill->SetValue(isOnTop ? 1 : share);
    IfThere::SetValue(_healthBarFillTop, isOnTop ? share : 0);
    _healthBarLabel->SetText(Format("{0:N0}/{1:N0}", current, max));
}

void BossUIElement::ShowCast(const std::string* abilityName) {
    _castBarGroup->SetActive(abilityName != nullptr);
    _castBarLabel->SetText(abilityName ? *abilityName : "");
    _castBarFill->SetValue(0);
}

void BossUIElement::OnBossStateChange(UnitState*, UnitState* currentState) {
    const CastingState* cast = _unit->CastingState();
    const AbilityInfo* ability = currentState == cast ? cast->CurrentAbilityInfo() : nullptr;
    ShowCast(ability && !ability->IsInstantCast() ? &ability->Data()->_displayName : nullptr);
}

void BossUIElement::OnBuffAdded(std::shared_ptr<Buff> buff) {
    if (buff->Data()->_hiddenOnUI || _chicletLookup.Contains(buff.get()))
        return;
    if (!_buffChicletPrefab)
        return Log::Error("missing buff chicklet prefab");
    Object* row = (buff->HasTag("Debuff") ? _debuffBarContent : _buffBarContent).Get();
    const Ref<BuffChiclet> chiclet = _chicletLookup[buff.get()] =
        _prefabPoolManager->RetrieveOrInstantiate(_buffChicletPrefab, row);
    chiclet->Init(std::move(buff));
}

void BossUIElement::OnBuffRefreshed(std::shared_ptr<Buff> buff) {
    if (const Ref<BuffChiclet> chiclet = _chicletLookup.Get(buff.get()))
        chiclet->Refresh();
}

void BossUIElement::OnBuffRemoved(std::shared_ptr<Buff> buff) {
    if (const Ref<BuffChiclet> chiclet = _chicletLookup.Get(buff.get()))
        Release(*chiclet);
    _chicletLookup.Remove(buff.get());
}

void BossUIElement::ClearBuffs() {
    for (const auto& [buff, chiclet] : std::exchange(_chicletLookup, {}))
        Release(*chiclet);
}

void BossUIElement::Release(BuffChiclet& chiclet) {
    chiclet.Remove();
    _prefabPoolManager->Release(&chiclet.Owner());
}

void BossUIElement::UpdateElementVisual() {
    const auto type = MarkedDamageType(*_unit, StatType::PhysicalAttackMultiplier);
    IfThere::Show(_elementGroup, type.has_value());
    IfThere::SetSprite(_elementIcon, type == ClassDamageType::Physical ? _elementPhysicalSprite : _elementMagicSprite);
}
