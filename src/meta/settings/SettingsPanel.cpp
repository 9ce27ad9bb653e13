/*
 * Ties sliders, switches and graphics toggles to the user's preferences. A change is written to
 * the preferences object at once, and volume and resolution are passed on at once too, but saving
 * and the update of notifications wait for OnClose. Each switch is a pair of toggle and
 * preference, so that Enable and Listen serve them all. Init fills the sliders, the notification
 * switches and the graphics toggles, while the other switches are filled on each opening.
 */
#include "meta/settings/SettingsPanel.h"
#include "account/AccountManager.h"
#include "assets/AudioManager.h"
#include "meta/home/GravemoorNotificationManager.h"
#include "meta/settings/CreditsPanel.h"
#include "meta/settings/LegalPolicyPanel.h"
#include "meta/settings/SettingsGuildHallPanel.h"
#include "model/data/Records.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/DynamicResolutionManager.h"
#include "ui/CloseBy.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

using GraphicsQualityToggleMap = SettingsPanel::GraphicsQualityToggleMap;
FIELDS(GraphicsQualityToggleMap, Setting, Index)
FIELDS(SettingsPanel, _musicSlider, _sfxSlider, _energyNotificationsToggle, _storeNotificationsToggle, _otherNotificationsToggle,
       _confirmGemSpendToggle, _hideCombatSpeechBubbles, _hideCombatCancelButton, _confirmExpeditionToggle, _confirmModsToggle,
       _confirmSquadsToggle, _creditsButton, _homeSettingsButton, _redeemCodeButton, _termsButton, _privacyButton,
       _backCloseButton, _closeButton, _graphicsSettings, _graphicsSettingsMapping)

std::vector<SettingsPanel::Switch> SettingsPanel::NotificationSwitches() const {
    // A pair added here is filled and listened to by Init without further code.
    return {{_storeNotificationsToggle, &PrefsWrapper::StoreNotifications},
            {_energyNotificationsToggle, &PrefsWrapper::EnergyNotifications},
            {_otherNotificationsToggle, &PrefsWrapper::OtherNotifications}};
}

std::vector<SettingsPanel::Switch> SettingsPanel::OtherSwitches() const {
    // A pair added here gets its listener in Init and its value in OnOpen.
    return {{_confirmGemSpendToggle, &PrefsWrapper::ConfirmOnGemSpend},
            {_hideCombatCancelButton, &PrefsWrapper::HideCombatCancelButton},
            {_hideCombatSpeechBubbles, &PrefsWrapper::HideCombatSpeechBubbles},
            {_confirmExpeditionToggle, &PrefsWrapper::ConfirmExpedition},
            {_confirmModsToggle, &PrefsWrapper::ConfirmModUnequip},
            {_confirmSquadsToggle, &PrefsWrapper::ConfirmSquadUnequip}};
}

// Sets toggle and preference together. It also runs as the toggle's own listener, so it ends only
// as long as SetValue doesn't raise another change for a value that is already set.
void SettingsPanel::Enable(const Switch& which, bool enable) {
    which.Toggle->SetValue(enable, true);
    _accountManager->UserPrefs()->*which.Preference = enable;
}

void SettingsPanel::Listen(const Switch& which) {
    // The pair is captured by value, because the vector it comes from is a temporary that is gone
    // once Init's loop ends.
    which.Toggle->OnValueChanged.AddListener([this, which](bool on) { Enable(which, on); });
}

// The member pointer picks one of the texts in the globals record. The empty action means that OK
// only closes the panel.
static void ShowLegalText(const char* header, std::string TutorialGlobalsData::* text) {
    Reopen<LegalPolicyPanel>()->ShowMessage(header, Records().Get<TutorialGlobalsData>()->*text, {});
}

