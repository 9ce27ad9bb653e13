/*
 * Runs the tower screen, from opening it through choosing a floor to setting out for the fight or
 * blitzing. Begin reads the current floor from the account, creates the signs once and redraws
 * them; it runs on opening and on a tower refresh while open. A redraw fills the signs before it
 * focuses a floor, because the scene takes its floor states from them. Fight and blitz both make
 * sure first that the account knows the last result. When the day ends, the panel closes and asks
 * for a refreshed tower.
 */
#include "modes/tower/CloneTowerPanel.h"
#include "account/PlayerAccount.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/RaidSelectState.h"
#include "characters/roster/Affording.h"
#include "meta/home/HomeState.h"
#include "model/abilities/BuffData.h"
#include "model/account/CloneTowerInfo.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "modes/tower/CloneTowerFloorItem.h"
#include "modes/tower/CloneTowerSceneScript.h"
#include "modes/tower/EnemySquadElement.h"
#include "net/HttpResponse.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIUtility.h"

FIELDS(CloneTowerPanel, _backButton, _goButton, _blitzButton, _blitzText, _endTimer, _enemyName, _floorName, _topBar,
       _worldSpaceUI, _listItem, _enemySquads4GroupLayout, _enemySquad2GroupLayout, _enemySquad1GroupLayout)

static constexpr float BLITZ_SECONDS = 1.5f;  // in which the camera climbs past what has been won

static const EvilCloneTowerGlobalsData* Tower() { return Records().Get<EvilCloneTowerGlobalsData>(); }

void CloneTowerPanel::Init() {
    AllowBreadcrumb = true;
    Panel::Init();
    _backButton->OnClick.AddListener(this, &CloneTowerPanel::Back);
    _goButton->OnClick.AddListener(this, &CloneTowerPanel::OnGoButton);
    _blitzButton->OnClick.AddListener(this, &CloneTowerPanel::OnBlitzButton);
    _topBar->Init(_accountManager, &Records());
    _accountManager->OnCloneTowerRefresh.AddListener(this, [this] {
        // A refresh that comes while the panel isn't open needs no redraw here, since OnOpen calls
        // Begin anyway.
        if (State() == PanelState::Open)
            Begin();
    });
    OnPanelClose.AddListener(_animator.Get(), &Animator::Finish);  // the tower behind it is gone at once
    OnPanelClose.AddListener(this, [] {
        if (HomeState* home = HomeState::Current())
            home->LeaveView(HomeSubState::CloneTower);
    });
}

void CloneTowerPanel::OnOpen() {
    Panel::OnOpen();
    // Comes before Begin, which ends by asking the home scene to focus a floor.
    if (HomeState* home = HomeState::Current())
        home->ChangeToCloneTowerState();
    Begin();
}

void CloneTowerPanel::Begin() {
    _currentBattle = CloneTowerUtility::GetCurrentBattleFloor(*PlayerAccount().CloneTowerInfo);
    _topBar->RedrawAll();
    FillList();
    UpdateVisuals();
    _accountManager->SaveLastCloneTowerView();
    // Set on a refresh too, so the countdown in OnFrame starts over with the new floors.
    _originalOpenDate = UnixTimeUtility::Today();
}

/// The screen that it leads back to switches the tower off, which isn't to lead here again.
void CloneTowerPanel::Back() {
    AllowBreadcrumb = false;
    Panel::Back();
    AllowBreadcrumb = true;
}

void CloneTowerPanel::FillList() {
    // The signs are made once and reused by later redraws, which only call Init on them again.
    if (_listItems.empty())
        for (size_t i = 0; i < Tower()->_floorData.size(); i++)
            _listItems.push_back(_listItem.Instantiate(_worldSpaceUI.Get()));
}

