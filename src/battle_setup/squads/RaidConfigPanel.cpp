#include "battle_setup/squads/RaidConfigPanel.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "battle_setup/BreadcrumbSquads.h"
#include "battle_setup/RaidSelectState.h"
#include "battle_setup/squads/FormationPopUpPanel.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "battle_setup/squads/SquadSavePresetsSubPanel.h"
#include "characters/cards/CharacterFeatTooltip.h"
#include "characters/cards/EquipmentIcon.h"
#include "engine/canvas/InputField.h"
#include "model/account/CloneTowerInfo.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "net/HttpManager.h"
#include "services/AnalyticsManager.h"
#include "services/GameStateManager.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(RaidConfigPanel, _squadsContentRect, _rosterToToggleObject, _squadConfigElementPrefab, _slotButtons, _squadsScroll,
       _rosterScroll, _goBtn, _backBtn, _autoslotBtn, _clearButton, _sortRosterDropDown, _loyaltyToolTip, _topBarHud,
       _energyAllObject, _energyCampaignObject, _energyRaidObject, _energyModObject, _backgroundImage, _battleName,
       _recommendedLevel, _recommendedTierEquipmentIcon, _recommendedTierGroup, _requiredTierGroup, _recomendedDamageTypeGroup,
       _recommendedAttackDamageIcon, _recommendedDefenseDamageIcon, _autoPlayToggles, _autoPlay, _autoPlayText, _autoPlayGroup,
       _savePresetPanel, _toggleSavePresetSquadButton, _confirmNewTabNameButton, _cancelNewTabNameButton,
       _toggleSavePresetSquadButtonText, _currentTabName, _warningListOfCharacters, _saveTabWindow, _warningSwapChrDifSquadWindow,
       _editTabNameInputField, _warningDontShowChrSwapToggle, _warningAcceptSwapChrButton, _warningCancelSwapChrButton)

static constexpr int TAB_NAME_LETTERS = 15;

/// The tower's floors and the dungeon's omen are new each day.
static bool WasOfYesterday(const BattleData* battle, BattleType type) {
    if (type == BattleType::Challenge)
        return !ChallengeUtility::IsChallengeAvailable(ChallengeUtility::GetChallengeForBattle(battle));
    if (type == BattleType::Event)
        return std::ranges::none_of(ScheduledEventUtility::GetEventDataForBattle(battle), [](const ScheduledEventData* event) {
            return ScheduledEventUtility::GetActiveEvent(event, PlayerAccount()) != nullptr;
        });
    return type == BattleType::CloneTower || type == BattleType::DailyDungeon;
}

void RaidConfigPanel::Init() {
    Panel::Init();
    AllianceRaidNodeInProgress = std::bind_front(&AccountManager::AllianceRaidNodeInProgress, _accountManager);
    _goBtn->OnClick.AddListener(this, &RaidConfigPanel::OnGoButton);
    _goBtn->OnClickDisabled.AddListener(this, [] { ErrorStingerPanel::Show("Somebody is still missing."); });
    _backBtn->OnClick.AddListener(this, [this] { Start(BackButton()); });
    _autoslotBtn->OnClick.AddListener(this, &RaidConfigPanel::AutoslotCharacters);
    _clearButton->OnClick.AddListener(this, &RaidConfigPanel::Clear);
    _sortRosterDropDown->SetOptions({"Default", "Level", "Role", "Faction", "DamageType"});
    _sortRosterDropDown->OnValueChanged.AddListener(this, [this](int) {
        SortRoster();
        _rosterScroll->SetPosition(0);
    });
    for (int index = 0; const Ref<Toggle>& speed : _autoPlayToggles)
        speed->OnValueChanged.AddListener(this, [this, index = index++](bool on) {
            if (on)
                _accountManager->SetCombatSpeedSetting(index);
        });
    _autoPlay->OnValueChanged.AddListener(this, &RaidConfigPanel::OnAutoPlayChanged);
    _topBarHud->Init(_accountManager, &Records());
    _accountManager->OnUserAccountUpdated.AddListener(this, [this](const UserAccount&) {
        if (State() == PanelState::Open)
            ShowHeroesOfNow();
    });
    _accountManager->DayBegan.AddListener(this, [this] {
        if (State() == PanelState::Open && WasOfYesterday(_battleData, Type()))
            BackButtonSignal.Invoke();
    });
    InitPresets();
}

std::shared_ptr<Breadcrumb> RaidConfigPanel::BreadCrumb() {
    return std::make_shared<BreadcrumbSquads>(this, [this] { ShowHeroesOfNow(); });
}

