#pragma once
#include "ui/Panel.h"

class BossUIElement;
class Unit;
class UnitManager;

/// The bars of the main bosses: a large one for one alone, a row of small ones for several.
class BossStatusPanel : public Panel {
    OBJECT(BossStatusPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void OnUnitAdded(Unit* unit);
    void AddToRow(Unit* unit);
    void ClearElements();

    Ref<BossUIElement> _enemySingle, _allySingle;
    std::vector<Ref<BossUIElement>> _enemyMultiple;

    UnitManager* _unitManager = nullptr;
};
