/*
 * Settles who gets the dropped gear, carries that out on the account, and only then plays it back.
 * Init resets the panel and, once no story dialog is open, has the roll made; NeedOrGreedAsync
 * sells the greed part, equips the winners and starts the showing. From there each press of the
 * next button shows one won piece, then all the sold gear together, and at last closes the panel.
 * The roll is shared between the coroutine and the panel, and OnClose drops the panel's hold on
 * it, which is how a late answer is recognised.
 */
#include "rewards/NeedOrGreedPanel.h"
#include "characters/cards/CharacterChiclet.h"
#include "characters/cards/EquipmentIcon.h"
#include "engine/base/Random.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/net/CharacterRequests.h"
#include "model/units/UnitData.h"
#include "rewards/EquipmentRewardCard.h"
#include "rewards/NeedOrGreedCharacter.h"
#include "rewards/NeedOrGreedRoll.h"
#include "rewards/RewardUtility.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/FillRows.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(NeedOrGreedPanel, _tapToSkipAnimation, _nextButton, _combatNextStageButton, _combatRepeatStageButton, _pullNumber,
       _equipName, _equipStats, _winningChrName, _equipIcon, _winningChrChiclet, _characterContainer, _soldRewardsTransform,
       _characterRollingImages, _soldEquipIcons, _soldRewardPlace)

static constexpr int SIDES_OF_A_DIE = 6;

void NeedOrGreedPanel::Init() {
    Panel::Init();
    _nextButton->OnClick.AddListener(this, &NeedOrGreedPanel::OnContinueButton);
    _combatNextStageButton->OnClick.AddListener(this, [this] { CloseWith(_gotoNextBattle); });
    _combatRepeatStageButton->OnClick.AddListener(this, [this] { CloseWith(_gotoRepeatBattle); });
    _tapToSkipAnimation->OnClick.AddListener(this, &NeedOrGreedPanel::TapToSkipNeedAnimation);
    _animator->OnCue.AddListener(this, &NeedOrGreedPanel::OnCue);
}

void NeedOrGreedPanel::Init(std::vector<LootData> loot, std::vector<Shared<Character>> charactersUsed,
                            const BattleData* nextCombat, const BattleData* repeatCombat) {
    _loot = std::move(loot);
    _charactersUsed = std::move(charactersUsed);
    _gotoNextBattle = _gotoRepeatBattle = false;
    _equipmentToDisplayIndex = 0;
    _combatRepeatStageButton->SetActive(repeatCombat != nullptr);
    _combatNextStageButton->SetActive(nextCombat != nullptr);
    _characterContainer->SetActive(false);
    _pullNumber->SetText(" ");
    _animator->Play("");
    EnableButtons(false);
    // With a story still open the roll waits until it closes, and the listener fires once so that
    // later stories don't start another roll.
    if (auto* story = _uiManager->Get<StoryDialogWindow>(); story->State() == PanelState::Open)
        story->OnPanelClose.AddListenerOneShot(this, &NeedOrGreedPanel::DetermineNeedOrGreed);
    else
        DetermineNeedOrGreed();
}

void NeedOrGreedPanel::DetermineNeedOrGreed() {
    // One figure is kept for the winner: with 5 figures at most 4 losers are drawn.
    const int mostLosers = int(_characterRollingImages.size()) - 1;
    _roll = std::make_shared<NeedOrGreedRoll>(
        NeedOrGreedRoll::DetermineNeedOrGreed(*_accountManager->UserAccount(), _loot, _charactersUsed, mostLosers));
    _totalPulls = _roll->Won.size() + _roll->Greed.size();
    _animator->SetBool("greedbool", !_roll->Won.empty());
    Start(NeedOrGreedAsync(_roll));
}

// The roll is taken by value, so it outlives the panel's own pointer while the requests are under
// way.
Task<> NeedOrGreedPanel::NeedOrGreedAsync(std::shared_ptr<NeedOrGreedRoll> roll) {
    WaitingGuard waiting;
    std::vector<LootData> proceeds = co_await SellEquipment(roll->Greed);
    // If equipping fails nobody wears the gear, so the won pieces are dropped and the showing goes
    // straight to what was sold. With nothing won no request is made.
    if (!roll->Won.empty() && !co_await _accountManager->EquipCharacters(roll->Need()))
        roll->Won.clear();
    // The panel may have been closed, or opened again with another roll, while this waited. Then
    // neither its buttons nor its contents may be touched.
    if (roll != _roll || State() != PanelState::Open)
        co_return;
    _soldRewards = std::move(proceeds);
    _animator->SetBool("greedbool", false);
    EnableButtons(true);
    // Shows the first piece without a press, or closes the panel at once if there is nothing to
    // show.
    OnContinueButton();
}

/// What it brought: nothing if it failed.
Task<std::vector<LootData>> NeedOrGreedPanel::SellEquipment(std::vector<LootData> greed) {
    if (greed.empty())
        co_return {};
    std::vector<SellItemInfo> items(greed.size());
    for (size_t i = 0; i < greed.size(); i++) {
        items[i].ItemType = LootType::Equipment;
        items[i].Id = greed[i]._data._guid;
        items[i].Amount = greed[i]._amount;
    }
    auto proceeds = co_await _accountManager->SellItems(std::move(items), true);
    co_return proceeds.value_or(std::vector<LootData>());
}

