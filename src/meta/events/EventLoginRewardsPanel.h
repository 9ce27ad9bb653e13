#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

class ClaimRewardItem;
struct ScheduledEventData;

/// A calendar of gifts, one for each visit or date.
class EventLoginRewardsPanel : public Panel {
    OBJECT(EventLoginRewardsPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Initialize(const ScheduledEventData* eventData);
    void OnClaim(double dateToClaim) { Start(Claim(dateToClaim)); }
    bool AnyRewardsToClaim() const;

protected:
    void OnFrame() override;

private:
    void OnAccountUpdated();
    void Draw();
    Task<> Claim(double dateToClaim);

    std::vector<Ref<Button>> _closeButtons;
    Ref<Text> _title, _description, _timerText;
    Ref<Object> _timerGroup;
    Optional<Image> _background;
    std::vector<Ref<ClaimRewardItem>> _rewardItems;
    Ref<Scroll> _rewardList;

    const ScheduledEventData* _eventData = nullptr;
    bool _networkCallBusy = false;
    Ref<ClaimRewardItem> _scrollNextFrame;
};
