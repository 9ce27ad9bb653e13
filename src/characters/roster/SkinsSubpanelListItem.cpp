/*
 * Fills one row of a list of skins from a character, a skin's record and the player's account, and
 * passes the player's clicks on. OnCreated ties the controls to the row's signals, and Init then
 * decides which groups of controls are visible; it sets them all anew, so it can run again with
 * other data. The row changes nothing in the account: it hands itself to whoever listens, who
 * finds the skin through Data().
 */
#include "characters/roster/SkinsSubpanelListItem.h"
#include "account/PlayerAccount.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/SkinsUtility.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/units/UnitData.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"

FIELDS(SkinsSubpanelListItem, _purchaseGroup, _lockedGroup, _storeDeepLinkGroup, _achievementGroup, _unlockedGroup,
       _unlockedCurrentButton, _purchaseButton, _storeDeeplinkButton, _achievementClaimButton, _unlockedEquipButton,
       _achievementProgress, _achievementProgressText, _rarityText, _nameText, _selectedToggle, _icon, _rarityFrame, _commonColor,
       _uncommonColor, _rareColor, _epicColor, _legendaryColor)

void SkinsSubpanelListItem::OnCreated() {
    // Turning off goes unreported, so a listener hears of the row that gains the selection and not
    // of the one that loses it.
    _selectedToggle->OnValueChanged.AddListener(this, [this](bool isOn) {
        if (isOn)
            OnSelected.Invoke(this);
    });
    _unlockedEquipButton->OnClick.AddListener(this, [this] { OnEquip.Invoke(this); });
    _achievementClaimButton->OnClick.AddListener(this, [this] { OnUnlock.Invoke(this); });
    _purchaseButton->OnClick.AddListener(this, [this] { OnPurchase.Invoke(this); });
    _storeDeeplinkButton->OnClick.AddListener(this, [] { Screens::StoreSpecials(); });
    _storeDeeplinkButton->SetActive(Screens::StoreSpecials.IsBuilt());
}

void SkinsSubpanelListItem::Init(const Character& character, const SkinData* skinData, bool TurnOffPurchase) {
    // Has to come before ShowRarity, which reads the rarity from here.
    _data = skinData;
    _nameText->SetText(skinData->_name);
    _icon->SetSprite(skinData->_iconAsset);
    ShowRarity();

    const UnitData& unit = *CharacterUtils::GetUnitData(&character);
    const bool unlocked = SkinsUtility::IsSkinUnlocked(PlayerAccount(), skinData);
    const bool worn = skinData == CharacterUtils::GetCurrentEquippedSkin(&character);
    _unlockedGroup->SetActive(unlocked);
    _unlockedEquipButton->SetActive(!worn);
    _unlockedEquipButton->SetInteractable(!TurnOffPurchase);
    _unlockedCurrentButton->SetActive(worn);

    // With TurnOffPurchase set, none of the four groups for a skin still to be had is shown. The
    // locked group is what remains: a skin that isn't the loyalty skin, isn't sold and is in no
    // bundle.
    const bool offered = !unlocked && !TurnOffPurchase, earned = skinData == unit._loyaltySkin.Data();
    const bool sold = SkinsUtility::IsSold(skinData, &unit);
    // The search through the store comes last in the chain, so it runs only for a skin that
    // nothing before it has settled.
    const bool bundled = offered && !earned && !sold && IsInStoreBundle(skinData);
    _achievementGroup->SetActive(offered && earned);
    _purchaseGroup->SetActive(offered && sold);
    _storeDeepLinkGroup->SetActive(bundled);
    _lockedGroup->SetActive(offered && !earned && !sold && !bundled);
    _purchaseButton->SetCost(skinData->_cost);
    ShowHearts(character, unit);
}

void SkinsSubpanelListItem::ShowRarity() {
    auto show = [this](const char* name, const Color& color) {
        _rarityText->SetText(name);
        _rarityText->SetColor(color);
        _rarityFrame->SetColor(color);
    };
    switch (_data->_rarity) {
    case SkinRarity::Uncommon: return show("Uncommon", _uncommonColor);
    case SkinRarity::Rare: return show("Rare", _rareColor);
    case SkinRarity::Epic: return show("Epic", _epicColor);
    case SkinRarity::Legendary: return show("Legendary", _legendaryColor);
    // Common lands here together with any rarity that has no case of its own.
    default: return show("Common", _commonColor);
    }
}

void SkinsSubpanelListItem::ShowHearts(const Character& character, const UnitData& unit) {
    const int hearts = CharacterUtils::GetTotalHearts(&character, PlayerAccount());
    // The goal is the number of heart achievements in the unit's list. With an empty list 0 hearts
    // are enough, and the claim button shows at once.
    const int needed = int(unit._heartAchievements.list.size());
    _achievementClaimButton->SetActive(hearts >= needed);
    _achievementProgress->SetActive(hearts < needed);
    _achievementProgressText->SetActive(hearts < needed);
    // The floor of 1 avoids dividing by zero for a unit without heart achievements. 3 hearts of 12
    // fill a quarter.
    _achievementProgress->SetValue(float(hearts) / float(std::max(needed, 1)));
    _achievementProgressText->SetText(Format("{0} / {1}", hearts, needed));
}

// When the toggle is off, switching it on lets the listener from OnCreated do the telling;
// invoking the signal here as well would tell of it twice.
void SkinsSubpanelListItem::SetSelected() { _selectedToggle->IsOn() ? OnSelected.Invoke(this) : _selectedToggle->SetIsOn(true); }

bool SkinsSubpanelListItem::IsInStoreBundle(const SkinData* skinData) {
    for (const StoreCatalogData* catalog : Records().Get<StoreGlobalsData>()->_specialsStoreTabs)
        for (const StoreEntryData* entry : StoreUtility::GetAvailableStoreEntriesForCatalog(catalog, &PlayerAccount()))
            if (auto loot = LootUtility::GetBestLootOfType(entry->_lootBox, LootType::Skin, skinData, false);
                loot && loot->_amount >= 1 && loot->_data.Data() == skinData)
                return true;
    return false;
}
