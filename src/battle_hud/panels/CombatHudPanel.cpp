#include "battle_hud/panels/CombatHudPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/AudioManager.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/panels/CombatUnitDetailPanel.h"
#include "combat/units/UnitManager.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

FIELDS(CombatHudPanel, _battleTime, _pauseButton, _pauseGroup, _quitButton, _optionsButton, _closeButton, _1xButton, _2xButton,
       _4xButton, _autoButton, _autoGroup, _autoButtonoText, _characterDetailsButton, _speedUpGroup, _startAnimation,
       _timerCountdown, _timerCountDownGroup, _timerCountdownAnimation, _turnOffForFTUEGroup, _miniBossTimerCountdown,
       _miniBossTimerCountDownGroup, _miniBossTimerCountdownAnimation)

static constexpr float TIME_SCALES[] = {1, 2, 3};
static constexpr float URGENT_BELOW = 15;  // seconds
static constexpr float PAUSED_MUSIC_VOLUME = 0.4f;

/// "01:15.50". Hours don't show.
static std::string ClockText(float seconds) {
    const int hundredths = RoundToInt(std::max(seconds, 0.f) * 1000) / 10;
    return Format("{0:D2}:{1:D2}.{2:D2}", hundredths / 6000 % 60, hundredths / 100 % 60, hundredths % 100);
}

static void Restart(ClipPlayer& animation) {
    animation.Stop();
    animation.Play();
}

void CombatHudPanel::Init() {
    Panel::Init();
    _optionsButton->OnClick.AddListener(this, &CombatHudPanel::OnOptionsButton);
    _pauseButton->OnClick.AddListener(this, &CombatHudPanel::OnPauseButton);
    _closeButton->OnClick.AddListener(this, &CombatHudPanel::OnPauseButton);
    _quitButton->OnClick.AddListener(this, &CombatHudPanel::OnQuitButton);
    _characterDetailsButton->OnClick.AddListener(this, &CombatHudPanel::OnCharacterDetailsButton);
    _1xButton->OnValueChanged.AddListener(this, &CombatHudPanel::On1xButton);
    _2xButton->OnValueChanged.AddListener(this, &CombatHudPanel::On2xButton);
    _4xButton->OnValueChanged.AddListener(this, &CombatHudPanel::On4xButton);
    _autoButton->OnValueChanged.AddListener(this, &CombatHudPanel::OnAutoToggle);
    _optionsButton->SetActive(Screens::Settings.IsBuilt());
    ServiceLocator::Populate(_encounterManager, _battleInputManager);
}

/// The battle may have run out of time while it was paused.
void CombatHudPanel::OnClose() {
    ShowPause(false);
    _startAnimation->SetActive(false);  // or its horn would begin again after a scene in the midst of the battle
    Panel::OnClose();
}

void CombatHudPanel::OnOpen() {
    Panel::OnOpen();
    _turnOffForFTUEGroup->SetActive(!IsAtFirstBattle());
    _timerCountDownGroup->SetActive(false);
    _miniBossTimerCountDownGroup->SetActive(false);
    _shouldAnimateTimer = false;
    for (const Ref<Text>& text : {_battleTime, _timerCountdown, _miniBossTimerCountdown})
        text->SetText("");
    ApplyPreferences();
}

bool CombatHudPanel::IsAtFirstBattle() const {
    const CampaignData* campaign = Records().Globals()->_mainCampaign.Data();
    const WorldData* world = campaign && !campaign->_worlds.empty() ? campaign->_worlds.front().Data() : nullptr;
    return world && !world->_battles.empty() &&
           CampaignUtility::GetHighestAvailableBattle(*_accountManager->UserAccount(), campaign) ==
               world->_battles.front().Data();
}

void CombatHudPanel::ApplyPreferences() {
    const bool unlocked = _accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_combatAutoPlay.Data());
    _speedUpGroup->SetActive(unlocked);
    _autoGroup->SetActive(_battleInputManager->InputAllowed());
    const PrefsWrapper& prefs = *_accountManager->UserPrefs();
    const bool autoplay = unlocked && prefs.AutoPlayOn;
    const int speed = unlocked && (prefs.CombatSpeedIndex == 1 || prefs.CombatSpeedIndex == 2) ? prefs.CombatSpeedIndex : 0;
    _autoButton->SetIsOnSilently(autoplay);
    OnAutoToggle(autoplay);
    std::array{_1xButton, _2xButton, _4xButton}[size_t(speed)]->SetIsOnSilently(true);
    OnSpeedToggle(speed, true);
}

void CombatHudPanel::OnAutoToggle(bool isOn) {
    _autoButtonoText->SetText(isOn ? "ON" : "OFF");
    _battleInputManager->Autoplay = isOn;
    if (_accountManager->UserPrefs()->AutoPlayOn != isOn)
        _accountManager->SetAutplaySetting(isOn);
}

void CombatHudPanel::OnSpeedToggle(int index, bool isOn) {
    if (!isOn)
        return;
    _encounterManager->SetNormalTimeScale(TIME_SCALES[index]);
    _accountManager->SetCombatSpeedSetting(index);
}

void CombatHudPanel::OnPauseButton() {
    const bool pauses = !_encounterManager->IsPaused();
    _encounterManager->SetPauseState(pauses);
    ShowPause(pauses);
}

void CombatHudPanel::ShowPause(bool show) {
    _pauseGroup->SetActive(show);
    if (_audioManager)
        _audioManager->MusicSource().SetVolume(show ? PAUSED_MUSIC_VOLUME : 1);
}

void CombatHudPanel::OnQuitButton() {
    _encounterManager->ForceEndCombat(false, false);
    ShowPause(false);
}

void CombatHudPanel::OnOptionsButton() { Screens::Settings(); }

void CombatHudPanel::OnCharacterDetailsButton() {
    std::vector<Ref<Unit>> units;
    for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        units.emplace_back(unit);
    _uiManager->Open<CombatUnitDetailPanel>()->Initialize(std::move(units), 0);
}

void CombatHudPanel::OnFrame() {
    ShowTime();
    ShowBonusTime();
}

void CombatHudPanel::ShowTime() {
    const std::optional<float> countdown = _encounterManager->CountdownBattleTime();
    _timerCountDownGroup->SetActive(countdown.has_value());
    _battleTime->SetText(countdown ? "" : ClockText(_encounterManager->BattleTime()));
    _timerCountdown->SetText(countdown ? ClockText(*countdown) : "");
    if (!countdown || _shouldAnimateTimer)
        return;
    _shouldAnimateTimer = *countdown < URGENT_BELOW;
    if (_shouldAnimateTimer)
        Restart(*_timerCountdownAnimation);
    else
        _timerCountdownAnimation->Stop();
}

void CombatHudPanel::ShowBonusTime() {
    const Encounter* encounter = _encounterManager->CurrentEncounter();
    const DungeonSection* room = encounter ? encounter->DungeonSection() : nullptr;
    const bool shows = room && room->IsMiniBoss && encounter->BonusTimerCountdown > 0;
    if (shows)
        _miniBossTimerCountdown->SetText(ClockText(encounter->BonusTimerCountdown));
    if (shows == _miniBossTimerCountDownGroup->ActiveSelf())
        return;
    _miniBossTimerCountDownGroup->SetActive(shows);
    if (shows)
        Restart(*_miniBossTimerCountdownAnimation);
    else
        _miniBossTimerCountdownAnimation->Stop();
}
