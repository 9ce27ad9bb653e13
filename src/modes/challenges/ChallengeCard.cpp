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
    _titleText->SetText(challenge->_name);
    _descriptionText->SetText(challenge->_description);
    _icon->SetSprite(challenge->_backgroundAsset);
    UpdateVisuals();
}

void ChallengeCard::OnFrame() {
    if (_challenge)
        UpdateVisuals();
}

/// Keys come back while he looks on.
void ChallengeCard::UpdateVisuals() {
    double timeUntil = 0;
    const bool isOpen = ChallengeUtility::IsChallengeAvailable(_challenge, &timeUntil) || DebugUtility::DebugEnableAllChallenges;
    const int attempts =
        DebugUtility::DebugEnableAllChallenges ? 1 : ChallengeUtility::AttemptsRemaining(_challenge, PlayerAccount());
    _icon->SetGrey(isOpen ? 0.0f : 1.0f);
    _enterButton->SetInteractable(isOpen && attempts > 0);
    _enterButtonText->SetText(!isOpen ? "Inactive" : attempts > 0 ? "Enter" : "Complete");
    _attemptsText->SetText(Format("{0} Remaining", attempts));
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
