#include "meta/home/HomePanel_MQBubble.h"
#include "account/AccountManager.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/loot/LootUtility.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(HomePanel_MQBubble, _chapterNumberText, _progressSliderNumber, _progressSlider, _chapterBoss, _goButton, _claimButton,
       _nextQuestButton)

void HomePanel_MQBubble::Init() {
    Panel::Init();
    _accountManager->OnAchievementsUpdated.AddListener(this, &HomePanel_MQBubble::Initialize);
    _accountManager->OnUserAccountUpdated.AddListener(this, &HomePanel_MQBubble::Initialize);
    _goButton->OnClick.AddListener(this, &HomePanel_MQBubble::OnGoButton);
    _claimButton->OnClick.AddListener(this, &HomePanel_MQBubble::OnGoButton);
    _nextQuestButton->OnClick.AddListener([] { Screens::MainQuest(); });
    OnPanelClose.AddListener(_animator.Get(), &Animator::Finish);  // goes with the home screen, at once
}

void HomePanel_MQBubble::OnOpen() {
    Panel::OnOpen();
    Initialize();
}

void HomePanel_MQBubble::Initialize() {
    if (State() != PanelState::Open)
        return;
    const UserAccount& account = *_accountManager->UserAccount();
    _questLineData = AchievementUtility::GetActiveMainQuestLine(account);
    if (!_questLineData)
        return Close(false);
    _currentChapter = AchievementUtility::GetActiveMainQuestLineChapter(account);
    UpdateVisuals();
}

void HomePanel_MQBubble::UpdateVisuals() {
    const UserAccount& account = *_accountManager->UserAccount();
    const auto& achievements = _questLineData->_achievements.list;
    int claimed = 0;
    bool ready = false, premium = false;
    for (const AchievementDataReference& achievement : achievements) {
        AchievementState state = AchievementUtility::GetAchievement(account, achievement)->State;
        claimed += state == AchievementState::Claimed;
        if (state == AchievementState::ReadyToCollect) {
            ready = true;
            premium = premium || LootUtility::HasPremiumCurrency(LootUtility::OpenLootBox(achievement->_loot, account));
        }
    }

    float total = float(achievements.size());
    _chapterNumberText->SetText("Ch. " + UIUtility::ToRoman(_currentChapter));
    _progressSliderNumber->SetText(Format("{0:N0}%", RoundToInt(float(claimed) / total * 100)));
    _progressSlider->SetRange(0, total);
    _progressSlider->SetValue(float(claimed));
    _claimButton->SetActive(ready);
    _goButton->SetActive(!ready);
    _chapterBoss->SetSprite(_questLineData->_questLineIcon);
    _animator->Play("intro");
    _animator->SetBool("scroll", premium);
}

void HomePanel_MQBubble::OnGoButton() { Screens::Achievements(AchievementCategory::MainQuest); }
