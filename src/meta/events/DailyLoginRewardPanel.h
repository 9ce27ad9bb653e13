#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

class ClaimRewardItem;
struct ScheduledEventData;

/// The calendar of a month. Whoever closes it takes the gift of the day along.
class DailyLoginRewardPanel : public Panel {
    OBJECT(DailyLoginRewardPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Initialize(const ScheduledEventData* eventData);
    void OnClaim(double dateToClaim) { Start(Claim(dateToClaim, false)); }
    void OnCloseButton();

protected:
    void OnFrame() override;

private:
    void OnAccountUpdated();
    void Draw();
    Task<> Claim(double dateToClaim, bool closeAfterwards);

    Ref<Button> _closeButton;
    Ref<Text> _timerText;
    std::vector<Ref<ClaimRewardItem>> _rewardItems;

    const ScheduledEventData* _eventData = nullptr;
    bool _networkCallBusy = false;
    std::optional<double> _dateToClaimOnClose;
};
