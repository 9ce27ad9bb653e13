/*
 * Shows one slot of a rotating store and sells what is in it. Init may be called repeatedly on the
 * same card: it stores the item, its price and its store, from which Query finds the slot's
 * settings, and then sets the button, lock, reward card, hero progress and badge. A tap on the
 * button goes through affording and a confirmation to PurchaseItem, which buys and then raises
 * OnAnswered. The button stays off after that until Init runs again.
 */
#include "store/shop/RotatingStoreItemCard.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterProgress.h"
#include "characters/roster/Affording.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/store/StoreUtility.h"
#include "model/units/UnitData.h"
#include "rewards/CharacterRewardCard.h"
#include "rewards/RewardUtility.h"
#include "store/shop/StoreItems.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/IfThere.h"

FIELDS(RotatingStoreItemCard, _itemCardParent, _purchasedParent, _purchaseButton, _badge, _lock, _characterProgressGroup,
       _newCharacterGroup, _shardBar, _shardBarGroup, _shardAmount, _stars, _characterName)

void RotatingStoreItemCard::OnCreated() {
    _purchaseButton->OnClick.AddListener(this, &RotatingStoreItemCard::OnPurchase);
    if (_lock)
        _lock->OnClick.AddListener(this, &RotatingStoreItemCard::OnLock);
}

// Depends on the store type, item and event id, so Init has to store them before it calls this.
const StoreItemQuery& RotatingStoreItemCard::Query() const {
    return StoreUtility::GetStoreItemQuery(PlayerAccount(), *StoreUtility::GetStoreData(_storeType, _eventId),
                                           _storeItem->ItemIndex, _eventId);
}

// A slot without a feature lock is never locked.
static bool IsLocked(const StoreItemQuery& query) {
    return query._featureLock && !ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(query._featureLock);
}

void RotatingStoreItemCard::Init(RotatingStoreType storeType, const RotatingStoreSetData* set,
                                 Shared<RotatingStoreItem> storeItem, const CostData& cost, const std::string& eventId) {
    // Has to be worked out before _storeItem is replaced below, or the new item would be compared
    // with itself. A card is reused only for loot of the same type.
    const bool needsOtherCard = !_rewardCard || _storeItem->Item._lootType != storeItem->Item._lootType;
    _cost = cost;
    _storeType = storeType;
    // The parameter is empty after the move; from here on only the member may be read.
    _storeItem = std::move(storeItem);
    _eventId = eventId;

    const StoreItemQuery& query = Query();
    const bool isLocked = IsLocked(query), isForSale = !_storeItem->Purchased && !isLocked;
    _purchaseButton->SetCost(cost);
    _purchaseButton->SetInteractable(isForSale);
    _purchasedParent->SetActive(_storeItem->Purchased);
    IfThere::Show(_lock, isLocked);
    if (needsOtherCard) {
        _itemCardParent->DestroyChildren();  // a copied slot has that of its model
        _rewardCard =
            RewardUtility::GetRewardCard(_storeItem->Item, _itemCardParent.Get(), AspectRatioFitterType::AspectRatioFitter);
    } else
        _rewardCard->Initialize(_storeItem->Item, nullptr);

    auto* unit = dynamic_cast<UnitData*>(_storeItem->Item._data.Data());
    // Progress needs both a rotating set and an item that is a unit; otherwise the group is
    // hidden, which also clears it from a reused card.
    IfThere::Show(_characterProgressGroup, set && unit);
    if (set && unit)
        ShowCharacterProgress(unit, query);
    // The badge would mislead on a slot that is sold or locked, so usefulness is asked only for
    // what can be bought.
    _badge->SetActive(isForSale && CanUse());
}

void RotatingStoreItemCard::ShowCharacterProgress(UnitData* unit, const StoreItemQuery& query) {
    const auto& ranges = query.ShardAmounts.ShardAmounts;
    // The card shows the widest span of all the chances: ranges of 5 to 10 and 20 to 30 appear as
    // 5 to 30. Without ranges it keeps what Init gave it.
    if (auto* card = dynamic_cast<CharacterRewardCard*>(_rewardCard.Get()); card && !ranges.empty())
        card->Initialize(unit, std::ranges::min_element(ranges, {}, &ShardAmountChanceSet::ShardMin)->ShardMin,
                         std::ranges::max_element(ranges, {}, &ShardAmountChanceSet::ShardMax)->ShardMax, false);
    if (!_characterProgressGroup)
        return;
    const auto character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(unit->_guid, true);
    // A hero not yet owned is shown at the tier he would start with and with no shards.
    const int tier = character ? character->CurrentTier : unit->_startingTier, shards = character ? character->ShardProgress : 0;
    _newCharacterGroup->SetActive(!character);
    _shardBarGroup->SetActive(character != nullptr);
    _characterName->SetText(unit->_name);
    _shardAmount->SetText(CharacterProgress::ShardText(shards, tier));
    _shardBar->SetValue(CharacterProgress::ShardShare(shards, tier));
    IfThere::ShowFirst(_stars, tier);
}

