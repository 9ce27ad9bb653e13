/*
 * Lists a raid's prize tiers from the most nodes down, followed by a row for a lost raid. That
 * last row has no tier in the data, so one is put together from the raid's loss fields.
 */
#include "alliance/AllianceRiadPrizeTierDetailsPanel.h"
#include "alliance/AllianceRaidPrizeTierListItem.h"
#include "ui/CloseBy.h"
#include "ui/FillRows.h"

FIELDS(AllianceRiadPrizeTierDetailsPanel, _listItems, _closeButtons)

void AllianceRiadPrizeTierDetailsPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
}

void AllianceRiadPrizeTierDetailsPanel::Initialize(const AllianceRaidData* data) {
    // Kept as a member because the rows hold on to a pointer to their tier and read it again when
    // tapped; a local would be gone by then.
    _loss._color = data->_lossLootColor;
    _loss._iconAsset = data->_lossLootIconAsset;
    _loss._featuredLoot = data->_lossLoot;

    std::vector<const AllianceRaidPrizeTierData*> tiers;
    for (const AllianceRaidPrizeTierData& tier : data->_raidNodePrizeTiers)
        tiers.push_back(&tier);
    // Sorts pointers and not tiers, so the raid's own list keeps its order and the rows point at
    // lasting data.
    std::ranges::stable_sort(tiers, std::greater(), &AllianceRaidPrizeTierData::_maxNodes);
    tiers.push_back(&_loss);
    FillRows(_listItems, tiers, [&](AllianceRaidPrizeTierListItem& row, const AllianceRaidPrizeTierData* tier) {
        // Only the first row is forced open.
        row.Init(*tier, tier == tiers.front());
    });
}
