#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

class ClaimRewardItem;

/// The calendar of a guild's first week, to look at. Nothing in the game opens it: new guilds get the housewarming's.
class FirstWeekLoginRewardsPanel : public Panel {
    OBJECT(FirstWeekLoginRewardsPanel, Panel)
public:
    void Init() override;
    bool AlreadyClaimedToday() const { return false; }
    void OnClaim() {}

protected:
    void OnOpen() override;

private:
    Ref<Button> _closeButton;
    std::vector<Ref<ClaimRewardItem>> _rewardItems;
};
