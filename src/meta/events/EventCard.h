#pragma once
#include "engine/canvas/Controls.h"

struct ScheduledEventData;

/// One event in the list: what it is, how long it lasts or until it begins, and the way in.
class EventCard : public Component {
    OBJECT(EventCard, Component)
public:
    void Init(const ScheduledEventData* eventData);
    /// Whether something can be done in it.
    bool ShouldBadge() const;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void ShowStatus();
    void OnEnterButton();
    void OnDetailsButton();

    Ref<Text> _timeRemainingText, _titleText, _descriptionText;
    Ref<Image> _icon;
    Ref<Button> _enterButton, _detailsButton;
    std::string _upcommingTextColor, _inprogressTextColor;  // as the style sheet writes them
    Ref<Object> _badge;

    const ScheduledEventData* _eventData = nullptr;
};
