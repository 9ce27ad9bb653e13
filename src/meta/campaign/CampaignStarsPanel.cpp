#include "meta/campaign/CampaignStarsPanel.h"

FIELDS(CampaignStarsPanel, _backButton)

void CampaignStarsPanel::Init() {
    Panel::Init();
    _backButton->OnClick.AddListener(this, [this] { Close(false); });  // the map is still open: the history is its own
}
