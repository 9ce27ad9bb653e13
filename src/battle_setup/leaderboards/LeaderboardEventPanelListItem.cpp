#include "battle_setup/leaderboards/LeaderboardEventPanelListItem.h"
#include "engine/scene/Object.h"
#include "model/pvp/LeaderboardData.h"

FIELDS(LeaderboardEventPanelListItem, _titleText, _selectedMarker, _defaultTextColor, _selectedTextColor)

void LeaderboardEventPanelListItem::OnCreated() {
    Owner().Get<Button>()->OnClick.AddListener(this, [this] { OnTapped.Invoke(this); });
}

void LeaderboardEventPanelListItem::Init(const LeaderboardData* leaderboardData) {
    Data = leaderboardData;
    _titleText->SetText(leaderboardData->_name);
    SetSelected(false);
}

void LeaderboardEventPanelListItem::SetSelected(bool selected) {
    _selectedMarker->SetActive(selected);
    _titleText->SetColor(selected ? _selectedTextColor : _defaultTextColor);
}
