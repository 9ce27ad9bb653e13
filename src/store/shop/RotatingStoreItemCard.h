#pragma once
#include "engine/canvas/Controls.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/store/RotatingStoreData.h"

class QLVPurchaseButton;
class RewardCard;
struct RotatingStoreSetData;
struct StoreItemQuery;
struct UnitData;

/// One slot of a rotating store.
class RotatingStoreItemCard : public Component {
    OBJECT(RotatingStoreItemCard, Component)
public:
    Signal<> OnAnswered;  // what came of a purchase, be it nothing

    /// `set`: of the shard shop, which shows how far the player is with each hero.
    void Init(RotatingStoreType storeType, const RotatingStoreSetData* set, Shared<RotatingStoreItem> storeItem,
              const CostData& cost, const std::string& eventId);

protected:
    void OnCreated() override;

private:
    const StoreItemQuery& Query() const;
    void ShowCharacterProgress(UnitData* unit, const StoreItemQuery& query);
    bool CanUse() const;
    void OnLock();
    void OnPurchase();
    Task<> PurchaseItem(Shared<RotatingStoreItem> item, CostData price);

    Ref<Object> _itemCardParent, _purchasedParent, _badge;
    Ref<QLVPurchaseButton> _purchaseButton;
    Optional<Button> _lock;
    Optional<Object> _characterProgressGroup, _newCharacterGroup, _shardBarGroup;
    Optional<Slider> _shardBar;
    Optional<Text> _shardAmount, _characterName;
    std::vector<Ref<Object>> _stars;

    RotatingStoreType _storeType = RotatingStoreType::ItemShop;
    Shared<RotatingStoreItem> _storeItem;
    CostData _cost;
    std::string _eventId;
    Ref<RewardCard> _rewardCard;
};
