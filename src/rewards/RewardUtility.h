#pragma once
#include "rewards/RewardCard.h"

/// How a card takes its size from its parent: not at all, as large as fits in, or as high as a row.
enum class AspectRatioFitterType { None, AspectRatioFitter, ListAspectRatioFitter };

/// Which loot is shown, and by which card.
namespace RewardUtility {

/// Whether it is worth a panel of rewards.
bool CanDisplayReward(const LootData& loot);
bool CanDisplayReward(const std::vector<LootData>& loot);
/// Its record says that it gets no card.
bool IsHidden(const LootData& loot);

/// A new card under `parent` that shows the loot. Nothing for loot that is hidden or has no kind of card.
RewardCard* GetRewardCard(const LootData& lootItem, Object* parent,
                          AspectRatioFitterType aspectRatioFitter = AspectRatioFitterType::None, bool useSmallVariant = false);
/// The one large card of a screen that sells it, made at the first call and filled anew at the next. Nothing if it gets no card.
RewardCard* ShowWare(Ref<RewardCard>& card, const LootData& ware, Object* parent);

}  // namespace RewardUtility
