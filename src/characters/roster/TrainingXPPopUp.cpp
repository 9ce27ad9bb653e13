/*
 * Lets the player choose a level between a hero's own and the account's, and spends training
 * experience to take him there. The buttons call Choose directly and the slider gets there through
 * OnSetLevel; Choose stores _newLevel and redraws everything in UpdateVisuals, which sets the
 * slider silently so that it doesn't report back. Init has to run before any of this, because the
 * costs are worked out from _character and _minLevel. Confirming starts OnAddTrainingXP, which
 * sends the total for the chosen level and then asks to be closed.
 */
#include "characters/roster/TrainingXPPopUp.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterProgress.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/characters/Character.h"
#include "model/characters/UpgradeCosts.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"

FIELDS(TrainingXPPopUp, _trainingXPMaxLevel, _currentLevel, _nextLevel, _trainingCostNextLevel, _trainingCostPrevLevel, _sumCost,
       _currentXPOwned, _trainingXPSlider, _trainingXPSubtractLevel, _trainingXPAddLevel, _trainingXPAddMax,
       _closeTrainingXPButton, _buyXpButton, _addTrainingXPButton, _notEnoughError, _trainingXPIcons, _defaultXPColor,
       _notEnoughXpColor)

void TrainingXPPopUp::OnCreated() {
    _trainingXPSubtractLevel->OnClick.AddListener(this, [this] { Choose(_newLevel - 1); });
    _trainingXPAddLevel->OnClick.AddListener(this, [this] { Choose(_newLevel + 1); });
    _trainingXPAddMax->OnClick.AddListener(this, [this] { Choose(_maxLevelWithTrainingXP); });
    _trainingXPSlider->OnValueChanged.AddListener(this, &TrainingXPPopUp::OnSetLevel);
    _addTrainingXPButton->OnClick.AddListener(this, [this] { Start(OnAddTrainingXP()); });
    _closeTrainingXPButton->OnClick.AddListener(this, &TrainingXPPopUp::Close);
    _buyXpButton->OnClick.AddListener(this, [] { Screens::StoreXPBundles(); });
    _buyXpButton->SetActive(Screens::StoreXPBundles.IsBuilt());
}

void TrainingXPPopUp::Init(Shared<Character> character) {
    ServiceLocator::Get<AccountManager>()->OnUserAccountAnythingUpdated.AddListener(this, &TrainingXPPopUp::OnAccountUpdated);
    for (const Ref<Image>& icon : _trainingXPIcons)
        icon->SetSprite(Records().Globals()->_globalAssetsData->_trainingXPIconAsset);
    _character = std::move(character);
    _minLevel = _character->CurrentLevel;
    _maxLevel = PlayerAccount().AccountProgress->AccountLevel;
    // Needs both level bounds in place, since MaxLevelWithTrainingXP walks from one to the other.
    ReadExperience();
    // Should the new range move the slider's value, OnSetLevel ignores the report while this is
    // set, and it isn't mistaken for the player's choice.
    _isIniting = true;
    _trainingXPSlider->SetRange(float(_minLevel), float(_maxLevel));
    _isIniting = false;
    // Chosen even if it can't be paid for, so that the cost of the first step can be seen.
    Choose(_minLevel + 1);
}

void TrainingXPPopUp::Refresh(Shared<Character> character) {
    // Kept aside because Init overwrites _newLevel.
    const int chosen = _newLevel;
    Init(std::move(character));
    // The second condition holds when at least one level can be paid for. A hero at 8 with 12
    // chosen, whose experience now reaches only to 10, gets 9 from Init and then 10 here.
    if (chosen > _newLevel && _newLevel <= _maxLevelWithTrainingXP)
        Choose(std::min(chosen, _maxLevelWithTrainingXP));
}

void TrainingXPPopUp::ReadExperience() {
    _totalXPAvailable = PlayerAccount().TrainingXPInfo->TrainingXP;
    _maxLevelWithTrainingXP = MaxLevelWithTrainingXP();
}

/// He may come back from the shop with more.
void TrainingXPPopUp::OnAccountUpdated() {
    if (!Active())
        return;
    // The chosen level stays as it is; only what can be reached is worked out anew.
    ReadExperience();
    UpdateVisuals();
}

