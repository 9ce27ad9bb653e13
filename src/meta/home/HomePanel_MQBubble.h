#pragma once
#include "ui/Panel.h"

struct QuestLineData;

/// On the home screen: how far the player is in the main quest's chapter.
class HomePanel_MQBubble : public Panel {
    OBJECT(HomePanel_MQBubble, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    /// Closes the bubble when the main quest is done.
    void Initialize();
    void UpdateVisuals();
    void OnGoButton();

    Ref<Text> _chapterNumberText, _progressSliderNumber;
    Ref<Slider> _progressSlider;
    Ref<Image> _chapterBoss;
    Ref<Button> _goButton, _claimButton, _nextQuestButton;
    const QuestLineData* _questLineData = nullptr;
    int _currentChapter = 0;  // from 1
};
