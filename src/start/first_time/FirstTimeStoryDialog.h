#pragma once
#include "engine/scene/Pattern.h"
#include "tutorials/StoryDialogChatMessage.h"
#include "ui/Panel.h"

class AudioSource;

/// A portrait, and the key by which a script names it.
struct IconSpriteIDPair {
    RECORD(IconSpriteIDPair)
    std::string Key;
    AssetReference Value;
};

/// The chat inside the intro panel: plays a script line by line, faster for who taps it.
class FirstTimeStoryDialog : public Panel {
    OBJECT(FirstTimeStoryDialog, Panel)
public:
    /// The script must outlive the chat.
    void Setup(std::span<const FakeChatData> introScript);
    void ClickAdvanceChatMessages() { _nextStepAt = Time::Now(); }
    void SkipAll() { _skipping = true; }
    bool StoryAllFinished() const { return _currentChatListLocation >= _introScript.size(); }
    void Close();

protected:
    void OnFrame() override;

private:
    void AddLine();
    void RevealLine();
    const AssetReference& GetPortrait() const;

    Ref<Scroll> _scrollView;
    Ref<Object> _chatContentRect;
    Ref<Button> _clickToAdvanceButton;
    TemplateOf<StoryDialogChatMessage> _chatMessage;
    std::vector<IconSpriteIDPair> _portraits;
    AssetReference _defaultPortraitIcon;
    Ref<AudioSource> _newChatMessageAudio, _newSystemMessageAudio;

    std::span<const FakeChatData> _introScript;
    size_t _currentChatListLocation = 0;      // the first line that isn't revealed
    Ref<StoryDialogChatMessage> _typingLine;  // none between two lines
    float _nextStepAt = 0;
    bool _skipping = false;
};
