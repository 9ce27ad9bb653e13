/*
 * Lists where a character can be bought, one row for each offer. Init with a unit fills the reward
 * card, clears the old rows, and lets ListShops and ListBundles add theirs to the same container.
 * Whether that container is empty afterwards decides if the note about no locations shows. The
 * rows come in the order in which stores and catalogs are walked; nothing sorts them.
 */
#include "item_sources/CharacterDeepLinkPopupPanel.h"
#include "account/PlayerAccount.h"
#include "item_sources/ItemShopDeepLinkItem.h"
#include "item_sources/StoreBundleDeepLinkItem.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/units/UnitData.h"
#include "rewards/CharacterRewardCard.h"
#include "store/shop/StoreItems.h"
#include "ui/CloseBy.h"

FIELDS(CharacterDeepLinkPopupPanel, _closeButton, _tapOutsideButton, _shopRow, _bundleRow, _linkContent, _noLocations,
       _rewardCard)

static bool IsOf(const UnitData& unit, const LootData& loot) {
    // The type is checked too, so that loot of another kind with the same id doesn't count.
    return loot._lootType == LootType::Character && loot._data._guid == unit._guid;
}

void CharacterDeepLinkPopupPanel::Init() {
    Panel::Init();
    CloseBy({_closeButton, _tapOutsideButton}, this);
}

void CharacterDeepLinkPopupPanel::OnOpen() {
    Panel::OnOpen();
    // Rows from the last opening would otherwise stay until the unit is set.
    _linkContent->DestroyChildren();
}

void CharacterDeepLinkPopupPanel::Init(UnitData* unitData, Shared<DeepLinkReward> deeplink) {
    if (!unitData)
        return Close(true);
    // The amount of 0 is a filler, which ShowAmount(false) hides below.
    _rewardCard->Initialize(LootData(LootType::Character, 0, unitData), std::move(deeplink));
    _rewardCard->AllowTap(false);
    _rewardCard->ShowAmount(false);
    // Needed besides OnOpen, for a second call on an open panel would add its rows to the first
    // ones.
    _linkContent->DestroyChildren();
    ListShops(*unitData);
    ListBundles(*unitData);
    // Has to follow both lists, since it counts what they added.
    _noLocations->SetActive(_linkContent->Children().empty());
}

void CharacterDeepLinkPopupPanel::ListShops(const UnitData& unit) {
    const Shared<Character> character = _accountManager->GetCharacterByUnitID(unit._guid, true);
    // Adds a row for each matching item that isn't purchased yet. Regular stores pass no event id;
    // an event's store is found by it.
    auto list = [&](RotatingStoreType storeType, const std::string& eventId = {}) {
        for (const Shared<RotatingStoreItem>& item : StoreItems::In(*StoreUtility::GetStoreData(storeType, eventId), eventId))
            if (!item->Purchased && IsOf(unit, item->Item))
                _shopRow.Instantiate(_linkContent.Get())->Init(character.get(), storeType, item, eventId);
    };
    using enum RotatingStoreType;
    // The alliance's shop is skipped for a player without an alliance.
    for (RotatingStoreType storeType : {ItemShop, ExtraShardShop, AllianceShop, PvPArenaShop})
        if (storeType != AllianceShop || _accountManager->IsInAlliance())
            list(storeType);
    for (const Shared<UserEvent>& active : PlayerAccount().EventInfo->ActiveEvents)
        if (Records().Get<ScheduledEventData>(active->EventId, true))
            list(Event, active->EventId);
}

void CharacterDeepLinkPopupPanel::ListBundles(const UnitData& unit) {
    // The cheap checks come first, so the loot of a box is only unfolded for an entry that exists
    // and can be bought now.
    auto sellsHim = [&](const StoreEntryData* entry) {
        return entry && StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true) &&
               std::ranges::any_of(LootUtility::AllPossibleLoot(entry->_lootBox, false, false),
                                   [&](const LootData& loot) { return IsOf(unit, loot); });
    };
    for (const StoreCatalogData* catalog : Records().Get<StoreGlobalsData>()->_specialsStoreTabs)
        for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
            for (const StoreEntryData* entry : group._storeEntries)
                if (sellsHim(entry))
                    _bundleRow.Instantiate(_linkContent.Get())->Init(catalog, entry);
}
