/*
 * Plays a scripted chat while content downloads, and asks for consent to the download within it.
 * AskForDownload leaves a pending action in the panel; agreeing or pressing continue runs it, and
 * closing in another way drops it. What is visible is worked out anew each frame from the chat,
 * the download and that action.
 */
#include "start/first_time/FirstTimeIntroPanel.h"
#include "account/LoginKeys.h"
#include "assets/DownloadRequiredPanel.h"
#include "engine/device/Preferences.h"
#include "services/AnalyticsManager.h"
#include "services/ServiceLocator.h"
#include "start/first_time/FirstTimeStoryDialog.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/UIManager.h"

FIELDS(FirstTimeIntroPanel, _chatWindow, _updateRequiredGroup, _loadingText, _loadingPercent, _loadingBar, _continueGroup,
       _skipButton, _continue, _recovery, _introScript)

void FirstTimeIntroPanel::Init() {
    Panel::Init();
    _chatWindow->Init();
    _updateRequiredGroup->Init();
    _updateRequiredGroup->OnDownloadOk.AddListener(this, &FirstTimeIntroPanel::StartPendingLoad);
    _skipButton->OnClick.AddListener(this, &FirstTimeIntroPanel::Skip);
    _continue->OnClick.AddListener(this, &FirstTimeIntroPanel::OnContinueButton);
    _recovery->OnClick.AddListener(this, &FirstTimeIntroPanel::RecoverAccount);
}

void FirstTimeIntroPanel::OnOpen() {
    Panel::OnOpen();
    _loadComplete = false;
    _chatWindow->Setup(_introScript);
    UpdateVisuals();
}

void FirstTimeIntroPanel::OnClose() {
    Panel::OnClose();
    // An unanswered question ends with the panel; OnContinueButton has already run the action by
    // now.
    _startLoadAction = {};
    _chatWindow->Close();
}

/// After the chat, continue stands in the question's place, and is its answer too.
void FirstTimeIntroPanel::UpdateVisuals() {
    bool chatFinished = _chatWindow->StoryAllFinished();
    _continueGroup->SetActive(chatFinished);
    _skipButton->SetActive(!chatFinished && _loadComplete);
    _updateRequiredGroup->SetActive(!chatFinished && _startLoadAction);
}

void FirstTimeIntroPanel::SetLoadingText(std::string text, std::optional<float> percent) {
    _loadingText->SetText(std::move(text));
    // Without a percentage the bar and its number are hidden and keep their old values.
    _loadingBar->SetActive(percent.has_value());
    _loadingPercent->SetActive(percent.has_value());
    if (!percent)
        return;
    _loadingBar->SetFill(*percent);
    _loadingPercent->SetText(Format("{0:P}", *percent));
}

void FirstTimeIntroPanel::PromptDownload(int64_t downloadSize, Action startLoad) {
    _startLoadAction = std::move(startLoad);
    _updateRequiredGroup->Init(downloadSize);
}

Task<bool> FirstTimeIntroPanel::AskForDownload(int64_t size) {
    auto* intro = ServiceLocator::Get<UIManager>()->Get<FirstTimeIntroPanel>();
    // No answer could come from a closed intro, and the caller would wait forever.
    if (intro->IsOver())
        co_return false;
    Later<bool> accepted;
    intro->PromptDownload(size, [accepted] { accepted.Resolve(true); });
    // After continue, StartPendingLoad has already resolved true, so the close that follows
    // changes nothing. Any other close resolves false, which frees the waiting caller.
    intro->OnPanelClose.AddListenerOneShot([accepted] {
        if (!accepted.IsDone())
            accepted.Resolve(false);
    });
    co_return co_await accepted;
}

void FirstTimeIntroPanel::StartPendingLoad() {
    // Emptied before it runs, so a second press can't start the download twice.
    if (Action startLoad = std::exchange(_startLoadAction, {}))
        startLoad();
}

void FirstTimeIntroPanel::Skip() {
    _chatWindow->SkipAll();
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("FirstTime_IntroChatSkipped");
}

void FirstTimeIntroPanel::RecoverAccount() {
    // Read by LoginState on its first entry, which then opens the sign-in panel instead of signing
    // in a guest.
    Preferences::SetInt(LoginKeys::OneTimeForceLogin, 1);
    OnContinueButton();
}

void FirstTimeIntroPanel::OnContinueButton() {
    // Must come before Close, since OnClose throws the action away.
    StartPendingLoad();
    Close(true);
}