void SettingsPanel::Init() {
    Panel::Init();
    PrefsWrapper& prefs = *_accountManager->UserPrefs();
    // Both sliders get their values before their listeners, so the stored volumes aren't taken for
    // changes made by the player.
    _musicSlider->SetValue(prefs.MusicVolume);
    _sfxSlider->SetValue(prefs.SFXVolume);
    _musicSlider->OnValueChanged.AddListener(this, [this](float value) {
        _accountManager->UserPrefs()->MusicVolume = value;
        _audioManager->SetMusicVolume(value);
    });
    _sfxSlider->OnValueChanged.AddListener(this, [this](float value) {
        _accountManager->UserPrefs()->SFXVolume = value;
        _audioManager->SetSfxVolume(value);
    });
    for (const Switch& one : NotificationSwitches()) {
        // Filled before it is listened to, for the same reason as the sliders.
        Enable(one, prefs.*one.Preference);
        Listen(one);
    }
    for (const Switch& one : OtherSwitches())
        Listen(one);

    _creditsButton->OnClick.AddListener(this, [] { Reopen<CreditsPanel>(); });
    _homeSettingsButton->OnClick.AddListener(this, [] { Reopen<SettingsGuildHallPanel>(); });
    // The listener gets a reference to the shared screen object and not a copy of it.
    _redeemCodeButton->OnClick.AddListener(this, std::cref(Screens::RedeemCode));
    _redeemCodeButton->SetActive(Screens::RedeemCode.IsBuilt());
    _termsButton->OnClick.AddListener(this, [] { ShowLegalText("Terms of Service", &TutorialGlobalsData::_eulaText); });
    _privacyButton->OnClick.AddListener(this, [] { ShowLegalText("Privacy Policy", &TutorialGlobalsData::_privacyPolicyText); });
    CloseBy({_closeButton, _backCloseButton}, this);
    SetUpGraphics();
}

void SettingsPanel::OnOpen() {
    Panel::OnOpen();
    for (const Switch& one : OtherSwitches())
        Enable(one, _accountManager->UserPrefs()->*one.Preference);
}

void SettingsPanel::OnClose() {
    // A panel that is already closed saves nothing. The state is asked before Panel::OnClose runs,
    // as that call may change it.
    if (State() != PanelState::Closed) {
        _accountManager->SaveUserPrefs();
        ServiceLocator::Get<GravemoorNotificationManager>()->UpdateNotifications();
    }
    Panel::OnClose();
}

// How the world is drawn.

PlayerPrefsGraphicsQuality SettingsPanel::GetQualityFromIndex(int index) const {
    // The search compares the Index of each entry, so index 2 finds the entry that names toggle 2,
    // wherever it stands in the list.
    auto entry = std::ranges::find(_graphicsSettingsMapping, index, &GraphicsQualityToggleMap::Index);
    return entry == _graphicsSettingsMapping.end() ? PlayerPrefsGraphicsQuality::Default : entry->Setting;
}

void SettingsPanel::SetUpGraphics() {
    const PlayerPrefsGraphicsQuality stored = _accountManager->UserPrefs()->GraphicsQuality;
    for (int i = 0; i < int(_graphicsSettings.size()); i++) {
        Toggle& toggle = *_graphicsSettings[size_t(i)];
        // The toggle gets its state before its listener, so showing the stored quality doesn't
        // count as choosing it.
        toggle.SetIsOn(GetQualityFromIndex(i) == stored);
        toggle.OnValueChanged.AddListener(this, [this, i](bool isOn) { OnGraphicsQualityChanged(isOn, i); });
    }
    // Only Default goes on from here: the first entry for it whose index has a toggle is switched
    // on again, now that the listeners are attached.
    if (stored != PlayerPrefsGraphicsQuality::Default)
        return;
    for (const GraphicsQualityToggleMap& entry : _graphicsSettingsMapping)
        if (entry.Setting == stored && entry.Index < int(_graphicsSettings.size()))
            return _graphicsSettings[size_t(entry.Index)]->SetIsOn(true);
}

void SettingsPanel::OnGraphicsQualityChanged(bool isOn, int index) {
    // A toggle that goes off is ignored, since the one that goes on sets the quality.
    if (!isOn || index >= int(_graphicsSettingsMapping.size()))
        return;
    const PlayerPrefsGraphicsQuality quality = GetQualityFromIndex(index);
    _accountManager->UserPrefs()->GraphicsQuality = quality;
    ServiceLocator::Get<DynamicResolutionManager>()->SetScreenRes(quality);
}
