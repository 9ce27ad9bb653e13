#pragma once
#include "battle/session/BattleSubState.h"

/// The five stretches of one battle. A task of theirs holds a share of it: the next battle may begin before a late reply comes.
class BattleStateMachine final : public StateMachine<BattleSubState>, public std::enable_shared_from_this<BattleStateMachine> {
public:
    explicit BattleStateMachine(BattleState* battleState);

protected:
    void Register(std::type_index type, std::string_view name, std::unique_ptr<BattleSubState> state) override;

private:
    BattleState* _battleState;
};