void RaidConfigPanel::InitPresets() {
    _savePresetPanel->Init();
    _toggleSavePresetSquadButton->OnClick.AddListener(this, [this] { ShowPresets(!_savePresetPanel->IsOpen()); });

    _savePresetPanel->EditButtonSelected.AddListener(this, &RaidConfigPanel::OnEditTabName);
    _cancelNewTabNameButton->OnClick.AddListener(this, [this] { _saveTabWindow->SetActive(false); });
    _confirmNewTabNameButton->OnClick.AddListener(this, [this] {
        _savePresetPanel->SaveTabName(_editTabNameInputField->Value());
        _saveTabWindow->SetActive(false);
    });

    _uiManager->Get<FormationPopUpPanel>()->OnPanelClose.AddListener(this, [this] {
        if (State() == PanelState::Open && _savePresetPanel->IsOpen())
            _savePresetPanel->SetSquadList(nullptr);  // what could be saved has another formation now
    });

    _savePresetPanel->SwapNeedsConfirmation.AddListener(this, &RaidConfigPanel::WarningSwapWhenEquipping);
    _warningCancelSwapChrButton->OnClick.AddListener(this, [this] { _warningSwapChrDifSquadWindow->SetActive(false); });
    _warningAcceptSwapChrButton->OnClick.AddListener(this, [this] {
        _savePresetPanel->ActionOnEquipSquad();
        _warningSwapChrDifSquadWindow->SetActive(false);
    });
    _warningDontShowChrSwapToggle->OnValueChanged.AddListener(this, [this](bool neverAgain) {
        _accountManager->UserPrefs()->ConfirmSquadUnequip = !neverAgain;
        _accountManager->SaveUserPrefs();
    });
}

void RaidConfigPanel::Setup(const BattleStartParameters& startParams) {
    if (!startParams.BattleData)
        throw std::invalid_argument("battleData");
    _setups++;
    _checkRaidNode = false;
    _startParams = startParams;
    _battleData = startParams.BattleData;
    _lineup.emplace(startParams);

    _savePresetPanel->Setup(_battleData, this);
    ShowPresets(false);
    for (Object* window : {&*_saveTabWindow, &*_warningSwapChrDifSquadWindow, &_loyaltyToolTip->Owner()})
        window->SetActive(false);
    _clearButton->SetActive(!ForceAutoSlot());
    SetUpAutoPlay();
    ShowBattle();
    ShowRecommendations();
    SetUpSquads();
    FillRoster();
    const bool canFight = FillSquads();
    ShowLineup();
    _squadsScroll->SetPosition(0);
    _rosterScroll->SetPosition(0);
    if (!canFight)
        return;
    if (Type() == BattleType::AllianceRaid)
        Start(AllianceRaidSelection(false));

    if (auto* analyticsManager = ServiceLocator::Get<AnalyticsManager>()) {
        auto properties = _networkManager->CreateAnalyticsBaseProperties();
        properties["BattleId"] = _battleData->_guid;
        analyticsManager->TrackEvent("BattlePrepLoaded", properties);
    }
}

void RaidConfigPanel::ShowBattle() {
    _battleName->SetText(_battleData->_name);
    _goBtn->SetCost(_battleData->_cost);
    _topBarHud->RedrawAll();

    const bool isOnMap = Type() == BattleType::Campaign || Type() == BattleType::WeaponDungeon;
    const WorldData* world = isOnMap ? CampaignUtility::GetWorldForBattle(_battleData) : nullptr;
    _backgroundImage->SetActive(world && world->_backgroundAsset.HasPath());
    if (world)
        _backgroundImage->SetSprite(world->_backgroundAsset);

    const GlobalsData& globals = *Records().Globals();
    const std::string& energy = _battleData->_cost._energy._guid;
    _energyAllObject->SetActive(isOnMap);
    _energyCampaignObject->SetActive(energy == globals._campaignEnergy._guid);
    _energyRaidObject->SetActive(energy == globals._raidEnergy._guid);
    _energyModObject->SetActive(energy == globals._modEnergy._guid);
}

/// Answers whether there is one to show.
static bool ShowDamageType(Widget& icon, ClassDamageType type) {
    const GlobalsAssetsData& look = *Records().Globals()->_globalAssetsData;
    icon.SetActive(type != ClassDamageType::Any);
    icon.SetColor(type == ClassDamageType::Magical ? look._magicalDamageTypeColor : look._physicalDamageTypeColor);
    return type != ClassDamageType::Any;
}

