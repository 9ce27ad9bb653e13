#pragma once
#include "engine/canvas/Controls.h"

class AccountManager;
class StaticDataManager;
struct CurrencyData;
struct EnergyData;

/// The player's name, money and energies along the top of a screen. Each screen's template has the parts that it needs.
class TopBarHUD : public Component {
    OBJECT(TopBarHUD, Component)
public:
    /// Each call hooks the buttons once more.
    void Init(AccountManager* accountManager, StaticDataManager* staticDataManager);
    void RedrawAll();

protected:
    void OnFrame() override;

private:
    void RedrawAccountInfo();
    void RedrawCurrencies();
    void RedrawEnergies();
    void RedrawCurrency(Text* text, Image* image, const CurrencyData* currency);
    void RedrawEnergy(Text* timer, Text* text, Image* image, const EnergyData* energy);

    Optional<Button> _addSoftCurrency, _addHardCurrency, _addCampaignEnergy, _addRaidEnergy, _addModEnergy;
    Optional<Text> _softCurrencyText, _hardCurrencyText, _campaignEnergyText, _raidEnergyText, _modEnergyText;
    Optional<Image> _softCurrencyImage, _hardCurrencyImage, _campaignEnergyImage, _raidEnergyImage, _modEnergyImage;
    Optional<Text> _campaignEnergyTimer, _raidEnergyTimer, _modEnergyTimer;  // each alone in an object, which is off when full
    Optional<Text> _welcomeText;

    AccountManager* _accountManager = nullptr;
    StaticDataManager* _staticDataManager = nullptr;
    float _lastEnergyUpdate = 0;
};
