#pragma once
#include "engine/canvas/Controls.h"

struct WorldEventContributionMilestoneGraphic;

/// The mark of a level on the bar. It is grey until the level is complete.
class ContributionMilestone : public Component {
    OBJECT(ContributionMilestone, Component)
public:
    /// Without a picture of its own it keeps the one it had, and its place.
    void Show(const WorldEventContributionMilestoneGraphic& graphic, bool isReached);

private:
    Ref<Image> _picture;
};
