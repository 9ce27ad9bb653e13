/*
 * Draws one tier of a raid's prizes as a row that may open. A tier without ranked prizes shows its
 * featured loot straight away; one with ranked prizes shows a sub-item for each while it is open.
 * Init and SetExpanded both end in ShowState, which reads the stored tier again, so the tier must
 * outlive the row's use and Init must come before the first tap.
 */
#include "alliance/AllianceRaidPrizeTierListItem.h"
#include "alliance/AllianceRaidPrizeEntrySubItem.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardUtility.h"
#include "ui/FillRows.h"

FIELDS(AllianceRaidPrizeTierListItem, _coloredImages, _raidImage, _nodesCleared, _nodesText, _rewardContainer, _icon, _button,
       _subItems, _expandedState, _collapsedState)

void AllianceRaidPrizeTierListItem::OnCreated() {
    _button->OnClick.AddListener(this, [this] { SetExpanded(!_isExpanded); });
}

static std::string NodesText(const AllianceRaidPrizeTierData& tier) {
    // Nodes 3 to 5 read "3-5", 4 to 4 reads "4", and 0 to 0 reads "Incomplete".
    if (tier._minNodes != tier._maxNodes)
        return Format("{0}-{1}", tier._minNodes, tier._maxNodes);
    return tier._minNodes != 0 ? std::to_string(tier._minNodes) : "Incomplete";
}

void AllianceRaidPrizeTierListItem::Init(const AllianceRaidPrizeTierData& data, bool forceSetExpanded) {
    _data = &data;
    _nodesCleared->SetText(NodesText(data));
    // Hidden for a tier that ends at 0 nodes, where no number stands in front of it.
    _nodesText->SetActive(data._maxNodes > 0);
    for (const Ref<Image>& image : _coloredImages)
        image->SetColor(data._color);
    _raidImage->SetActive(data._useShineyColor);
    _icon->SetSprite(data._iconAsset);

    // Emptied in either case, so that a row used again for a ranked tier doesn't keep the loot of
    // the tier before.
    _rewardContainer->DestroyChildren();
    if (data._prizeTiers.empty())
        for (const LootData& loot : LootUtility::AllPossibleLoot(data._featuredLoot, true, false))
            RewardUtility::GetRewardCard(loot, _rewardContainer.Get(), AspectRatioFitterType::ListAspectRatioFitter);
    // Can open the row but never close it: a row that the player has opened stays open when it is
    // filled again with false.
    _isExpanded |= forceSetExpanded;
    ShowState();
}

void AllianceRaidPrizeTierListItem::SetExpanded(bool enable) {
    _isExpanded = enable;
    ShowState();
}

/// Only what has several prizes can be opened.
void AllianceRaidPrizeTierListItem::ShowState() {
    const auto& prizes = _data->_prizeTiers;
    // A tier without ranked prizes shows neither state, whatever _isExpanded says.
    _expandedState->SetActive(_isExpanded && !prizes.empty());
    _collapsedState->SetActive(!_isExpanded && !prizes.empty());
    // A closed row passes an empty span, so no prize is filled in until it is opened.
    FillRows(_subItems, std::span(prizes).first(_isExpanded ? prizes.size() : 0),
             [](AllianceRaidPrizeEntrySubItem& row, const PrizeTierData& prize) { row.Init(prize); });
}
