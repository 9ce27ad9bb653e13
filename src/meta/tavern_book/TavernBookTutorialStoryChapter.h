#pragma once
#include "engine/canvas/Controls.h"

class FancySpeechBubble;
class TavernBookPanel;
class TavernBookTutorialStoryListItem;

/// What the game has told: its help texts, and the stories that the player knows. Somebody gives a tip beside either.
class TavernBookTutorialStoryChapter : public Component {
    OBJECT(TavernBookTutorialStoryChapter, Component)
public:
    void InitListeners(TavernBookPanel* tavernB);
    /// At each opening of the book.
    void InitTutorialStoryChapter();
    /// When the chapter is chosen.
    void SetHelpToggleSelected();
    void ResetTutorialStoryChapter() { ShowStories(false); }

private:
    using Tips = std::vector<Ref<Text>>;

    void ShowStories(bool stories);
    void OnHelpBoxToggle(bool isOn);
    void OnStoryToggle(bool isOn);
    void Tell(FancySpeechBubble& bubble, const Tips& tips);

    Ref<Toggle> _storyButton, _helpBoxesButton;
    Ref<Object> _helpBoxObject, _storyObject;
    std::vector<Ref<TavernBookTutorialStoryListItem>> _helpBoxData, _storyData;
    Ref<FancySpeechBubble> _helpBoxHostSpeechBubble, _helpBoxElderSpeechBubble;
    Tips _listofHostTips, _listofElderTips;  // never shown themselves
    Ref<TavernBookPanel> _tavernbook;
};
