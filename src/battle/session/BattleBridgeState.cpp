/*
 * Takes the game into a battle whose squads are settled, through an empty scene.
 * LoadFirstTimeBattle and LoadBattle put their parameters into _nextBattleParams and then change
 * to this state, whose Enter starts Cross with them. Cross loads the empty scene, and
 * LoadNextBattle asks the server if it has to and gives the parameters to BattleState. The
 * crossing goes on after the state is left, so after each wait it checks that the state is active
 * and its own parameters are still the current ones.
 */
#include "battle/session/BattleBridgeState.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattleState.h"
#include "battle/session/KeptFight.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleRequests.h"
#include "services/GameStateManager.h"
#include "services/SceneUtility.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/UIManager.h"

std::vector<std::vector<Shared<Character>>> BattleBridgeState::GetSquadsForIntroFight(const BattleData* battle) {
    std::vector<std::vector<Shared<Character>>> squads(battle->_squadSizes.size());
    // The index ties a squad's size to its list of units; at() throws if there are fewer lists
    // than sizes.
    for (size_t i = 0; i < squads.size(); i++)
        for (const UnitWrapperData& unit : battle->_npcCharacters.at(i)._unitList) {
            // The size is an upper limit: with size 2 and three units the third is left out, while
            // a shorter list gives a smaller squad.
            if (std::ssize(squads[i]) >= battle->_squadSizes[i])
                break;
            std::shared_ptr<Character> lent = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&unit);
            lent->IsNPC = true;
            squads[i].push_back(std::move(lent));
        }
    return squads;
}

std::shared_ptr<BattleStartParameters> BattleBridgeState::ScriptedBattleParams(BattleData* battle) {
    auto params = std::make_shared<BattleStartParameters>();
    params->BattleData = battle;
    params->PlayerComp = GetSquadsForIntroFight(battle);
    params->SquadFormations.resize(params->PlayerComp.size());
    // Throws if the battle has no squad sizes, so a scripted battle needs at least one squad.
    params->MainTank = ClientCharacterUtility::GetMainTank(params->PlayerComp.at(0));
    return params;
}

std::shared_ptr<BattleStartParameters> BattleBridgeState::FirstFTUEBattleParams() const {
    return ScriptedBattleParams(&*_staticDataManager->Globals()->_firstFtueBattle);
}

void BattleBridgeState::LoadFirstTimeBattle() {
    _doServerCall = false;
    _playerCharacters.clear();
    // Has to be set before the state changes, because Enter reads it.
    _nextBattleParams = FirstFTUEBattleParams();
    _gameStateManager->ChangeState(this);
}

void BattleBridgeState::LoadBattle(BattleData* battle, std::vector<Shared<Character>> playerCharacters,
                                   const BattleStartParameters& lastBattleStartParams) {
    _doServerCall = true;
    _playerCharacters = std::move(playerCharacters);
    // A new object even for the same battle again: IsOnTheWayTo compares addresses, so an earlier
    // crossing that is still waiting sees that it is outdated and stops.
    _nextBattleParams = std::make_shared<BattleStartParameters>(BattleStartParameters{
        .BattleData = battle,
        .PlayerComp = lastBattleStartParams.PlayerComp,
        .SquadFormations = lastBattleStartParams.SquadFormations,
        .SquadTactics = lastBattleStartParams.SquadTactics,
        .MainTank = lastBattleStartParams.MainTank,
    });
    _gameStateManager->ChangeState(this);
}

// The pointer is taken by value, which keeps the parameters alive across the waits even when
// _nextBattleParams is replaced.
Task<> BattleBridgeState::Cross(std::shared_ptr<BattleStartParameters> battle) {
    auto* loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
    loadingPanel->SetProgress(0);
    loadingPanel->SetLoadingText("Loading...");
    try {
        if (co_await SceneUtility::LoadEmptyScene("Failed to load empty scene from battle bridge state") && IsOnTheWayTo(*battle))
            co_await LoadNextBattle(battle);
    } catch (const std::exception& error) {
        Log::Error("Failed to load next battle from battle bridge state");
        Log::Error(error);
        if (IsOnTheWayTo(*battle))
            BattleLoadSubState::ShowLoadFailure();
    }
}

Task<> BattleBridgeState::LoadNextBattle(std::shared_ptr<BattleStartParameters> battle) {
    if (_doServerCall) {
        const auto reply = co_await KeptFight::StartBattle(battle->BattleData, _playerCharacters);
        if (!IsOnTheWayTo(*battle))
            co_return;
        if (!reply)
            co_return void(_gameStateManager->ChangeState<HomeState>());
        battle->TakeAnswer(*reply);
    }
    _uiManager->Close<GameStateLoadingPanel>(true);
    _gameStateManager->ChangeState<BattleState>()->LoadBattle(battle);
}