void RaidConfigPanel::ShowRecommendations() {
    const bool attack = ShowDamageType(*_recommendedAttackDamageIcon, _battleData->_reccomendedAttackDamageType);
    const bool defence = ShowDamageType(*_recommendedDefenseDamageIcon, _battleData->_reccomendedDefenseDamageType);
    _recomendedDamageTypeGroup->SetActive(attack || defence);

    const bool isRequired = _battleData->_minimumGearTier > 0;
    const int tier = isRequired ? _battleData->_minimumGearTier : _battleData->_recommendedGearTier;
    _requiredTierGroup->SetActive(isRequired);
    _recommendedTierGroup->SetActive(tier > 0);
    if (tier > 0)
        _recommendedTierEquipmentIcon->SetEquipemntIconToTier(tier);
}

/// A boss whom the player hasn't beaten yet is met by hand and slowly.
void RaidConfigPanel::SetUpAutoPlay() {
    const bool unlocked = _accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_combatAutoPlay);
    int progress = 0;
    CampaignUtility::IsBattleComplete(PlayerAccount(), _battleData, &progress);
    const bool known = unlocked && (progress != 0 || BattleUtility::GetBattleFormat(_battleData) == BattleFormatType::Dungeon);
    const PrefsWrapper& prefs = *_accountManager->UserPrefs();
    const size_t speed = known && size_t(prefs.CombatSpeedIndex) < _autoPlayToggles.size() ? size_t(prefs.CombatSpeedIndex) : 0;
    const bool autoPlay = known && prefs.AutoPlayOn;

    _autoPlayGroup->SetActive(unlocked);
    for (size_t i = 0; i < _autoPlayToggles.size(); i++)
        _autoPlayToggles[i]->SetIsOn(i == speed);
    if (size_t(prefs.CombatSpeedIndex) != speed)  // chosen in the fight before
        _accountManager->SetCombatSpeedSetting(int(speed));
    _autoPlay->SetIsOnSilently(autoPlay);
    OnAutoPlayChanged(autoPlay);
}

void RaidConfigPanel::OnAutoPlayChanged(bool on) {
    if (_accountManager->UserPrefs()->AutoPlayOn != on)
        _accountManager->SetAutplaySetting(on);
    _autoPlayText->SetText(on ? "ON" : "OFF");
}

static constexpr Color TOO_WEAK{1, 0.42f, 0.32f, 1};

static double PowerOf(const CloneTowerBattleInfo& floor) {
    const std::vector<Shared<Mod>> noStones;
    double power = 0;
    for (const UnitDataList& squad : floor.EnemySquads)
        for (const UnitWrapperData& unit : squad._unitList)
            if (const auto enemy = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&unit))
                power += CharacterUtils::CalculatePowerLevel(enemy.get(), &noStones, Records());
    return power;
}

void RaidConfigPanel::RedrawReccomendedPowerText() {
    double own = 0;
    for (const Shared<Character>& hero : GetCharacters())
        own += CharacterUtils::CalculatePowerLevel(hero.get(), PlayerAccount(), Records());
    const double recommended = Type() == BattleType::CloneTower && _startParams.CloneTowerBattleInfo
                                   ? PowerOf(*_startParams.CloneTowerBattleInfo)
                                   : CharacterUtils::CalculateReccomendedPowerLevel(_battleData, Records());
    auto text = [](double power) { return UIUtility::ToAbbreviation(power, false, false); };
    _recommendedLevel->SetText(recommended > 0 ? text(own) + " / " + text(recommended) : "--");
    if (own > 0 && own < recommended)
        _recommendedLevel->SetColor(TOO_WEAK);
    else
        _recommendedLevel->ResetInk();
}

void RaidConfigPanel::ShowPresets(bool show) {
    _rosterToToggleObject->SetActive(!show);
    _sortRosterDropDown->SetActive(!show);
    _autoslotBtn->SetActive(!show && !ForceAutoSlot());
    _toggleSavePresetSquadButtonText->SetText(show ? "Roster" : "Squad");
    if (!show)
        return _savePresetPanel->Close();
    _savePresetPanel->Open();
    _savePresetPanel->SetSquadList(_squadConfigs.at(size_t(_lineup->SelectedSquad)).Get());
}

