/*
 * Shows a powerstone's icon, its rarity colour and a line about its primary stat. Initialize takes
 * the kind of stone from the loot's data, and StatTextOf decides whether a definite stone or only
 * its kind can be described. Loot that holds no such kind gets an empty icon, no colour and a
 * blank text.
 */
#include "rewards/ModRewardCard.h"
#include "account/AccountManager.h"
#include "characters/cards/ModIcon.h"
#include "model/characters/ModData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(ModRewardCard, _rewardIcons, _mainRarityColored, _text)

static std::string StatTextOf(const LootData& loot, const ModData& kind) {
    // A stone carried by the loot itself comes first, then one the account holds under the loot's
    // id. An id of 0 means there is none to look up, and if no stone is found the ranges of the
    // kind are shown.
    Shared<Mod> stone = loot._unrolledMod ? loot._unrolledModData : nullptr;
    if (!stone && loot._modId != 0)
        stone = ServiceLocator::Get<AccountManager>()->GetMod(loot._modId);
    return stone ? ModIcon::GetPrimaryStatDisplayText(*stone, kind)
                 : ModIcon::GetPrimaryStatRangesDisplayText(&kind, Records().Globals()->_combatGlobals);
}

void ModRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    RewardCard::Initialize(lootItem, std::move(deepLink));
    auto* kind = dynamic_cast<const ModData*>(lootItem._data.Data());
    const LootRarityData* rarity = kind ? LootUtility::GetLootRarityData(kind->_rarityTag, Records()) : nullptr;
    for (const Ref<Image>& image : _rewardIcons)
        image->SetSprite(kind ? kind->_iconAsset : AssetReference());
    for (const Ref<Widget>& widget : _mainRarityColored)
        IfThere::SetColor(widget, rarity ? std::optional(rarity->UIColor) : std::nullopt);
    _text->SetText(kind ? StatTextOf(lootItem, *kind) : "");
}
