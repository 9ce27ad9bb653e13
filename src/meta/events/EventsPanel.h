#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class EventCard;
class TopBarHUD;

/// A card for each event that runs, and for those that begin soon.
class EventsPanel : public Panel {
    OBJECT(EventsPanel, Panel)
public:
    /// Also those that aren't listed, for debugging.
    static inline bool Debug_ShowHiddenEvents = false;

    void Init() override;
    void RefreshEventList();

protected:
    void OnOpen() override;

private:
    Ref<TopBarHUD> _topNav;
    Ref<Button> _backButton;
    TemplateOf<EventCard> _eventCardPrefab;
    Ref<Object> _eventContent;
};
