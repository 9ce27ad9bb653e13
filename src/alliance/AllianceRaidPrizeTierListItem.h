#pragma once
#include "engine/canvas/Controls.h"

class AllianceRaidPrizeEntrySubItem;
struct AllianceRaidPrizeTierData;

/// A tier of a raid's prizes: what everybody gets, or, opened by a tap, what each rank does.
class AllianceRaidPrizeTierListItem : public Component {
    OBJECT(AllianceRaidPrizeTierListItem, Component)
public:
    /// The row goes on reading `data`.
    void Init(const AllianceRaidPrizeTierData& data, bool forceSetExpanded);
    void SetExpanded(bool enable);

protected:
    void OnCreated() override;

private:
    void ShowState();

    std::vector<Ref<Image>> _coloredImages;
    Ref<Object> _raidImage, _nodesText, _rewardContainer, _expandedState, _collapsedState;
    Ref<Text> _nodesCleared;
    Ref<Image> _icon;
    Ref<Button> _button;
    std::vector<Ref<AllianceRaidPrizeEntrySubItem>> _subItems;

    const AllianceRaidPrizeTierData* _data = nullptr;
    bool _isExpanded = false;
};