void RaidConfigPanel::OnEditTabName(int tab) {
    const std::vector<std::string> titles = _accountManager->GetSavedSquadTabNames();
    if (size_t(tab) >= titles.size())
        return;
    _currentTabName->SetPlainText(titles[size_t(tab)]);
    _editTabNameInputField->_characterLimit = TAB_NAME_LETTERS;
    _editTabNameInputField->SetText("Potato Squad");
    _saveTabWindow->SetActive(true);
}

static std::string Listed(const std::vector<std::string>& names) {
    std::string list;
    for (const std::string& name : names)
        list += (list.empty() ? "" : ", ") + name;
    return list;
}

void RaidConfigPanel::WarningSwapWhenEquipping(const std::vector<std::string>& names) {
    _warningSwapChrDifSquadWindow->SetActive(true);
    _warningDontShowChrSwapToggle->SetIsOnSilently(!_accountManager->UserPrefs()->ConfirmSquadUnequip);
    _warningListOfCharacters->SetText(Listed(names));
}

static bool IsDungeon(const BattleData* battle) { return BattleUtility::GetBattleFormat(battle) == BattleFormatType::Dungeon; }

/// The names of those in the squads whom another dungeon of the raid asks for: each can go only once.
std::string RaidConfigPanel::NeededOnOtherNodes() const {
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    if (Type() != BattleType::AllianceRaid || !IsDungeon(_battleData) || !raid)
        return {};
    std::vector<const BattleData*> others;
    for (const auto& [id, node] : raid->NodeInfos) {
        const auto* nodeData = Records().Get<AllianceRaidBattleNodeData>(node.RaidNodeId);
        const BattleData* battle = nodeData ? nodeData->_battle.Data() : nullptr;
        if (node.State != AllianceRaidNodeState::Completed && battle && battle != _battleData && IsDungeon(battle) &&
            battle->_useCharacterRestrictions)
            others.push_back(battle);
    }
    std::vector<std::string> names;
    for (const Shared<Character>& hero : GetCharacters())
        if (std::ranges::any_of(others, std::bind_front(ClientCharacterUtility::IsCharacterRequiredForBattle, hero.get())))
            names.push_back(CharacterUtils::GetUnitData(hero.get())->_name);
    return Listed(names);
}

void RaidConfigPanel::OnGoButton() {
    const std::string needed = NeededOnOtherNodes();
    if (needed.empty())
        return GoButtonSignal.Invoke();
    ConfirmYesNoPanel::ShowConfirmPanel("Guildie Restriction Warning",
                                        "These guildies are required for other raid nodes: <color=yellow>" + needed +
                                            "</color>. Would you still like to continue?",
                                        GoButtonSignal);
}

Task<> RaidConfigPanel::BackButton() {
    const int setup = _setups;
    if (Type() == BattleType::AllianceRaid) {
        WaitingGuard waiting;
        co_await AllianceRaidSelection(true);
    }
    if (setup == _setups && State() == PanelState::Open)
        BackButtonSignal.Invoke();
}

/// When the node can't be given back, the player is on his way out already.
Task<> RaidConfigPanel::AllianceRaidSelection(bool cancel) {
    if (!AllianceRaidNodeInProgress || !_startParams.AllianceRaidNodeInfo)
        co_return;
    const int setup = _setups;
    _checkRaidNode = false;
    const bool succeeded = co_await AllianceRaidNodeInProgress(_startParams.AllianceRaidNodeInfo->RaidNodeId, cancel);
    if (cancel || setup != _setups || State() != PanelState::Open)
        co_return;
    _checkRaidNode = succeeded;
    if (!succeeded)
        Back();
}

/// Watches the reservation.
void RaidConfigPanel::OnFrame() {
    const bool isSettingOut = _gameStateManager && _gameStateManager->GetState<RaidSelectState>()->IsLoading();
    if (!_checkRaidNode || State() != PanelState::Open || isSettingOut)
        return;
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    const AllianceRaidBattleNodeData* nodeData = AllianceRaidUtility::GetAllianceRaidNodeFromBattle(_battleData);
    const AllianceRaidNodeInfo* node = raid && nodeData ? raid->NodeInfos.Find(nodeData->_guid) : nullptr;
    if (node && node->State == AllianceRaidNodeState::BattleInProgress &&
        node->CurrentAttemptTimeStamp >= UnixTimeUtility::Now() - _battleData->_timeLimitSeconds)
        return;
    _checkRaidNode = false;
    MessageBoxPanel::ShowMessageBox("Alliance Raid",
                                    "An error occurred or too much time passed reserving this raid node. Try again.");
    Back();
}
