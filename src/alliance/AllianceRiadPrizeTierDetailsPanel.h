#pragma once
#include "model/alliance/AllianceRaidData.h"
#include "ui/Panel.h"

class AllianceRaidPrizeTierListItem;

/// What a raid pays, from the best result down to a lost one.
class AllianceRiadPrizeTierDetailsPanel : public Panel {
    OBJECT(AllianceRiadPrizeTierDetailsPanel, Panel)
public:
    void Init() override;
    /// After opening it.
    void Initialize(const AllianceRaidData* data);

private:
    std::vector<Ref<AllianceRaidPrizeTierListItem>> _listItems;
    std::vector<Ref<Button>> _closeButtons;

    AllianceRaidPrizeTierData _loss;
};
