/*
 * Declares the settings panel and the two small records that drive it: one maps the position of a
 * graphics toggle to a quality, the other ties a switch to the preference it edits. With them the
 * code can work through lists.
 */
#pragma once
#include "account/PrefsWrapper.h"
#include "ui/Panel.h"

class QLVFancyButtonToggle;

/// What this device remembers of how the player likes his game. It is kept when the panel closes.
class SettingsPanel : public Panel {
    OBJECT(SettingsPanel, Panel)
public:
    // Entries are found by Index and not by their place in the list. If two share an index,
    // GetQualityFromIndex takes the first.
    struct GraphicsQualityToggleMap {
        VALUE(GraphicsQualityToggleMap)
        PlayerPrefsGraphicsQuality Setting = PlayerPrefsGraphicsQuality::Default;
        int Index = 0;  // of the toggle
    };

    void Init() override;
    // An index without an entry gives Default.
    PlayerPrefsGraphicsQuality GetQualityFromIndex(int index) const;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    struct Switch {
        Ref<QLVFancyButtonToggle> Toggle;
        // Names a field and not a place in memory. It is joined with UserPrefs() at each use, so
        // it doesn't depend on one preferences object staying alive.
        bool PrefsWrapper::* Preference;
    };
    std::vector<Switch> NotificationSwitches() const;
    std::vector<Switch> OtherSwitches() const;
    void Enable(const Switch& which, bool enable);
    void Listen(const Switch& which);

    void SetUpGraphics();
    void OnGraphicsQualityChanged(bool isOn, int index);

    Ref<Slider> _musicSlider, _sfxSlider;
    Ref<QLVFancyButtonToggle> _energyNotificationsToggle, _storeNotificationsToggle, _otherNotificationsToggle;
    Ref<QLVFancyButtonToggle> _confirmGemSpendToggle, _hideCombatSpeechBubbles, _hideCombatCancelButton;
    Ref<QLVFancyButtonToggle> _confirmExpeditionToggle, _confirmModsToggle, _confirmSquadsToggle;
    Ref<Button> _creditsButton, _homeSettingsButton, _redeemCodeButton, _termsButton, _privacyButton;
    Ref<Button> _backCloseButton, _closeButton;
    std::vector<Ref<Toggle>> _graphicsSettings;
    std::vector<GraphicsQualityToggleMap> _graphicsSettingsMapping;
};
