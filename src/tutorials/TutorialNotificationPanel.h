#pragma once
#include "ui/Panel.h"

struct TutorialData;

/// Open, unseen, while a tutorial is available: waits out its delay, and then shows its story.
class TutorialNotificationPanel : public Panel {
    OBJECT(TutorialNotificationPanel, Panel)
public:
    Signal<> OnMessageViewed, OnTutorialDisplayed;

    using Panel::Init;
    /// Nothing for the one that it holds, which it keeps when it closes.
    void Init(const TutorialData* tutorial);
    void ShowTutorialMessage();
    bool IsWaitingToShow() const { return State() == PanelState::Open && _timeToShow != NEVER; }

protected:
    void OnFrame() override;

private:
    static constexpr float NEVER = std::numeric_limits<float>::infinity();

    void OnViewed() { OnMessageViewed.Invoke(); }

    const TutorialData* _tutorial = nullptr;
    float _timeToShow = NEVER;
};
