#pragma once
#include "engine/scene/Pattern.h"
#include "tutorials/StoryDialogChatMessage.h"
#include "ui/Panel.h"

class CinematicBattleSequence;
struct TutorialData;

/// The chat in which a tutorial talks to the player. Open it, then give it the tutorial.
class StoryDialogWindow : public Panel {
    OBJECT(StoryDialogWindow, Panel)
public:
    /// One that waits for the story to be read.
    Ref<CinematicBattleSequence> Sequence;

    void Init() override;
    /// Ends at once for none, and for the tutorial that was shown last.
    void Init(const TutorialData* tutorial);
    /// For reading it again: nothing is marked, reported or closed.
    void InitStoryWithoutTutorialFunctionality(const TutorialData* tutorial);

    /// Also after the window has closed.
    const TutorialData* ActiveTutorial() const { return _tutorial; }
    bool AlreadyViewed() const { return _alreadyViewed; }

    void OnNextButton();
    void OnSkip();
    void OnEndStoryWindow();

protected:
    void OnFrame() override;
    void OnClose() override;

private:
    static constexpr float NEVER = std::numeric_limits<float>::max();

    void Reset(bool onlyReading);
    bool LinesRemain() const;
    void UpdateVisuals();
    void RevealCurrentLine();
    void ShowOk(bool show);
    void ConfirmTutorial();
    void DoSmallToLargeImage(const AssetReference& sprite);
    void DoLargeToSmallImage() { _animator->Play("Intro"); }

    Ref<Text> _titleText;
    Ref<Button> _okButton, _skip, _continueButton, _panelBGContinueButton, _contentContinueButton, _largeInChatImageButton;
    TemplateOf<StoryDialogChatMessage> _chatMessage;
    Ref<Object> _chatContentRect;
    Ref<Scroll> _scrollView;
    Ref<Image> _largeInChatImage;

    const TutorialData* _tutorial = nullptr;
    size_t _messageIndex = 0;  // of the next line
    Ref<StoryDialogChatMessage> _currentChatMessage;
    float _delayUntilNext = NEVER, _delayUntilReveal = NEVER;
    bool tavernBookLook = false, _alreadyViewed = false;
};