void CloneTowerPanel::UpdateVisuals() {
    const CloneTowerInfo& info = *PlayerAccount().CloneTowerInfo;
    _blitzButton->SetActive(CloneTowerUtility::IsBlitzAvailable(info));
    _blitzButton->SetCost(Tower()->_blitzCost);
    _blitzText->SetText(Format("Farm to <br> Floor {0}", info.CheckpointLevel));

    // Used when no floor is current: the earlier choice stays, or else the first sign is taken.
    // This needs at least one floor in the tower's data.
    Ref<CloneTowerFloorItem> selected = _selectedListItem ? _selectedListItem : _listItems.front();
    int focus = 0;
    for (int i = 0; i < std::ssize(_listItems); i++) {
        Shared<CloneTowerBattleInfo> floor;
        if (i < std::ssize(info.FloorBattles))
            floor = info.FloorBattles[size_t(i)];
        else {
            // Floors that the account has no battle for get a blank one, so their signs still have
            // a number. With 5 battles and 10 floors, indices 5 to 9 become floors 6 to 10.
            auto empty = std::make_shared<CloneTowerBattleInfo>();
            empty->FloorNumber = i + 1;
            floor = empty;
        }
        // Compares pointers and not contents, so _currentBattle has to be the very object held in
        // FloorBattles. A blank made above can't match.
        const bool isCurrent = floor == _currentBattle;
        const Ref<CloneTowerFloorItem>& item = _listItems[size_t(i)];
        item->Init(floor, isCurrent, CloneTowerUtility::HasEverBeaten(info, floor->FloorNumber), Tower());
        if (isCurrent) {
            selected = item;
            focus = i;
        }
    }
    // Only now do the signs hold their data, which both calls rely on.
    UpdateSelectedItem(selected);
    FocusFloor(focus);
}

void CloneTowerPanel::UpdateSelectedItem(const Ref<CloneTowerFloorItem>& item) {
    _selectedListItem = item;
    const CloneTowerBattleInfo& floor = *item->Data();
    const size_t squads = floor.EnemySquads.size();
    // One squad of three units uses the single layout. One squad of four, or two squads, use the
    // layout for two, and three squads the one for four.
    const bool isSmall = squads == 1 && floor.EnemySquads.front()._unitList.size() < 4;
    const SquadElements& chosen = squads > 2 ? _enemySquads4GroupLayout
                                  : isSmall  ? _enemySquad1GroupLayout
                                             : _enemySquad2GroupLayout;
    // Goes through the unused layouts as well, to hide what the last selection left there.
    for (const SquadElements* layout : {&_enemySquads4GroupLayout, &_enemySquad2GroupLayout, &_enemySquad1GroupLayout})
        for (size_t i = 0; i < layout->size(); i++) {
            const bool isShown = layout == &chosen && i < squads;
            (*layout)[i]->SetActive(isShown);
            if (isShown)
                (*layout)[i]->Init(floor, i);
        }
    _enemyName->SetText(GenerateFloorName(floor));
    _floorName->SetText(Format("FLOOR {0}", floor.FloorNumber));
    // Other floors can be looked at, but only the current one can be fought.
    _goButton->SetInteractable(item->Data() == _currentBattle);
}

static std::string NameOf(const UnitDataList& squad) {
    // The squad must have a unit; GenerateFloorName skips empty squads before it calls this.
    const UnitData* unit = squad._unitList.front()._unit;
    if (!unit)
        return "???";
    const auto* heroClass = dynamic_cast<const CharacterClassData*>(unit->_class.Data());
    return "<i>" + (heroClass ? heroClass->_name : unit->_name) + "</i>";
}

static std::string SizeWord(const BuffData& buff) {
    const auto scale = std::ranges::find(buff._statModifiers, StatType::Scale, &StatModifier::StatType);
    // A scale of 0.5 gives "Mini" and 1.5 gives "Giant". A buff that doesn't change the scale
    // gives "Buffed".
    return scale == buff._statModifiers.end() ? "Buffed " : scale->Value < 1 ? "Mini " : "Giant ";
}

std::string CloneTowerPanel::GenerateFloorName(const CloneTowerBattleInfo& info) const {
    const CloneTowerFloorData* floor = CloneTowerUtility::GetFloorData(Tower(), info.FloorNumber);
    if (!floor)
        return "???";
    std::string name = "<b>VS: </b>";
    if (!floor->_additionalEnemyBuffs.empty())
        name += "<color=yellow>" + SizeWord(*floor->_additionalEnemyBuffs.front()) + "</color>";
    for (const UnitDataList& squad : info.EnemySquads) {
        if (squad._unitList.empty())
            continue;
        // Without its markup, a floor with a 1.5 scale buff, a squad of three and a single unit
        // reads "VS: Giant Team A and B", where A and B name the first unit of each squad.
        name += (squad._unitList.size() > 1 ? "Team " : "") + NameOf(squad);
        if (&squad != &info.EnemySquads.back())
            name += "<size=75%> and </size>";
    }
    return name;
}

