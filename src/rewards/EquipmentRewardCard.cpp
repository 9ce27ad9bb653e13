/*
 * Adds the icon of one definite piece to what GearRewardCard already shows.
 */
#include "rewards/EquipmentRewardCard.h"
#include "characters/cards/EquipmentIcon.h"
#include "model/characters/EquipmentData.h"

FIELDS(EquipmentRewardCard, _rewardIcon)

void EquipmentRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    GearRewardCard::Initialize(lootItem, std::move(deepLink));
    auto* piece = dynamic_cast<EquipmentData*>(lootItem._data.Data());
    // Loot that is no piece of gear still sets the icon, with a null piece and the head slot.
    _rewardIcon->Init(piece, piece ? piece->_equipmentSlotType : EquipmentSlotType::Head, nullptr, false, false, false);
}
