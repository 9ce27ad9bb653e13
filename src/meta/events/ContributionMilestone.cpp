#include "meta/events/ContributionMilestone.h"
#include "assets/AssetReferenceUtility.h"
#include "model/events/ScheduledEventData.h"

FIELDS(ContributionMilestone, _picture)

/// Its middle lies at these shares of the parent, counted from the lower left.
static void PlaceAt(Widget& widget, Vec2 shares) {
    LayoutRule& layout = widget.Layout();
    layout.Placed = true;
    layout.At = {shares.x, 1 - shares.y};
    for (int axis : {0, 1})  // 0 and 1 put its border at the parent's
        layout.Offset[axis] = -std::abs(layout.At[axis] - 0.5f) * layout.Size[axis].Value;
}

void ContributionMilestone::Show(const WorldEventContributionMilestoneGraphic& graphic, bool isReached) {
    if (AssetReferenceUtility::IsValidKey(graphic.Graphic)) {
        _picture->SetSprite(graphic.Graphic);
        PlaceAt(*Owner().Get<Widget>(), {graphic.PostionOffsetX, graphic.PostionOffsetY});
    }
    _picture->SetGrey(isReached ? 0 : 1);
}
