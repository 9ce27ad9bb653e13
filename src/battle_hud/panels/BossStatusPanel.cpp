#include "battle_hud/panels/BossStatusPanel.h"
#include "battle_hud/panels/BossUIElement.h"
#include "combat/units/UnitManager.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"

FIELDS(BossStatusPanel, _enemySingle, _allySingle, _enemyMultiple)

void BossStatusPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_unitManager);
}

void BossStatusPanel::OnOpen() {
    Panel::OnOpen();
    Frame::Guarded(*this, [this] {
        ClearElements();
        _unitManager->OnUnitAdded.AddListener(this, &BossStatusPanel::OnUnitAdded);
        for (Unit* unit : _unitManager->Units())
            if (unit->IsAlive())
                OnUnitAdded(unit);
    });
}

void BossStatusPanel::OnClose() {
    _unitManager->OnUnitAdded.RemoveListener(this, &BossStatusPanel::OnUnitAdded);
    ClearElements();
    Panel::OnClose();
}

void BossStatusPanel::ClearElements() {
    _enemySingle->ClearUnitData();
    _allySingle->ClearUnitData();
    for (const Ref<BossUIElement>& element : _enemyMultiple)
        element->ClearUnitData();
}

void BossStatusPanel::OnUnitAdded(Unit* unit) {
    if (!unit->IsMainBoss())
        return;
    const bool showsEnemy = _enemySingle->Unit() || std::ranges::any_of(_enemyMultiple, [](auto& one) { return one->Unit(); });
    if (unit->PlayerControlled) {
        if (!showsEnemy)
            _allySingle->Init(unit);
    } else if (!_allySingle->Unit())
        showsEnemy ? AddToRow(unit) : _enemySingle->Init(unit);
}

/// One who was alone until now moves there first.
void BossStatusPanel::AddToRow(Unit* unit) {
    for (const Ref<BossUIElement>& element : _enemyMultiple) {
        if (element->Unit())
            continue;
        if (!_enemySingle->Unit())
            return element->Init(unit);
        element->Init(_enemySingle->Unit());
        _enemySingle->ClearUnitData();
    }
}
