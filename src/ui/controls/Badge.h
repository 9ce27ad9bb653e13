#pragma once
#include "engine/scene/Object.h"
#include "ui/controls/BadgeQuery.h"

class AccountManager;
class ClientStaticDataManager;

/// The red dot on a button: it shows while one of its queries holds.
class Badge : public Component {
    OBJECT(Badge, Component)
public:
    /// They count from the next check on.
    void SetBadgeQueries(std::vector<BadgeQuery> queries) { _badgeQueries = std::move(queries); }
    void UpdateBadge();
    /// The item shop's query also chooses between the two looks.
    bool BadgeQueryCheck(BadgeQuery query);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    bool TryCheck(BadgeQuery query);

    std::vector<BadgeQuery> _badgeQueries;
    Ref<Object> _badgeObject;
    Optional<Object> _primaryBadgeObject, _secondaryBadgeObject;  // the second one for something free
    int _updateCadence = 10;                                      // seconds

    float _lastCadenceCheck = 0;
    AccountManager* _accountManager = nullptr;
    ClientStaticDataManager* _dataManager = nullptr;
};
