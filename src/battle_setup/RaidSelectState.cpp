#include "battle_setup/RaidSelectState.h"
#include "account/PlayerAccount.h"
#include "battle/session/BattleState.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/arena/PvpSetupPanel.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "battle_setup/squads/SquadLineup.h"
#include "engine/base/Clone.h"
#include "engine/base/FlagGuard.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/alliance/AllianceRaid.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/costs/CostUtility.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/net/BattleRequests.h"
#include "model/squads/FormationData.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

DEBUG_MEMBER(RaidSelectState::SeedModifier, DebugIntSliderAttribute("Debug/Modifiy Day Combat Seed", -30, 30))

/// For a battle without a setup screen: the best heroes go.
class RaidSelectState::DummyCombatConfigPanel final : public ICombatConfigPanel {
public:
    explicit DummyCombatConfigPanel(const BattleData* battle)
        : _battle(battle)
        , _characters(SquadLineup::AllHeroes()) {
        std::ranges::stable_sort(_characters, {}, [battle](const Shared<Character>& hero) {
            const CharacterClassData* heroClass = CharacterUtils::GetCharacterClass(hero.get());
            return std::tuple(!ClientCharacterUtility::CharacterRequirementsAllowed(hero.get(), battle), -hero->CurrentLevel,
                              -CharacterUtils::EquipmentFloor(hero.get()), -hero->CurrentTier,
                              heroClass ? heroClass->_categoryType : ClassCategoryType::Any, heroClass ? heroClass->_guid : "");
        });
    }

    Shared<Character> GetMainTank() const override { return ClientCharacterUtility::GetMainTank(_characters); }
    std::vector<SquadMembers> GetSquads() const override {
        std::vector<SquadMembers> squads;
        auto next = _characters.begin();
        for (int size : _battle->_squadSizes)
            for (SquadMembers& squad = squads.emplace_back(); int(squad.size()) < size && next != _characters.end();)
                squad.push_back(*next++);
        return squads;
    }
    std::vector<Shared<Character>> GetCharacters() const override { return _characters; }
    std::vector<FormationData*> GetSquadFormations() const override { return {}; }
    std::vector<TacticsData*> GetSquadTactics() const override { return {}; }
    void ApplySquadLoadout(int, const SquadLoadout&) override {}
    void Back() override {}

private:
    const BattleData* _battle;
    std::vector<Shared<Character>> _characters;
};

void RaidSelectState::EnterStateRaidConfig(BattleStartParameters battleParams) {
    _currentBattle = std::move(battleParams);
    _battlesPrepared++;
    ConfigureBattle();
}

void RaidSelectState::ConfigureBattle() {
    if (_currentBattle.BattleData->_skipPreCombatPanel) {
        _dummyPanel = std::make_shared<DummyCombatConfigPanel>(_currentBattle.BattleData);
        _panel = _dummyPanel.get();
        _screen = nullptr;
        return LoadBattle();
    }
    if (BattleUtility::GetBattleType(_currentBattle.BattleData) != BattleType::PvPArena)
        OpenScreen<RaidConfigPanel>();
    else if (_currentBattle.PvPMatchInfo)
        OpenScreen<PvpSetupPanel>();
    else
        Screens::PvP();  // where rivals are
}

template <class T> void RaidSelectState::OpenScreen() {
    T* panel = _uiManager->Open<T>();
    panel->GoButtonSignal.AddListener(this, &RaidSelectState::LoadBattle);
    panel->BackButtonSignal.AddListener(this, &RaidSelectState::BackToSelectPanel);
    _panel = panel;
    _screen = panel;
    panel->Setup(_currentBattle);
}

void RaidSelectState::LoadBattle() {
    const CostData& cost = _currentBattle.BattleData->_cost;
    if (!cost.Data() || CostUtility::CanAfford(PlayerAccount(), cost)) {
        if (_isLoading)
            return Log::Debug("already loading combat");
        return void(Start(StartBattle()));
    }
    if (const EnergyData* energy = cost._energy; energy && energy->_paidRefreshAllowed)
        return OfferRefill();
    MessageBoxPanel::ShowMessageBox("Not Enough", "You can't afford to start this combat.");
}

CostData RaidSelectState::RefillPrice(const BattleData& battle) {
    UserEnergy untouched;
    untouched.EnergyData = battle._cost._energy._guid;
    const UserEnergy* held = PlayerAccount().Energies->UserEnergies.Find(untouched.EnergyData);
    return EnergyUtils::GetPaidRefreshCost(held ? *held : untouched);
}

void RaidSelectState::OfferRefill() {
    const CostData price = RefillPrice(*_currentBattle.BattleData);
    if (CostUtility::CanAfford(PlayerAccount(), price))
        ConfirmGemSpendPanel::Show(price, [this] { PurchaseAdditonalEnergyAndLoadBattle(); });
    else
        Screens::BuyCurrency(price._currency);
}

Task<> RaidSelectState::RefillAndLoadBattle() {
    int amount = 0;
    {
        WaitingGuard waiting;
        amount = co_await _accountManager->AddEnergy(_currentBattle.BattleData->_cost._energy, false);
    }
    if (amount > 0)
        LoadBattle();
    else if (!_currentBattle.BattleData->_skipPreCombatPanel) {  // without a screen it would ask for the refill again at once
        SaveComp();                                              // the screen opens with it
        ConfigureBattle();
    }
}

Task<> RaidSelectState::StartBattle() {
    FlagGuard loading(_isLoading);
    WaitingGuard waiting;

    auto battle = std::make_shared<BattleStartParameters>(_currentBattle);
    battle->PlayerComp = _panel->GetSquads();
    battle->SquadFormations = _panel->GetSquadFormations();
    battle->SquadTactics = _panel->GetSquadTactics();
    battle->MainTank = _panel->GetMainTank();
    SaveComp();
    const auto reply = co_await KeptFight::StartBattle(battle->BattleData, _panel->GetCharacters());
    if (!reply || reply->BattleRandomSeed <= 0) {
        if (battle->AllianceRaidNodeInfo)  // the raid may be over, as the screen tells him then
            co_await _accountManager->GetAlliance(false);
        co_return;
    }
    battle->TakeAnswer(*reply);
    AddSaturating(battle->RandomSeed, SeedModifier);
    if (battle->CloneTowerBattleInfo)  // since midnight it may be another floor
        battle->CloneTowerBattleInfo = CloneTowerUtility::GetCurrentBattleFloor(*PlayerAccount().CloneTowerInfo);
    if (const AllianceRaid* raid = _accountManager->AllianceRaid(); raid && battle->AllianceRaidNodeInfo)
        if (const auto* node = raid->NodeInfos.Find(battle->AllianceRaidNodeInfo->RaidNodeId))  // others have been there since
            battle->AllianceRaidNodeInfo = std::make_shared<AllianceRaidNodeInfo>(Cloned(*node));
    for (Panel* below : _uiManager->FullScreens())  // one that "back" has opened under the setup meanwhile
        if (below != _screen)
            below->Close(true);
    _gameStateManager->ChangeState<BattleState>()->LoadBattle(battle);
    if (_screen)
        _screen->Close(true);
}

void RaidSelectState::SaveComp() {
    if (_currentBattle.BattleData->_forceAutoSlotCharacters)
        return;
    std::vector<std::string> formationIds;
    for (const FormationData* formation : _panel->GetSquadFormations())
        formationIds.push_back(formation ? formation->_guid : "");
    _accountManager->SaveComp(_panel->GetSquads(), _currentBattle.BattleData, formationIds, {});
}

void RaidSelectState::BackToSelectPanel() {
    SaveComp();
    _panel->Back();
}
