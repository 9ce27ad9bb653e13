#pragma once
#include "ui/Panel.h"

class BattleState;
class PvpUnitStatusElement;
class UnitManager;

/// What the arena adds to the HUD: how both squads stand, the own one's mana, and a card for each own hero.
class PvpCombatPanel : public Panel {
    OBJECT(PvpCombatPanel, Panel)
public:
    void Init() override;

protected:
    void OnClose() override;

private:
    void OnFrame() override;
    void OnBatteActive();
    void Clear();

    std::vector<Ref<PvpUnitStatusElement>> _allyUnits;
    Ref<Image> _allySumHealth, _enemySumHealth;
    Optional<Object> _allySquadManaPoolGroup;
    Optional<Text> _allySquadManaText;
    Optional<Slider> _allySquadManaBar;

    UnitManager* _unitManager = nullptr;
    BattleState* _battleState = nullptr;
};
