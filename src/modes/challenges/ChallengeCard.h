#pragma once
#include "engine/canvas/Controls.h"

struct ChallengeData;

/// One challenge in the list: what it is, how long it stays open or until it opens, and the way in.
class ChallengeCard : public Component {
    OBJECT(ChallengeCard, Component)
public:
    void Init(const ChallengeData* challenge);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void UpdateVisuals();
    void OnEnterButton();

    Ref<Text> _timeRemainingText, _titleText, _descriptionText, _attemptsText, _enterButtonText;
    Ref<Image> _icon;
    Ref<Button> _enterButton;
    std::string _activeTimerColor, _inactiveTimerColor;  // as the style sheet writes them

    const ChallengeData* _challenge = nullptr;
};
