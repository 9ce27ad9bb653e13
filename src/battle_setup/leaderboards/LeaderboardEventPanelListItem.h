#pragma once
#include "engine/canvas/Controls.h"

struct LeaderboardData;

/// The tab of one board.
class LeaderboardEventPanelListItem : public Component {
    OBJECT(LeaderboardEventPanelListItem, Component)
public:
    Signal<LeaderboardEventPanelListItem*> OnTapped;
    const LeaderboardData* Data = nullptr;

    void Init(const LeaderboardData* leaderboardData);
    void SetSelected(bool selected);

protected:
    void OnCreated() override;

private:
    Ref<Text> _titleText;
    Ref<Object> _selectedMarker;
    Color _defaultTextColor, _selectedTextColor;
};
