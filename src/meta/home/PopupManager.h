#pragma once
#include "engine/scene/Component.h"
#include "model/data/Dictionaries.h"

class AccountManager;
class GameStateManager;
class RewardState;
class UIManager;
struct StoreEntryData;

/// Shows the player who stands at home, with nothing in the way, what has waited for him. One thing at a time.
class PopupManager : public Component {
    OBJECT(PopupManager, Component)
public:
    /// Events, sales, news and wishes. Whoever wants to be alone with a screen switches them off; what was left behind comes
    /// always.
    static inline bool MakesOffers = true;

    /// Once, after signing in.
    void Initialize();
    static void ForceRateUsPopup();

private:
    void CheckPopUps();
    bool MayPopUp() const;
    bool CheckEvents();
    bool CheckEquipment();
    bool CheckSkins();
    bool CheckOffers();
    bool CheckAuthReminder();
    bool CheckNews();
    bool CheckRateUsPopup();
    bool CheckSales();
    void ShowSale(StoreEntryData* storeEntry);
    Task<> ShowSaleWhenPossible(StoreEntryData* storeEntry);
    bool ReadsNews() const;
    bool IsPreOrcBoss() const;

    AccountManager* _accountManager = nullptr;
    UIManager* _uiManager = nullptr;
    GameStateManager* _gameStateManager = nullptr;
    RewardState* _rewardState = nullptr;
    bool _preOrcBoss = false, _orcBossDefeatedThisSession = false;
    bool _saleShown = false, _isSaleComing = false;
    // What was offered last. If it is still there, the server has refused it, and asking again at once would never end.
    StringIntDictionary _offeredEquipment, _offeredSkins;
};
