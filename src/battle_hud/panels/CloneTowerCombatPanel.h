#pragma once
#include "ui/Panel.h"

class BattleInputManager;
class Squad;
class SquadStatusElement;
class UnitManager;

/// What a battle in the mirror tower has in place of the usual cards: one for each squad, theirs above, and in one bar what is
/// left of them all.
class CloneTowerCombatPanel : public Panel {
    OBJECT(CloneTowerCombatPanel, Panel)
public:
    void Init() override;

protected:
    void OnClose() override;

private:
    using Cards = std::vector<Ref<SquadStatusElement>>;

    void OnFrame() override;
    void OnBatteActive();
    void OnSquadSelectionChange(const std::vector<std::shared_ptr<Squad>>& selected);
    void Clear();

    Cards _playerSquadElements, _enemySquadsElements;
    Ref<Image> _aggregateHealthBarFill;

    UnitManager* _unitManager = nullptr;
};
