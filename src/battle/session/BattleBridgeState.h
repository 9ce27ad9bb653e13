#pragma once
#include "battle/session/BattleStartParameters.h"
#include "services/GameState.h"

/// Leads into a battle whose squads are known already, by way of an empty scene: the tutorial's, or one more after the last.
class BattleBridgeState : public GameState {
public:
    /// Without asking the server.
    void LoadFirstTimeBattle();
    /// With the squads of the last one. Ends at home if the server refuses.
    void LoadBattle(BattleData* battle, std::vector<Shared<Character>> playerCharacters,
                    const BattleStartParameters& lastBattleStartParams);

    /// For a battle that brings the player's squads along.
    static std::shared_ptr<BattleStartParameters> ScriptedBattleParams(BattleData* battle);

    /// It isn't stopped with the state: the account needs the server's answer, also when the way has led elsewhere meanwhile.
    void Enter() override { Start(Cross(_nextBattleParams)); }

private:
    static std::vector<std::vector<Shared<Character>>> GetSquadsForIntroFight(const BattleData* battle);
    std::shared_ptr<BattleStartParameters> FirstFTUEBattleParams() const;
    bool IsOnTheWayTo(const BattleStartParameters& battle) const { return Active() && _nextBattleParams.get() == &battle; }
    Task<> Cross(std::shared_ptr<BattleStartParameters> battle);
    Task<> LoadNextBattle(std::shared_ptr<BattleStartParameters> battle);

    std::shared_ptr<BattleStartParameters> _nextBattleParams;
    std::vector<Shared<Character>> _playerCharacters;
    bool _doServerCall = false;
};
