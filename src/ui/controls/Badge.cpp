#include "ui/controls/Badge.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/MemberName.h"
#include "model/account/UserAccount.h"
#include "services/ServiceLocator.h"
#include "ui/controls/BadgeRules.h"

FIELDS(Badge, _badgeQueries, _badgeObject, _primaryBadgeObject, _secondaryBadgeObject, _updateCadence)

void Badge::OnCreated() {
    ServiceLocator::Populate(_accountManager, _dataManager);
    if (!_accountManager)
        return;
    AccountManager& manager = *_accountManager;
    for (Signal<>* changed :
         {&manager.OnUserPrefsUpdated, &manager.CurrencyUpdated, &manager.OnFeatureUnlock, &manager.OnExpeditionsUpdated,
          &manager.OnRotatingStoreUpdated, &manager.OnCharacterEquipmentUpdated, &manager.OnCraftItemInventoryUpdated,
          &manager.OnCharacterTierUpdated, &manager.OnAchievementsUpdated})
        changed->AddListener(this, &Badge::UpdateBadge);
    manager.OnUserAccountUpdated.AddListener(this, &Badge::UpdateBadge);
    UpdateBadge();
    _lastCadenceCheck = -float(_updateCadence);
}

void Badge::OnFrame() {
    if (Time::Now() <= _lastCadenceCheck + float(_updateCadence))
        return;
    _lastCadenceCheck = Time::Now();
    UpdateBadge();
}

void Badge::UpdateBadge() {
    if (!_dataManager || !_dataManager->IsReady() || !_accountManager || !_accountManager->UserAccount())
        return;
    _badgeObject->SetActive(std::ranges::any_of(_badgeQueries, [this](BadgeQuery query) { return TryCheck(query); }));
}

bool Badge::TryCheck(BadgeQuery query) {
    try {
        return BadgeQueryCheck(query);
    } catch (const std::exception& error) {
        Log::Error("Failed badge query check for {0}: {1}", MemberName(query), error.what());
        return false;
    }
}

bool Badge::BadgeQueryCheck(BadgeQuery query) {
    BadgeRules rules(*_accountManager, *_dataManager);
    if (query != BadgeQuery::NewItemShopInventory)
        return rules.Holds(query);

    BadgeRules::ShopNews news = rules.ItemShopNews();
    if (news == BadgeRules::ShopNews::None)
        return false;
    if (_primaryBadgeObject)
        _primaryBadgeObject->SetActive(news != BadgeRules::ShopNews::FreeItem);
    if (_secondaryBadgeObject)
        _secondaryBadgeObject->SetActive(news == BadgeRules::ShopNews::FreeItem);
    return true;
}
