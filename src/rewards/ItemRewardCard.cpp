/*
 * Draws loot as an icon, colours by rarity and an amount, and on request the progress towards a
 * recipe. Initialize stores the loot through the base class, and the other methods read it from
 * there, so it has to run before ShowFarmProgress. The icon and the rarity are both found by
 * testing the actual type of the loot's data, with a default where nothing fits. Initialize also
 * hides the farm progress, which a later ShowFarmProgress may turn on again.
 */
#include "rewards/ItemRewardCard.h"
#include "account/PlayerAccount.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserInventory.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/ModData.h"
#include "model/characters/PetData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootUtility.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/IfThere.h"

FIELDS(ItemRewardCard, _rewardIcons, _mainRarityColored, _secondaryRarityColored, _rewardAmount, _farmProgressText, _outline,
       _shineyBg, _premiumFrame, _farmProgressParent, _altarInventoryMaxXPOverlay, _farmProgressSlider, _defaultIcon,
       _attachCounterPrefix)

static AssetReference IconOf(const LootData& loot) {
    // Both kinds of experience take their icon from the globals by loot type alone, so they are
    // settled before the data is looked at.
    if (loot._lootType == LootType::TrainingXP)
        return Records().Globals()->_globalAssetsData->_trainingXPIconAsset;
    if (loot._lootType == LootType::AllianceXP)
        return Records().Globals()->_globalAssetsData->_allianceXPIconAsset;
    const StaticData* data = loot._data.Data();
    if (auto* item = dynamic_cast<const IItemData*>(data))
        return item->IconAsset();
    if (auto* portrait = dynamic_cast<const ProfilePortraitData*>(data))
        return portrait->_iconAsset;
    if (auto* title = dynamic_cast<const ProfileTitleData*>(data))
        return title->_frameAsset;
    auto* pet = dynamic_cast<const PetData*>(data);
    // Data of no known type gives an empty reference, which Initialize replaces with the default
    // icon.
    return pet ? pet->_icon : AssetReference();
}

void ItemRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    RewardCard::Initialize(lootItem, std::move(deepLink));
    const AssetReference icon = IconOf(_lootItem);
    for (const Ref<Image>& image : _rewardIcons)
        image->SetSprite(icon.HasPath() ? icon : _defaultIcon);
    OverwriteAmountShown(_lootItem._amount);
    ShowRarity();
    IfThere::Show(_farmProgressParent, false);
}

bool ItemRewardCard::Initialize(const LootBoxData* lootBox, LootType type, const StaticData* item) {
    return InitializeWithRange(lootBox, type, item, false, _rewardAmount);
}

void ItemRewardCard::ShowRarity() {
    const StaticData* data = _lootItem._data.Data();
    // Stays empty for loot that is neither a box with a rarity nor a material, and is passed on
    // empty so that a reused card is not left with the choice made for its last loot.
    std::optional<Color> color;
    bool shiny = false;
    if (auto* box = dynamic_cast<const LootBoxData*>(data)) {
        if (const LootRarityData* rarity = LootUtility::GetLootRarityData(box, Records())) {
            color = rarity->UIColor;
            shiny = rarity->UIShiney;
        }
    } else if (auto* material = dynamic_cast<const CraftItemData*>(data)) {
        // Colours are kept by gear tier, and a material's rarity tier counts for two of those:
        // rarity tier 3 takes the colour of gear tier 6.
        color = Records().Get<EquipmentGlobalsData>()->TierColor(material->_rarityTier * 2);
        shiny = material->_category == CraftItemCategory::Raid;
    }
    for (const auto* colored : {&_mainRarityColored, &_secondaryRarityColored})
        for (const Ref<Widget>& widget : *colored)
            IfThere::SetColor(widget, color);
    IfThere::SetColor(_outline, color);
    IfThere::Show(_outline, shiny);
    IfThere::Show(_shineyBg, shiny);
    auto* currency = _lootItem._lootType == LootType::Currency ? dynamic_cast<const CurrencyData*>(data) : nullptr;
    IfThere::Show(_premiumFrame, currency && currency->_usePremiumItemFrame);
}

void ItemRewardCard::ShowAmount(bool show) { IfThere::Show(_rewardAmount, show); }

void ItemRewardCard::OverwriteAmountShown(int amount) {
    // With the prefix 1 reads "x1", without it "1". Calling this after Initialize replaces the
    // amount on the card but leaves the stored loot as it was.
    IfThere::SetText(_rewardAmount, (_attachCounterPrefix ? "x" : "") + NumberText(amount, "N0"));
}

void ItemRewardCard::ShowXPMaxOverlay(bool yesShow) { IfThere::Show(_altarInventoryMaxXPOverlay, yesShow); }

void ItemRewardCard::ShowFarmProgress(const DeepLinkReward& deepLink) {
    if (!_farmProgressParent || !Shows(LootType::CraftItem, deepLink))
        return;
    auto* material = dynamic_cast<const CraftItemData*>(_lootItem._data.Data());
    int needed = 0, owned = PlayerAccount().CraftItems->Items.Get(_lootItem._data._guid);
    // The mod's recipe is asked only if there is no equipment or its recipe lacks this material,
    // so a material in both shows what the equipment needs.
    bool inRecipe = (deepLink.Equipment && deepLink.Equipment->_craftRecipe.TryGetCraftItemValue(material, needed)) ||
                    (deepLink.Mod && deepLink.Mod->_fusionRecipe.TryGetCraftItemValue(material, needed));
    // With 30 owned of 40 needed the bar is filled to 0.75 and the text reads "30/40". Without a
    // recipe the bar is full and the text is the owned count alone. Testing needed first keeps the
    // division from having a zero below it.
    _farmProgressSlider->SetFill(inRecipe && needed > 0 ? float(owned) / float(needed) : 1);
    _farmProgressText->SetText(inRecipe ? Format("{0}/{1}", owned, needed) : NumberText(owned));
    _farmProgressParent->SetActive(true);
}
