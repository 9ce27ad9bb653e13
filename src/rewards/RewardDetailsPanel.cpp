/*
 * Fills one panel with either a scrolling list of reward cards or a splash picture. The Initialize
 * forms all go through Begin, which resets what they share, and the two list forms then gather
 * loot for RedrawList. RedrawList keeps its rows between calls and lets ShowIn fill them; the
 * second window takes the same path with a row pool of its own. _showAmounts has to be set before
 * a redraw, because ShowIn reads it for both lists.
 */
#include "rewards/RewardDetailsPanel.h"
#include "account/PlayerAccount.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardUtility.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/CloseBy.h"
#include "ui/IfThere.h"

FIELDS(RewardDetailsPanel, _listItemParent, _itemGroup, _splashImageGroup, _extraLootContentObject, _extraLootContent, _listItem,
       _closeButtons, _additionalInfoBtn, _extraLootBackButton, _splashImage, _rewardDetailsTitle, _extraLootWindowTitle)

void RewardDetailsPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _additionalInfoBtn->OnClick.AddListener(this, &RewardDetailsPanel::OnAdditionalInfo);
    _extraLootBackButton->OnClick.AddListener(this, &RewardDetailsPanel::CloseExtraLootContentWindow);
}

void RewardDetailsPanel::Begin(bool asList, std::string additionalInfo) {
    CloseExtraLootContentWindow();  // or an earlier box would hide what was asked for
    _itemGroup->SetActive(asList);
    _splashImageGroup->SetActive(!asList);
    _additionalInfo = std::move(additionalInfo);
    _additionalInfoBtn->SetActive(!_additionalInfo.empty());
}

void RewardDetailsPanel::Initialize(const LootBoxData* lootbox, std::string additionalInfo, bool showAmounts,
                                    bool ignoreDuplicates, bool extractLootbox, std::string windowTitle) {
    Begin(true, std::move(additionalInfo));
    IfThere::SetText(_rewardDetailsTitle, std::move(windowTitle));
    _showAmounts = showAmounts;
    bool asBonus = false;
    std::vector<LootData> loot = LootUtility::AllPossibleLoot(lootbox, ignoreDuplicates, extractLootbox);
    std::ranges::move(LootUtility::AllPossibleEventLoot(lootbox, PlayerAccount(), Records(), &asBonus, true, false),
                      std::back_inserter(loot));
    std::erase_if(loot, [](const LootData& entry) { return entry._allianceGift; });
    RedrawList(loot, _list, *_listItemParent);
}

void RewardDetailsPanel::Initialize(int minEquipmentTier, int maxEquipmentTier) {
    Begin(true, {});
    _showAmounts = false;
    std::vector<EquipmentData*> gear = AllRecords<EquipmentData>();
    // Sorts by tier, then category, then slot; being stable, it leaves pieces that agree in all
    // three in record order.
    std::ranges::stable_sort(gear, {}, [](const EquipmentData* piece) {
        return std::tuple(piece->_equipmentTier, piece->_genericCategoryType, piece->_equipmentSlotType);
    });
    std::vector<LootData> loot;
    // Both ends count: a range of 3 to 5 takes tiers 3, 4 and 5.
    for (EquipmentData* piece : gear)
        if (piece->_isGeneric && piece->_equipmentTier >= minEquipmentTier && piece->_equipmentTier <= maxEquipmentTier)
            loot.emplace_back(LootType::Equipment, 1, piece);
    RedrawList(loot, _list, *_listItemParent);
}

void RewardDetailsPanel::Initialize(const AssetReference& splashImage, std::string additionalInfo) {
    Begin(false, std::move(additionalInfo));
    _splashImage->SetActive(splashImage.HasPath());
    _splashImage->SetSprite(splashImage);
    // Read after SetSprite so that it measures the new picture. A size of 1024 by 512 gives a
    // ratio of 2; a height of zero can't be divided by, so it falls back to a square.
    const Vec2 size = _splashImage->PictureSize();
    _splashImage->Layout().Ratio = size.y > 0 ? size.x / size.y : 1;
}

void RewardDetailsPanel::OpenExtraLootContentWindow(const LootBoxData* lootBox) {
    _extraLootWindowTitle->SetText(lootBox->_name);
    RedrawList(LootUtility::AllPossibleLoot(lootBox, false, false), _extraLootList, *_extraLootContent);
    _extraLootContentObject->SetActive(true);
}

void RewardDetailsPanel::OnAdditionalInfo() {
    if (!_additionalInfo.empty())
        DetailsHelpPanel::ShowHelpBox("More Info", _additionalInfo);
}

void RewardDetailsPanel::RedrawList(const std::vector<LootData>& loot, std::vector<InventoryListItem>& rows, Object& parent) {
    // The pool grows but doesn't shrink: after five entries, a list of three fills rows 0 to 2 and
    // switches rows 3 and 4 off. The size test comes first in the loop's condition, so loot[i]
    // isn't read past the end.
    while (rows.size() < loot.size())
        rows.push_back({_listItem.Instantiate(&parent), nullptr});
    for (size_t i = 0; i < rows.size(); i++)
        rows[i].ListItem->SetActive(i < loot.size() && ShowIn(rows[i], loot[i]));
    if (auto* scroll = parent.GetInParents<Scroll>())
        scroll->SetPosition(0);
}

bool RewardDetailsPanel::ShowIn(InventoryListItem& row, const LootData& loot) {
    // Returning here leaves the row's old card in place for a later redraw; the caller hides the
    // row.
    if (RewardUtility::IsHidden(loot) || (loot._lootType == LootType::AllianceCurrency && !_accountManager->IsInAlliance()))
        return false;
    // A card of the same type can be filled again. Another type may need a different kind of card,
    // so the old children go before the new one is made.
    if (row.RewardCard && row.RewardCard->Loot()._lootType == loot._lootType)
        row.RewardCard->Initialize(loot, nullptr);
    else {
        row.ListItem->Owner().DestroyChildren();
        row.RewardCard = RewardUtility::GetRewardCard(loot, &row.ListItem->Owner(), AspectRatioFitterType::AspectRatioFitter);
    }
    // The null stays in the row, so the next redraw tries to make a card again.
    if (!row.RewardCard)
        return false;
    row.RewardCard->ShowAmount(_showAmounts);
    row.RewardCard->ShowName(true);
    return true;
}
