/*
 * Plays a script as chat messages, normally in two timed steps per entry: AddLine puts up a
 * message that is still being typed, then RevealLine shows its text and moves the index on.
 * OnFrame takes at most one step per frame, once _nextStepAt has passed. A tap only pulls that
 * time to now, while skipping ignores it.
 */
#include "start/first_time/FirstTimeStoryDialog.h"
#include "assets/TagUtility.h"
#include "engine/audio/AudioSource.h"

FIELDS(IconSpriteIDPair, Key, Value)
FIELDS(FirstTimeStoryDialog, _scrollView, _chatContentRect, _clickToAdvanceButton, _chatMessage, _portraits, _defaultPortraitIcon,
       _newChatMessageAudio, _newSystemMessageAudio)

static constexpr float TYPING_SECONDS = 1;

void FirstTimeStoryDialog::Setup(std::span<const FakeChatData> introScript) {
    _clickToAdvanceButton->OnClick.AddListener(this, &FirstTimeStoryDialog::ClickAdvanceChatMessages);
    _introScript = introScript;
    _currentChatListLocation = 0;
    _nextStepAt = Time::Now();
    _skipping = false;
}

void FirstTimeStoryDialog::Close() {
    _chatContentRect->DestroyChildren();
    _clickToAdvanceButton->OnClick.RemoveListener(this, &FirstTimeStoryDialog::ClickAdvanceChatMessages);
    Panel::Close(true);
}

void FirstTimeStoryDialog::OnFrame() {
    if (StoryAllFinished() || (!_skipping && Time::Now() < _nextStepAt))
        return;
    if (_typingLine)
        RevealLine();
    else
        AddLine();
    _scrollView->SetPosition(1);
}

void FirstTimeStoryDialog::AddLine() {
    const FakeChatData& chat = _introScript[_currentChatListLocation];
    Ref<StoryDialogChatMessage> line = _chatMessage.Instantiate(_chatContentRect.Get());
    line->Init(chat, _skipping);
    // GetPortrait reads the current index, so this has to come before the increment below.
    line->SetPortrait(GetPortrait());
    if (chat.MessageType == ChatMessageType::System)
        _newSystemMessageAudio->Play();
    _nextStepAt = Time::Now() + TYPING_SECONDS;
    // A skipped message arrives complete and gets no reveal, so the index has to move on here.
    if (_skipping)
        _currentChatListLocation++;
    else
        _typingLine = line;
}

void FirstTimeStoryDialog::RevealLine() {
    const FakeChatData& chat = _introScript[_currentChatListLocation++];
    std::exchange(_typingLine, {})->RevealMessageAfterAnimation();
    if (chat.MessageType == ChatMessageType::User)
        _newChatMessageAudio->Play();
    // The delay stored in a message is waited after it, before the next one is added.
    _nextStepAt = Time::Now() + chat.DelayFromPrevious;
}

const AssetReference& FirstTimeStoryDialog::GetPortrait() const {
    for (const IconSpriteIDPair& portrait : _portraits)
        if (TagUtility::MatchTag(portrait.Key, _introScript[_currentChatListLocation].PortraitId))
            return portrait.Value;
    return _defaultPortraitIcon;
}