int TrainingXPPopUp::CalculateRequiredTrainingXPForNextLevel(int level) const {
    // His own level costs nothing, which lets the total below start its loop there.
    if (level <= _minLevel)
        return 0;
    // Progress he has already made counts towards the first step only. At level 5 with 300
    // progress, if XPNeeded gives 1000 for 5 and 1200 for 6, level 6 costs 700 and level 7 costs
    // 1200.
    return CharacterProgress::XPNeeded(level - 1) - (level == _minLevel + 1 ? _character->XPProgress : 0);
}

int TrainingXPPopUp::CalculateTotalRequiredTrainingXP(int level) const {
    // A double keeps the running sum from overflowing an int before ToInt converts it.
    double sum = 0;
    for (int step = _minLevel; step <= level; step++)
        sum += CalculateRequiredTrainingXPForNextLevel(step);
    return ToInt(sum);
}

int TrainingXPPopUp::MaxLevelWithTrainingXP() const {
    int level = _minLevel;
    // Pays for one level after another until the remainder would drop below zero. With 2000
    // experience and steps of 700, 1200 and 1500, 100 is left after two, so the third isn't
    // reached.
    for (int64_t left = _totalXPAvailable; level < _maxLevel; level++)
        if ((left -= CalculateRequiredTrainingXPForNextLevel(level + 1)) < 0)
            break;
    return level;
}

void TrainingXPPopUp::Choose(int level) {
    _newLevel = level;
    UpdateVisuals();
}

void TrainingXPPopUp::OnSetLevel(float val) {
    const int level = ToInt(val);
    if (level == _newLevel || _isIniting)
        return;
    Log::Debug(Format("on Lvel set. current = {0} -> {1}", _newLevel, level));
    // Past what can be paid for, the old level is chosen again, because the redraw is what puts
    // the handle back in its place.
    Choose(level > _maxLevelWithTrainingXP ? _newLevel : level);
}

void TrainingXPPopUp::UpdateVisuals() {
    // A hero at the cap also has enough == false, so the error further down asks for belowCap as
    // well.
    const bool enough = _maxLevelWithTrainingXP > _minLevel, belowCap = _minLevel < _maxLevel;
    const bool canLower = enough && _newLevel > _minLevel, canRaise = _newLevel < _maxLevelWithTrainingXP;
    const int xp = CalculateTotalRequiredTrainingXP(_newLevel);
    _currentXPOwned->SetText(NumberText(_totalXPAvailable, "N0"));
    _trainingXPMaxLevel->SetText(NumberText(_maxLevel));
    _sumCost->SetText(belowCap ? NumberText(xp, "N0") : "MAX LEVEL");
    _sumCost->SetColor(enough ? _defaultXPColor : _notEnoughXpColor);
    _trainingCostPrevLevel->SetText(canLower ? Format("-{0:N0}", CalculateRequiredTrainingXPForNextLevel(_newLevel)) : "");
    _trainingCostNextLevel->SetText(
        enough && _newLevel < _maxLevel ? Format("+{0:N0}", CalculateRequiredTrainingXPForNextLevel(_newLevel + 1)) : "");
    _trainingCostNextLevel->SetColor(canRaise ? _defaultXPColor : _notEnoughXpColor);
    _currentLevel->SetText(Format("Lv. {0}", _minLevel));
    _nextLevel->SetText(Format("Lv. {0}", _newLevel));

    _trainingXPSubtractLevel->SetInteractable(canLower);
    _trainingXPAddLevel->SetInteractable(canRaise);
    _trainingXPAddMax->SetInteractable(canRaise);
    // The cost has to be set before CanAfford is asked about it.
    _addTrainingXPButton->SetCost(UpgradeCosts::Training(xp));
    _addTrainingXPButton->SetInteractable(canLower && _addTrainingXPButton->CanAfford());

    _notEnoughError->SetActive(belowCap && !enough);
    _trainingXPSlider->SetInteractable(enough);
    _trainingXPSlider->ShowHandle(enough);
    _trainingXPSlider->SetValueSilently(float(enough ? _newLevel : _minLevel));
}

Task<> TrainingXPPopUp::OnAddTrainingXP() {
    // Disabled before the wait, so that a second click can't send the same experience again.
    _addTrainingXPButton->SetInteractable(false);
    WaitingGuard waiting;
    if (co_await ServiceLocator::Get<AccountManager>()->AddTrainingXP(_character, CalculateTotalRequiredTrainingXP(_newLevel)))
        HomeStateUICharacterRenderer::Celebrate();
    // The popup may have been closed during the wait. It closes after a failure too; only the
    // celebration depends on success.
    if (Active())
        Close();
}
