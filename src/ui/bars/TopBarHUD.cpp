/*
 * Fills the top bar from the account and the globals. Init stores both managers, hooks the buttons
 * that lead to the store or to buying energy, and listens to the account, whose three events each
 * redraw only their own part. Energies are also redrawn about once a second, because their
 * countdowns move without any event. Parts that a template lacks arrive as null and are skipped,
 * so one class serves differently built bars.
 */
#include "ui/bars/TopBarHUD.h"
#include "account/AccountManager.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(TopBarHUD, _addSoftCurrency, _softCurrencyText, _softCurrencyImage, _addHardCurrency, _hardCurrencyText,
       _hardCurrencyImage, _welcomeText, _campaignEnergyImage, _addCampaignEnergy, _campaignEnergyText, _campaignEnergyTimer,
       _raidEnergyImage, _addRaidEnergy, _raidEnergyText, _raidEnergyTimer, _modEnergyImage, _addModEnergy, _modEnergyText,
       _modEnergyTimer)

static constexpr std::string_view ENERGY_TEXT = "<size=120%> {0:N0}<color=#8A7F6B><b>/</b></size>{1:N0}</color>";

void TopBarHUD::Init(AccountManager* accountManager, StaticDataManager* staticDataManager) {
    _accountManager = accountManager;
    _staticDataManager = staticDataManager;

    // The listener keeps `way` by reference and `item` by value: the screen's entry must outlive
    // the button's listener, while the item's reference is copied.
    auto hook = [this](const Ref<Button>& button, const auto& way, const auto& item) {
        if (!button)
            return;
        // A button whose screen isn't built is hidden, so it can't lead nowhere.
        button->SetActive(way.IsBuilt());
        button->OnClick.AddListener(this, [&way, item] { way(item); });
    };
    const GlobalsData& globals = *_staticDataManager->Globals();
    hook(_addSoftCurrency, Screens::StoreBundles, globals._softCurrency);
    hook(_addHardCurrency, Screens::StoreBundles, globals._hardCurrency);
    hook(_addCampaignEnergy, Screens::BuyEnergy, globals._campaignEnergy);
    hook(_addRaidEnergy, Screens::BuyEnergy, globals._raidEnergy);
    hook(_addModEnergy, Screens::BuyEnergy, globals._modEnergy);

    _accountManager->CurrencyUpdated.AddListener(this, &TopBarHUD::RedrawCurrencies);
    _accountManager->EnergyUpdated.AddListener(this, &TopBarHUD::RedrawEnergies);
    _accountManager->OnUserAccountUpdated.AddListener(this, &TopBarHUD::RedrawAccountInfo);
}

void TopBarHUD::OnFrame() {
    // Redrawing each frame would be wasted work, as the timers show nothing finer than seconds.
    if (Time::Now() - _lastEnergyUpdate <= 1)
        return;
    _lastEnergyUpdate = Time::Now();
    RedrawEnergies();
}

void TopBarHUD::RedrawAll() {
    RedrawAccountInfo();
    RedrawCurrencies();
    RedrawEnergies();
}

void TopBarHUD::RedrawAccountInfo() {
    // There may be no account yet. SetText reads tags, as the energy text shows, so the name goes
    // through SetPlainText instead.
    if (const UserAccount* account = _accountManager->UserAccount(); account && _welcomeText)
        _welcomeText->SetPlainText(account->UserInfo->GuildName);
}

void TopBarHUD::RedrawCurrencies() {
    const GlobalsData& globals = *_staticDataManager->Globals();
    RedrawCurrency(_softCurrencyText.Get(), _softCurrencyImage.Get(), globals._softCurrency);
    RedrawCurrency(_hardCurrencyText.Get(), _hardCurrencyImage.Get(), globals._hardCurrency);
}

void TopBarHUD::RedrawCurrency(Text* text, Image* image, const CurrencyData* currency) {
    if (text)
        text->SetText(NumberText(_accountManager->GetCurrencyAmount(currency), "N0"));
    if (image && currency)
        image->SetSprite(currency->_iconAsset);
}

void TopBarHUD::RedrawEnergies() {
    // OnFrame can run before Init has set the managers.
    if (!_accountManager)
        return;
    const GlobalsData& globals = *_staticDataManager->Globals();
    RedrawEnergy(_campaignEnergyTimer.Get(), _campaignEnergyText.Get(), _campaignEnergyImage.Get(), globals._campaignEnergy);
    RedrawEnergy(_raidEnergyTimer.Get(), _raidEnergyText.Get(), _raidEnergyImage.Get(), globals._raidEnergy);
    RedrawEnergy(_modEnergyTimer.Get(), _modEnergyText.Get(), _modEnergyImage.Get(), globals._modEnergy);
}

void TopBarHUD::RedrawEnergy(Text* timer, Text* text, Image* image, const EnergyData* energy) {
    if (!energy)
        return;
    if (image)
        image->SetSprite(energy->_iconAsset);
    if (!timer)
        return;
    int amount = _accountManager->GetEnergyAmount(energy), max = _accountManager->GetEnergyMax(energy);
    if (text)
        text->SetText(Format(ENERGY_TEXT, amount, max));
    // Switches off the timer's parent, not just its text, so whatever else stands in that object
    // goes too. An amount above the maximum counts as full.
    timer->Owner().Parent()->SetActive(amount < max);
    // Energy the account holds no entry for keeps its former timer text.
    if (const UserEnergy* held = _accountManager->UserAccount()->Energies->UserEnergies.Find(energy->_guid)) {
        // A refresh 4,500 seconds away shows as "1h 15m". Once it is overdue the span is negative
        // and the text empty, until the account has a newer entry.
        int seconds = RoundToInt(EnergyUtils::NextRefreshTime(*held) - UnixTimeUtility::Now());
        timer->SetText(UIUtility::FormatTimeSpan(seconds));
    }
}