/// Until the gear is sold and worn there is nothing to go on to, and the next battle would be fought without it.
void NeedOrGreedPanel::EnableButtons(bool enable) {
    for (const Ref<Button>& button : {_nextButton, _combatNextStageButton, _combatRepeatStageButton})
        button->SetInteractable(enable);
}

void NeedOrGreedPanel::OnContinueButton() {
    // The index moves on before the piece is drawn, so ShowEquipOneItem can use it as a number
    // that starts at 1. DoGreedMoment empties the greed list, which makes the press after it close
    // the panel.
    if (_equipmentToDisplayIndex < _roll->Won.size())
        ShowEquipOneItem(_roll->Won[_equipmentToDisplayIndex++]);
    else if (!_roll->Greed.empty())
        DoGreedMoment();
    else
        Close(true);
}

// The choice is a reference to one of the two goto flags, and is set before closing so that
// whoever handles the close can already read it.
void NeedOrGreedPanel::CloseWith(bool& choice) {
    choice = true;
    Close(true);
}

static void ShowGear(EquipmentRewardCard& card, const LootData& gear) {
    card.Initialize(gear, {});
    card.ShowAmount(gear._amount > 1);
    card.AllowTap(false);
}

void NeedOrGreedPanel::ShowEquipOneItem(const EquipInfoToShow& info) {
    const Character* winner = info.WinnerOfThisLoot.get();
    ShowGear(*_equipIcon, {LootType::Equipment, 1, info.Equipment});
    _equipName->SetText(UIUtility::GetItemName(_equipIcon->Loot()));
    _equipStats->SetText(EquipmentIcon::GetMainStat(winner, *info.Equipment));
    ShowPullNumber(_equipmentToDisplayIndex);
    _winningChrChiclet->Init(info.WinnerOfThisLoot, {info.Equipment});
    _winningChrName->SetText(CharacterUtils::GetUnitData(winner)->_name);

    // With no other eligible character there is nothing to roll for, so the dice and their figures
    // are left out.
    const bool isRolledFor = !info.OtherEligChrs.empty();
    _animator->SetBool("dice_roll", isRolledFor);
    _animator->Play("intro", 0);
    _characterContainer->SetActive(isRolledFor);
    if (isRolledFor)
        SetUpDiceRolling(info);
}

/// The winner is known: the dice only show it.
void NeedOrGreedPanel::SetUpDiceRolling(const EquipInfoToShow& info) {
    Random& random = Random::Cosmetic();
    std::vector<Shared<Character>> rollers = info.OtherEligChrs;
    // The upper bound is exclusive, so the winner may stand anywhere from first to last: among 3
    // others there are 4 places.
    rollers.insert(rollers.begin() + random.Next(0, int(rollers.size()) + 1), info.WinnerOfThisLoot);
    // At least 2, so that there is a lower number left for the losers. If the winner gets 4 the
    // others get 1 to 3, which rules out a tie.
    const int highest = random.Next(2, SIDES_OF_A_DIE + 1);
    FillRows(_characterRollingImages, rollers, [&](NeedOrGreedCharacter& figure, const Shared<Character>& character) {
        const bool wins = character == info.WinnerOfThisLoot;
        figure.SetUpCharacter(*character, wins ? highest : random.Next(1, highest), wins);
        figure.ResetAnimation(false);
    });
}

void NeedOrGreedPanel::ShowPullNumber(size_t pull) {
    // The total counts won and sold pieces alike, with a lot as one. With 2 won and 3 sold the
    // showing reads (1/5), (2/5) and then (5/5) for the sale. With fewer than two won pieces the
    // text stays as Init left it.
    if (_roll->Won.size() > 1)
        _pullNumber->SetText(Format("({0}/{1})", pull, _totalPulls));
}

void NeedOrGreedPanel::OnCue(const std::string& cue) {
    if (cue == "reveal")
        _animator->Play("reveal");
}

void NeedOrGreedPanel::TapToSkipNeedAnimation() {
    // Outside the intro a tap does nothing, so a reveal already running isn't started over.
    if (_animator->State() != "intro")
        return;
    _animator->Play("reveal");
    // The dice have their own animators, so they must be sent to their end as well; the winner
    // lights up only when his has got there.
    for (const Ref<NeedOrGreedCharacter>& figure : _characterRollingImages)
        figure->ResetAnimation(true);
}

void NeedOrGreedPanel::DoGreedMoment() {
    // Taking the list out of the roll both fills the rows and marks the sale as shown.
    FillRows(_soldEquipIcons, std::exchange(_roll->Greed, {}), ShowGear);
    for (const LootData& loot : _soldRewards) {
        const Ref<Widget> place = _soldRewardPlace.Instantiate(_soldRewardsTransform.Get());
        // The place is made first because the card is built inside it; loot that has no card takes
        // its empty place away again.
        if (RewardCard* card = RewardUtility::GetRewardCard(loot, &place->Owner(), AspectRatioFitterType::AspectRatioFitter))
            card->AllowTap(false);
        else
            place->Destroy();
    }
    ShowPullNumber(_totalPulls);
    _characterContainer->SetActive(false);
    _animator->SetBool("sold", !_soldRewards.empty());
    _animator->Play("greed", 0);
}

void NeedOrGreedPanel::OnClose() {
    // A NeedOrGreedAsync that is still waiting now finds a different roll and stops before it
    // touches the panel.
    _roll = nullptr;
    _soldRewards.clear();
    // The places were instantiated for this showing only, and would otherwise pile up beside those
    // of the next one.
    _soldRewardsTransform->DestroyChildren();
    Panel::OnClose();
}
