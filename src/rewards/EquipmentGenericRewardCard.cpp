/*
 * Shows gear that is known only by its range of tiers, with the tiers in Roman numerals and the
 * colours of the highest. GearRewardCard sets the amount first, and this class then adds the name,
 * the colours and the raid background.
 */
#include "rewards/EquipmentGenericRewardCard.h"
#include "characters/cards/EquipmentIcon.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(EquipmentGenericRewardCard, _iconBackground, _raidTierBackground, _frame, _equipmentTier)

void EquipmentGenericRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    GearRewardCard::Initialize(lootItem, std::move(deepLink));
    const int least = lootItem._gearTierMin, most = lootItem._gearTierMax;
    const Color color = Records().Get<EquipmentGlobalsData>()->TierColor(most);
    // Tiers 2 to 3 read "II - III", while a range with equal ends, such as 3 to 3, reads just
    // "III".
    _equipmentTier->SetText(UIUtility::ToRoman(least) + (least == most ? "" : " - " + UIUtility::ToRoman(most)));
    IfThere::SetText(_itemName, "Gear");
    IfThere::SetColor(_frame, color);
    _iconBackground->SetColor(color);
    _raidTierBackground->SetActive(EquipmentIcon::IsRaidTier(most));
}

bool EquipmentGenericRewardCard::Initialize(const LootBoxData* lootBox, LootType type, const StaticData* item) {
    return InitializeWithRange(lootBox, type, item, true, _rewardAmount);
}
