/*
 * Lets the player take one buff between dungeon phases and choose how far to go on.
 * OpenDDBuffWindow resets the window from the running battle and the offered buffs, a card click
 * fixes the choice in _selected, and either of the two closing buttons reports it through
 * OnDailyDungeonBuffSelection. Init has to run once before that, as it wires the buttons and
 * cards. The window applies no buff itself; that is left to the signal's listeners.
 */
#include "modes/dungeon/DailyDungeonBuffWindow.h"
#include "battle/session/BattleState.h"
#include "battle_hud/panels/CombatUnitDetailPanel.h"
#include "combat/units/UnitManager.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "modes/dungeon/BuffHistoryItem.h"
#include "modes/dungeon/DailyDungeonBuffCard.h"
#include "services/GameStateManager.h"
#include "ui/Reopen.h"

FIELDS(DailyDungeonBuffWindow, _title, _cards, _skipLevelsButton, _skipButtonText, _nextFloor, _characterStatsButton,
       _buffHistoryContent, _noBuffsObject, _historyPrefab, _skipTooltip)

void DailyDungeonBuffWindow::Init() {
    Panel::Init();
    _skipLevelsButton->OnClick.AddListener(this, [this] { CloseDDBuffWindow(true); });
    _nextFloor->OnClick.AddListener(this, [this] { CloseDDBuffWindow(false); });
    _characterStatsButton->OnClick.AddListener(this, &DailyDungeonBuffWindow::OnCharacterDetailsButton);
    for (const Ref<DailyDungeonBuffCard>& card : _cards)
        card->OnCardClicked.AddListener(this, &DailyDungeonBuffWindow::OnCardClick);
}

void DailyDungeonBuffWindow::OpenDDBuffWindow(bool canSkip, const std::vector<BattleBuffWrapper>& battleBuffs) {
    // Needs a current battle with a result: neither the state nor the result is checked for null
    // here, and ShowHistory reads DailyDungeonResult just as directly.
    const BattleResult& run = *_gameStateManager->GetState<BattleState>()->BattleResult;
    _canSkipLevels = canSkip;
    _selected = nullptr;
    // The target is counted from the run's score: a score of 10 with a cadence of 5 reads "Skip to
    // Floor 15".
    _skipButtonText->SetText(
        Format("Skip to Floor {0}", run.LeaderboardScore + Records().Globals()->_dailyDungeonMiniBossCadence));
    // Both ways out stay shut until a card is picked.
    _skipLevelsButton->SetInteractable(false);
    _nextFloor->SetInteractable(false);
    _title->SetActive(true);
    _skipTooltip->SetActive(false);
    ShowHistory(run);
    // Cards without a buff are hidden, so two buffs on three cards leave the third dark; buffs
    // beyond the number of cards are not shown.
    for (size_t i = 0; i < _cards.size(); i++) {
        const bool isOffered = i < battleBuffs.size();
        _cards[i]->SetActive(isOffered);
        _cards[i]->CardButton().SetInteractable(isOffered);
        if (isOffered)
            _cards[i]->SetCard(battleBuffs[i]);
    }
}

void DailyDungeonBuffWindow::ShowHistory(const BattleResult& run) {
    // The window can be opened again during a run, so old rows go first or the history would
    // double.
    _buffHistoryContent->DestroyChildren();
    _noBuffsObject->SetActive(false);
    auto add = [this](const BattleBuffWrapper& buff) { _historyPrefab.Instantiate(_buffHistoryContent.Get())->Init(buff); };
    // The day's modifier is optional and comes before the buffs picked during the run.
    if (run.DailyDungeonResult->DailyBuffModifier)
        add(*run.DailyDungeonResult->DailyBuffModifier);
    for (const BattleBuffWrapper& buff : run.DailyDungeonResult->SelectedBuffs)
        add(buff);
}

void DailyDungeonBuffWindow::OnCardClick(DailyDungeonBuffCard* pressedCard) {
    // A pick is final until the next opening: the other cards vanish and even the chosen one stops
    // taking clicks.
    for (const Ref<DailyDungeonBuffCard>& card : _cards) {
        card->CardButton().SetInteractable(false);
        card->SetActive(card.Get() == pressedCard);
    }
    pressedCard->SetCardAnimationState(1);
    _selected = pressedCard;
    // Skipping depends on what the opener allowed, while the next floor is open after any pick.
    _skipLevelsButton->SetInteractable(_canSkipLevels);
    _nextFloor->SetInteractable(true);
    _title->SetActive(false);
    _skipTooltip->SetActive(true);
}

void DailyDungeonBuffWindow::OnCharacterDetailsButton() {
    std::vector<Ref<Unit>> heroes;
    for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        if (unit->PlayerControlled && unit->IsCharacter)
            heroes.emplace_back(unit);
    Reopen<CombatUnitDetailPanel>()->Initialize(std::move(heroes), 0);
}

void DailyDungeonBuffWindow::CloseDDBuffWindow(bool skipAhead) {
    // Without a pick there is nothing to report, and a press while the window isn't open is
    // ignored, so the signal doesn't go out for it.
    if (State() != PanelState::Open || !_selected)
        return;
    // Copied before the cards are hidden and the window closes, so the listeners' value doesn't
    // hang on the card.
    const BattleBuffWrapper chosen = _selected->BattleBuffWrapper();
    for (const Ref<DailyDungeonBuffCard>& card : _cards)
        card->SetActive(false);
    Close(false);
    OnDailyDungeonBuffSelection.Invoke(chosen, skipAhead);
}
