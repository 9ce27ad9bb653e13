#pragma once
#include "engine/canvas/Controls.h"

class QLVButton;
struct Alliance;
struct AllianceRaidGroupData;

/// A raid with all its difficulties, to be ridden or farmed.
class AllianceRaidCard : public Component {
    OBJECT(AllianceRaidCard, Component)
public:
    static inline bool IgnoreFarmCooldown = false;  // a developer's switch, which nothing heeds
    Signal<const AllianceRaidGroupData*> OnRaidGroupSelected, OnRaidGroupSelectedForFarm;

    void Init(const AllianceRaidGroupData* raidGroup);

protected:
    void OnCreated() override;

private:
    void UpdateVisuals();
    void OnFarmButton();

    Ref<Image> _icon;
    Ref<Text> _titleText, _descriptionText, _completedStatusText;
    Ref<QLVButton> _enterButton, _farmButton;

    const AllianceRaidGroupData* _raidGroup = nullptr;
};
