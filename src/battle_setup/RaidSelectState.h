#pragma once
#include "battle/session/BattleStartParameters.h"
#include "services/GameState.h"

class Panel;
struct CostData;
struct ICombatConfigPanel;

/// Stands before every battle that the player starts: has the squads chosen, sees to the price and asks the server. It never
/// becomes the current state; its screen opens over whatever is.
class RaidSelectState : public GameState {
public:
    /// For a developer: added to the seed that the server gives, so that the day's battle comes out as on another day.
    static inline int SeedModifier = 0;

    /// Whoever calls it closes his own screen afterwards, with history.
    void EnterStateRaidConfig(BattleStartParameters battleParams);
    void ConfigureBattle();
    void LoadBattle();
    void PurchaseAdditonalEnergyAndLoadBattle() { Start(RefillAndLoadBattle()); }
    void BackToSelectPanel();
    /// The server has been asked for the battle.
    bool IsLoading() const { return _isLoading; }
    int BattlesPrepared() const { return _battlesPrepared; }
    /// What the next refill costs when there is no energy left for the battle.
    static CostData RefillPrice(const BattleData& battle);

private:
    class DummyCombatConfigPanel;

    template <class T> void OpenScreen();
    void OfferRefill();
    Task<> RefillAndLoadBattle();
    Task<> StartBattle();
    void SaveComp();

    BattleStartParameters _currentBattle;
    int _battlesPrepared = 0;
    bool _isLoading = false;
    ICombatConfigPanel* _panel = nullptr;
    Panel* _screen = nullptr;  // the same, if it is one
    std::shared_ptr<ICombatConfigPanel> _dummyPanel;
};
