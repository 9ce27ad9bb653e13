#pragma once
#include "battle_hud/input/BaseInputManager.h"
#include "combat/ai/ICombatInteractable.h"

class Squad;

/// What the player has chosen in a battle: his squads, and whether they use their leaders' abilities by themselves.
class BattleInputManager : public BaseInputManager {
    OBJECT(BattleInputManager, BaseInputManager)
public:
    // The player has given an order.
    Signal<FocusRef> OnFocusOnInteractable;
    Signal<> OnGaveActiveAbilityCommand, OnGaveSquadMoveCommand;

    bool Autoplay = false;
    std::vector<std::shared_ptr<Squad>> MultiSelectedSquads;

    void OnBattleStart(Camera* camera);
    void OnBattleEnd();
};
