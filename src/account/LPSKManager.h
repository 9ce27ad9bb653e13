#pragma once
#include "engine/scene/Component.h"

class AccountManager;
struct StoreProduct;

/// Tells the publisher's services who plays and what was bought.
class LPSKManager : public Component {
    OBJECT(LPSKManager, Component)
public:
    /// The game's id at the publisher.
    static std::string AppId_Android();

    /// Once a start.
    void Initialize();
    void OnLogin(bool isFirstTime);
    void OnPurchase(const StoreProduct& product);
    void CheckIntegration();

private:
    AccountManager* _accountManager = nullptr;
};
