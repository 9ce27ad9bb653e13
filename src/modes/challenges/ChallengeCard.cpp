#include "modes/challenges/ChallengeCard.h"
#include "account/PlayerAccount.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "modes/challenges/ChallengeBattlePanel.h"
#include "modes/challenges/ChallengePanel.h"
#include "services/DebugUtility.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(ChallengeCard, _timeRemainingText, _icon, _titleText, _descriptionText, _attemptsText, _enterButton, _enterButtonText,
       _activeTimerColor, _inactiveTimerColor)

void ChallengeCard::OnCreated() { _enterButton->OnClick.AddListener(this, &ChallengeCard::OnEnterButton); }

void ChallengeCard::Init(const ChallengeData* challenge) {
    _challenge = challenge;
    UpdateVisuals();
    ShowTime();
}

static bool IsOpen(const ChallengeData* challenge, double* timeUntil = nullptr) {
    return ChallengeUtility::IsChallengeAvailable(challenge, timeUntil) || DebugUtility::DebugEnableAllChallenges;
}

void ChallengeCard::UpdateVisuals() {
    const bool isOpen = IsOpen(_challenge);
    const int attempts =
        DebugUtility::DebugEnableAllChallenges ? 1 : ChallengeUtility::AttemptsRemaining(_challenge, PlayerAccount());
    _titleText->SetText(_challenge->_name);
    _descriptionText->SetText(_challenge->_description);
    _icon->SetSprite(_challenge->_backgroundAsset);
    _icon->SetGrey(isOpen ? 0.0f : 1.0f);
    _enterButton->SetInteractable(isOpen && attempts > 0);
    _enterButtonText->SetText(!isOpen ? "Inactive" : attempts > 0 ? "Enter" : "Complete");
    _attemptsText->SetText(Format("{0} Remaining", attempts));
}

void ChallengeCard::OnFrame() {
    if (_challenge)
        ShowTime();
}

void ChallengeCard::ShowTime() {
    double timeUntil = 0;
    const bool isOpen = IsOpen(_challenge, &timeUntil);
    _timeRemainingText->SetText((isOpen ? "Time Left: " : "Starts In: ") + UIUtility::FormatTimeSpan(std::floor(timeUntil)));
    _timeRemainingText->SetInk(UIUtility::InkOf(isOpen ? _activeTimerColor : _inactiveTimerColor));
}

void ChallengeCard::OnEnterButton() {
    UpdateVisuals();  // midnight may have closed it
    if (!_enterButton->Interactable())
        return;
    Reopen<ChallengeBattlePanel>()->Init(_challenge);
    ServiceLocator::Get<UIManager>()->Close<ChallengePanel>(true);
}
