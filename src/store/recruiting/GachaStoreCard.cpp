/*
 * Fills a recruit bundle's card with how much the player owns of its price, when the bundle can be
 * had again and which heroes may come out of it. A card is pooled, so OnRetrievedFromPool clears
 * its listeners before Initialize gives it the next bundle. OnDetailsButton turns the bundle's
 * loot box into a list of heroes by rarity; for a bundle that gives nothing but a currency, it
 * lists the heroes of the bundle which that currency pays for.
 */
#include "store/recruiting/GachaStoreCard.h"
#include "account/PlayerAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/characters/CharacterClassData.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "store/recruiting/PullCurrency.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/IfThere.h"

FIELDS(GachaStoreCard, _ownedGroup, _ownedText)

void GachaStoreCard::OnRetrievedFromPool() {
    StoreCard::OnRetrievedFromPool();
    // Listeners from the card's last use would otherwise hear of the new bundle, so whoever takes
    // a card must subscribe after this.
    OnBundleExpired = {};
    OnPurchase = {};
}

void GachaStoreCard::Initialize(StoreEntryData* storeEntry) {
    StoreCard::Initialize(storeEntry);
    IfThere::Show(_ownedGroup, storeEntry->_allowMultiPurchase);
    if (!storeEntry->_allowMultiPurchase)
        return;
    int owned = 0;
    // Called only for the amount owned, which it writes to its last argument; whether that is
    // enough is not looked at here.
    CostUtility::CanAfford(PlayerAccount(), storeEntry->_cost, &owned);
    PurchaseButton->SetCostText("Claim");
    IfThere::SetText(_ownedText, Format("Own: {0:N0}", owned));
}

/// What costs an energy can be had again when that is full.
std::optional<DateTime> GachaStoreCard::CountsDownTo() const {
    const UserEnergy* energy = PlayerAccount().Energies->UserEnergies.Find(StoreEntry()->_cost._energy._guid);
    // A price that is not one of the player's energies leaves the countdown to the base class.
    if (!energy)
        return StoreCard::CountsDownTo();
    const DateTime full = UnixTimeUtility::FromUnixTime(EnergyUtils::FullEnergyTime(*energy, PlayerAccount()));
    // An energy that is full already gives no countdown at all.
    return UnixTimeUtility::NowDateTime() < full ? std::optional(full) : std::nullopt;
}

/// Whoever buys scrolls wants to know who comes for them: the bundle of the same group that they pay for.
static const StoreEntryData* FindLinkedStoreEntryData(const StoreEntryData* source, const std::vector<LootData>& loot) {
    // Only groups that contain the source bundle are searched, and the first entry with the right
    // price wins, in the order of tabs, groups and entries.
    const CurrencyData* pullCurrency = PullCurrencyOf(loot);
    for (const StoreCatalogData* catalog : Records().Get<StoreGlobalsData>()->_gachaStoreTabs)
        if (catalog)
            for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
                if (std::ranges::count(group._storeEntries, source, &StoreEntryDataReference::Data))
                    for (const StoreEntryData* entry : group._storeEntries)
                        if (entry && entry->_cost._currency.Data() == pullCurrency)
                            return entry;
    return nullptr;
}

static std::vector<const UnitData*> GetUnitsandLootFromLootBox(const StoreEntryData* entry) {
    std::vector<LootData> loot = LootUtility::AllPossibleLoot(entry->_lootBox, false, true);
    // Exactly one possible loot, and that a currency, marks a bundle of scrolls. If no linked
    // bundle is found, the loot stays as it is and yields no heroes.
    if (loot.size() == 1 && loot.front()._lootType == LootType::Currency)
        if (const StoreEntryData* linked = FindLinkedStoreEntryData(entry, loot))
            loot = LootUtility::AllPossibleLoot(linked->_lootBox, false, true);
    std::vector<const UnitData*> units;
    // A hero may be in the loot several times: A, B, A gives A and B.
    for (const LootData& one : loot)
        if (auto* unit = dynamic_cast<const UnitData*>(one._data.Data()); unit && std::ranges::count(units, unit) == 0)
            units.push_back(unit);
    // Sorted once here, so that the names under each rarity below come out in order too.
    std::ranges::stable_sort(units, {}, &UnitData::_name);
    return units;
}

void GachaStoreCard::OnDetailsButton() {
    std::string text = StoreEntry()->_additionalInfo + "\n\n<b>Potential Characters:</b>\n\n";
    const std::vector<const UnitData*> units = GetUnitsandLootFromLootBox(StoreEntry());
    // The rarity belongs to the unit's class, so a unit without a character class appears under no
    // heading. A heading is written even if nobody follows it.
    for (auto [rarity, name] : {std::pair(CharacterRarity::Rare, "Rare"),
                                {CharacterRarity::Uncommon, "Uncommon"},
                                {CharacterRarity::Common, "Common"}}) {
        text += Format("<u>{0} Characters</u>\n", name);
        for (const UnitData* unit : units)
            if (auto* kind = dynamic_cast<const CharacterClassData*>(unit->_class.Data());
                kind && kind->_characterRarity == rarity)
                text += unit->_name + "\n";
        text += "\n";
    }
    DetailsHelpPanel::ShowHelpBox("More Info", text);
}
