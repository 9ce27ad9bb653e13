#pragma once
#include "ui/controls/BadgeQuery.h"
#include "ui/controls/QLVButton.h"

class Badge;
struct CampaignData;

/// One campaign to choose, with the stars won in it.
class CampaignCard : public Component {
    OBJECT(CampaignCard, Component)
public:
    Signal<CampaignCard*> OnSelected;

    void Initialise(const CampaignData* campaign, std::vector<BadgeQuery> badges);
    const CampaignData* CampaignToGoTo() const { return _campaignGoTo; }
    /// Of what lies behind the picture.
    void SetTint(const Color& tint);

private:
    void OnPressed() { OnSelected.Invoke(this); }
    void OnPressedWhileLocked();

    Ref<Image> _campaignImage;
    Ref<Widget> _campaignBackdrop;
    Ref<Text> _campaignTitle, _campaignStarsProgress;
    Ref<QLVButton> _campaignButton;
    Ref<Object> _campaignLocked, _bonus;
    Ref<Badge> _badge;
    const CampaignData* _campaignGoTo = nullptr;
};