/// Would one of the player's heroes be better for it, as he is now?
bool RotatingStoreItemCard::CanUse() const {
    StaticData* item = _storeItem->Item._data.Data();
    auto* material = dynamic_cast<CraftItemData*>(item);
    auto* gear = dynamic_cast<EquipmentData*>(item);
    // Anything but material or gear gets no badge. One hero who can use it is enough, and the
    // search stops at him.
    return (material || gear) && std::ranges::any_of(PlayerAccount().UnlockedCharacters(), [&](auto& hero) {
               bool isNeededNow = false;
               // Being usable is not enough for material: the hero must also need it now.
               if (material)
                   return ClientCharacterUtility::CanUseCraftItem(hero.get(), material, &isNeededNow) && isNeededNow;
               // Gear must be the very next piece for its slot, once the generic item has been
               // resolved for this hero, and he must be able to wear it already.
               const EquipmentData* next = CharacterUtils::GetNextBestEquipment(hero.get(), gear->_equipmentSlotType);
               return next && next == CharacterUtils::GetEquipmentForGeneric(hero.get(), gear) &&
                      CharacterUtils::CanEquip(hero.get(), gear, false, false);
           });
}

void RotatingStoreItemCard::OnLock() {
    if (const FeatureUnlockData* lock = Query()._featureLock)
        MessageBoxPanel::ShowMessageBox("Locked", Format("This slot is locked until {0} is earned.", lock->_name));
}

static bool IsOfCharacter(const LootData& loot) {
    return loot._lootType == LootType::Character || loot._lootType == LootType::CharacterShards;
}

static Shared<Character> OwnedCharacter(const LootData& loot) {
    return ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(loot._data._guid, true);
}

void RotatingStoreItemCard::OnPurchase() {
    // Without the means, the purchase ends here and no confirmation is shown.
    if (!AffordsOrOffers(_cost))
        return;
    // The answer comes later, when the card may be gone or set to another item. The reference is
    // therefore checked, and item and price are those of the moment of the tap.
    auto purchase = [card = Ref<RotatingStoreItemCard>(this), item = _storeItem, price = _cost] {
        if (card)
            Start(card->PurchaseItem(item, price));
    };
    // For a hero not yet owned, this notice takes the place of the usual confirmation of the
    // price.
    if (IsOfCharacter(_storeItem->Item) && !OwnedCharacter(_storeItem->Item))
        ConfirmYesNoPanel::ShowConfirmPanel(
            "Notice",
            "You have not yet unlocked this Guild Member via a Recruit Scroll. Any Shards purchased will remain on your account "
            "and applied to the Guild Member once they've been unlocked. Proceed?",
            purchase);
    else
        ConfirmGemSpendPanel::Show(_cost, purchase);
}

Task<> RotatingStoreItemCard::PurchaseItem(Shared<RotatingStoreItem> item, CostData price) {
    // Looked up again after the confirmation; null for loot that is no hero's and for heroes not
    // owned, neither of which can be at the top tier.
    const auto character = IsOfCharacter(item->Item) ? OwnedCharacter(item->Item) : nullptr;
    // Only a price in the extra shard currency is refused for a hero at the top tier; with other
    // currencies the purchase goes on.
    if (character && CharacterUtils::MaxTier(character.get()) &&
        price._currency._guid == Records().Globals()->_extraShardCurrency._guid) {
        MessageBoxPanel::ShowMessageBox("Maxed Character",
                                        "This character is already at the max tier. You cannot purchase more shards for this "
                                        "character in the Overflow Shop.");
        co_return;
    }
    _purchaseButton->SetInteractable(false);  // until it is set up again
    // The result is not looked at, so OnAnswered follows a refusal as well as a success, and its
    // listeners must not take it for a sale.
    co_await StoreItems::Buy(_storeType, item, price, _eventId);
    OnAnswered.Invoke();
}
