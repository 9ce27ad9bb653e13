/*
 * Plays a tutorial's story line by line and confirms it when the player ends it. Both ways of
 * starting reset the chat and add the first line; from then on OnFrame reveals and adds lines by
 * two points in time, while the continue and skip buttons run ahead of them. _messageIndex is
 * shared by all of these, so a line is added once whoever asks for it. Ending marks, reports and
 * closes, but a story opened for reading again is just closed.
 */
#include "tutorials/StoryDialogWindow.h"
#include "account/AccountManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "model/story/TutorialData.h"
#include "net/HttpManager.h"
#include "services/AnalyticsManager.h"
#include "services/ServiceLocator.h"
#include "tutorials/TutorialUtility.h"

FIELDS(StoryDialogWindow, _titleText, _okButton, _skip, _continueButton, _panelBGContinueButton, _contentContinueButton,
       _largeInChatImageButton, _chatMessage, _chatContentRect, _scrollView, _largeInChatImage)

void StoryDialogWindow::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &StoryDialogWindow::OnEndStoryWindow);
    _skip->OnClick.AddListener(this, &StoryDialogWindow::OnSkip);
    for (const Ref<Button>& button : {_continueButton, _panelBGContinueButton, _contentContinueButton})
        button->OnClick.AddListener(this, &StoryDialogWindow::OnNextButton);
    _largeInChatImageButton->OnClick.AddListener(this, &StoryDialogWindow::DoLargeToSmallImage);
}

void StoryDialogWindow::Init(const TutorialData* tutorial) {
    Reset(false);
    if (!tutorial || tutorial == _tutorial)
        return OnEndStoryWindow();
    _alreadyViewed = false;
    _tutorial = tutorial;
    UpdateVisuals();
    TutorialUtility::OnShown(*tutorial);
}

void StoryDialogWindow::InitStoryWithoutTutorialFunctionality(const TutorialData* tutorial) {
    Reset(true);
    if (!tutorial)
        return OnEndStoryWindow();
    _tutorial = tutorial;
    UpdateVisuals();
}

void StoryDialogWindow::Reset(bool onlyReading) {
    tavernBookLook = onlyReading;
    _messageIndex = 0;
    // OnFrame returns early as long as the reveal time lies ahead, so nothing moves until
    // UpdateVisuals has added a line and set real times.
    _delayUntilNext = _delayUntilReveal = NEVER;
    _chatContentRect->DestroyChildren();
    // A picture of the previous story may still be enlarged.
    DoLargeToSmallImage();
    ShowOk(false);
}

void StoryDialogWindow::OnClose() {
    Panel::OnClose();
    _chatContentRect->DestroyChildren();
}

bool StoryDialogWindow::LinesRemain() const { return _tutorial && _messageIndex < _tutorial->_storyDialogMessage.size(); }

/// Adds the next line.
void StoryDialogWindow::UpdateVisuals() {
    _titleText->SetText(_tutorial->_header);
    // The index moves on as the line is taken, so LinesRemain already speaks of the line after
    // this one. An entry without data uses up its place and leaves the times as they were.
    const StoryDialogChatData* chat = LinesRemain() ? _tutorial->_storyDialogMessage[_messageIndex++].Data() : nullptr;
    if (!chat)
        return;
    _currentChatMessage = _chatMessage.Instantiate(_chatContentRect.Get());
    _currentChatMessage->Init(*chat, [this](const AssetReference& sprite) { DoSmallToLargeImage(sprite); });
    // Added at 10 with 2 of typing and a delay of 3, a line is revealed at 12 and followed by the
    // next at 15.
    _delayUntilReveal = Time::Now() + chat->_typingAnimationDuration;
    _delayUntilNext = _delayUntilReveal + chat->_delayUntilNextMessage;
    _scrollView->SetPosition(1);
}

void StoryDialogWindow::RevealCurrentLine() {
    if (!_currentChatMessage || !_currentChatMessage->IsInTypingState())
        return;
    _currentChatMessage->RevealMessageAfterAnimation();
    _scrollView->SetPosition(1);
}

void StoryDialogWindow::ShowOk(bool show) {
    _okButton->SetActive(show);
    _continueButton->SetActive(!show);
    _skip->SetActive(!show);
}

void StoryDialogWindow::OnFrame() {
    // Once the reveal time has passed, the rest runs in each frame; RevealCurrentLine does nothing
    // for a line that is no longer typed. After the last line the OK button comes with the reveal,
    // without waiting for _delayUntilNext.
    if (State() != PanelState::Open || Time::Now() < _delayUntilReveal)
        return;
    RevealCurrentLine();
    if (!LinesRemain())
        ShowOk(true);
    else if (Time::Now() >= _delayUntilNext)
        UpdateVisuals();
}

// One tap both completes the current line and adds the next. With three lines, the first two taps
// add lines two and three, and the third reveals the last and shows OK.
void StoryDialogWindow::OnNextButton() {
    RevealCurrentLine();
    if (LinesRemain())
        UpdateVisuals();
    else
        ShowOk(true);
}

void StoryDialogWindow::OnSkip() {
    // Runs once more than there are lines left, because a line that is added in one round is
    // revealed in the next. With two left it reveals three times.
    for (bool more = true; more;) {
        if (_currentChatMessage)  // a system line too: it isn't typed, but shows only its words until then
            _currentChatMessage->RevealMessageAfterAnimation();
        more = LinesRemain();
        if (more)
            UpdateVisuals();
    }
    ShowOk(true);
    _scrollView->SetPosition(1);
}

void StoryDialogWindow::OnEndStoryWindow() {
    // A second call while the window is closing or closed must not confirm the tutorial again.
    if (State() != PanelState::Open)
        return;
    if (!tavernBookLook)
        ConfirmTutorial();
    Close(true);
}

void StoryDialogWindow::ConfirmTutorial() {
    AnalyticsManager::Properties properties = _networkManager->CreateAnalyticsBaseProperties();
    if (_tutorial) {
        // Set before OnDismissed, which may change the state and close screens:
        // TutorialUtility::TakesOverHome reads this flag to tell whether the story still has to be
        // read.
        _alreadyViewed = true;
        _accountManager->SaveTutorialView(_tutorial);
        TutorialUtility::OnDismissed(*_tutorial);
        properties["TutorialStepId"] = _tutorial->_guid;
    }
    // The field is emptied before the sequence ends, so that a later confirmation can't end the
    // same one twice.
    if (const Ref<CinematicBattleSequence> sequence = std::exchange(Sequence, nullptr))
        sequence->EndSequence();
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("TutorialConfirmation", properties);
}

void StoryDialogWindow::DoSmallToLargeImage(const AssetReference& sprite) {
    _largeInChatImage->SetSprite(sprite);
    _animator->Play("Image");
}