void CloneTowerPanel::FocusCurrentFloor() {
    // Floor numbers count from 1, list indices from 0.
    if (_selectedListItem)
        OnSelectedItemChanged(_selectedListItem->Data()->FloorNumber - 1);
}

void CloneTowerPanel::OnSelectedItemChanged(int index) {
    const Ref<CloneTowerFloorItem>& item = _listItems.at(size_t(index));
    Log::Debug(Format("index {0} selected. floor : {1}", index, item->Data()->FloorNumber));
    UpdateSelectedItem(item);
    FocusFloor(index);
}

void CloneTowerPanel::FocusFloor(int index) const {
    if (HomeState* home = HomeState::Current(); home && home->CloneTowerSceneScript)
        home->CloneTowerSceneScript->FoucsFloor(index);
}

/// When the day ends, so do its floors.
void CloneTowerPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    // Runs to the midnight after the opening day: at 22:00 on that day two hours are left.
    const double left = _originalOpenDate.AddDays(1) - UnixTimeUtility::NowDateTime();
    _endTimer->SetText("Ends in: " + UIUtility::FormatTimeSpan(left));
    if (left > 0)
        return;
    // Once it is closed, the state check above keeps later frames from asking for another refresh.
    Close(false);
    Start(_accountManager->RefreshCloneTower(false));
}

/// The last fight may not be counted yet, or its answer lost.
Task<bool> CloneTowerPanel::KnowsNextFloor() {
    const WaitingGuard waiting;
    // The order matters: the kept fight is claimed first, and only then is the account checked. It
    // is brought up to date only if it is behind. The guard above lasts through both waits.
    if (co_await KeptFight::Claim() && (!_accountManager->IsBehind() || co_await _accountManager->BringUpToDate()))
        co_return true;
    MessageBoxPanel::ShowMessageBox("Clone Tower Error", CONNECTION_LOST);
    co_return false;
}

Task<> CloneTowerPanel::SetOut() {
    // Kept in a local so that the hold lasts until this task ends, whichever return it takes.
    const auto untilSquadsOpen = _gameStateManager->GetState<RewardState>()->HoldBack();
    // The player may have left the panel during the wait, and then no fight should start.
    if (!co_await KnowsNextFloor() || State() != PanelState::Open)
        co_return;
    // Read again because the wait may have changed the account. If no floor is left to fight, the
    // panel is redrawn instead.
    _currentBattle = CloneTowerUtility::GetCurrentBattleFloor(*PlayerAccount().CloneTowerInfo);
    if (!_currentBattle)
        co_return Begin();
    const CloneTowerFloorData* floor = CloneTowerUtility::GetFloorData(Tower(), _currentBattle->FloorNumber);
    _gameStateManager->GetState<RaidSelectState>()->EnterStateRaidConfig(
        {.BattleData = floor->_battleData, .CloneTowerBattleInfo = _currentBattle});
    Close(true);
}

void CloneTowerPanel::OnBlitzButton() {
    if (AffordsOrOffers(Tower()->_blitzCost))
        Start(BlitzCloneTower());
}

/// What was won is shown wherever the player is by then.
Task<> CloneTowerPanel::BlitzCloneTower() {
    // Availability is checked after the update, since the button may have been drawn from older
    // progress.
    if (!co_await KnowsNextFloor() || !CloneTowerUtility::IsBlitzAvailable(*PlayerAccount().CloneTowerInfo))
        co_return;
    std::optional<std::vector<LootData>> loot;
    {
        // The inner block ends this guard as soon as the answer is in, before the pause and the
        // rewards.
        const WaitingGuard waiting;
        loot = co_await _accountManager->BlitzCloneTower();
    }
    if (!loot || loot->empty())
        co_return;
    // The pause leaves time for the camera's climb, which nobody sees once the panel is closed.
    if (State() == PanelState::Open)
        co_await Seconds(BLITZ_SECONDS);
    _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);
}
