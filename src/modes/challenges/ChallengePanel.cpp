#include "modes/challenges/ChallengePanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "model/data/Records.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "modes/challenges/ChallengeCard.h"
#include "ui/bars/TopBarHUD.h"

FIELDS(ChallengePanel, _topNav, _backButton, _challengeCardPrefab, _challengeContent)

void ChallengePanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _topNav->Init(_accountManager, _staticDataManager);
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _accountManager->DayBegan.AddListener(this, &ChallengePanel::OnDayBegan);
}

void ChallengePanel::OnOpen() {
    Panel::OnOpen();
    _topNav->RedrawAll();
    _accountManager->SaveLastChallengeView();
    RefreshChallengeList();
}

void ChallengePanel::OnDayBegan() {
    if (State() == PanelState::Open)
        RefreshChallengeList();
}

void ChallengePanel::RefreshChallengeList() {
    _challengeContent->DestroyChildren();
    std::vector<ChallengeData*> challenges = AllRecords<ChallengeData>();
    std::ranges::stable_partition(challenges, [](const ChallengeData* challenge) {
        return ChallengeUtility::AttemptsRemaining(challenge, PlayerAccount()) > 0;
    });
    for (const ChallengeData* challenge : challenges)
        _challengeCardPrefab.Instantiate(_challengeContent.Get())->Init(challenge);
}
