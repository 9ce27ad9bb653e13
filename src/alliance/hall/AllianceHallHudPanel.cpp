/*
 * Runs the alliance hall's screen, which has a home view with the alliance's level, currencies and
 * raid, and a zoom view of one altar. SelectAltar switches between them by setting or clearing
 * _selectedAltar. The alliance's data is read from the account manager at each update, so a change
 * there only needs the views to be drawn again. The arrows and the zoom's back button lead to the
 * scene script, which has to be set before they are used.
 */
#include "alliance/hall/AllianceHallHudPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/AlliancePanel.h"
#include "alliance/hall/AllianceHallAltarBuildContainer.h"
#include "alliance/hall/AllianceHallSceneScript.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/animation/ClipPlayer.h"
#include "meta/home/HomeState.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/stats/StatCurveData.h"
#include "model/time/UnixTimeUtility.h"
#include "realtime/ChatHUD.h"
#include "rewards/RewardUtility.h"
#include "services/DebugMember.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(AllianceHallHudPanel, _altarHomeHUDObject, _backButton, _topBarTitle, _allianceLevel, _allianceLevelProgress,
       _allianceProgressSlider, _chatHud, _raidCurrencyText, _raidCurrenyIcon, _raidCurrencyDeepLinkButton, _raidCurrency2Text,
       _raidCurreny2Icon, _raidCurrency2DeepLinkButton, _raidButton, _raidProgressObject, _raidProgressText, _raidButtonBadge,
       _openAlliancePanelButton, _altarZoomObject, _altarZoomBackButton, _dailyDonationLimitReachedColor,
       _dailyDonationOkToDonateColor, _listItem, _levelUpAnimation, _altarLabelObject, _altarLabelNotMaxInfoObject,
       _altarLabelLevel, _altarLabelTitle, _altarLabelXPSlider, _altarLabelXPProgressNumbers, _altarDefaultMenuObject,
       _altarDefaultManageButton, _altarDefaultManageButtonBadge, _altarDefaultLeftArrowButton, _altarDefaultRightArrowButton,
       _altarDefaultButtonObject, _altarDefaultInfoButton, _altarDefaultLevelButton, _altarDefaultXPProgressNums,
       _altarDefaultMaxLevelReachedText, _altarDefaultLevelAllianceText, _altarDefaultDailyRewardsObject,
       _altarDefDailyRewardsContent, _altarNotBuiltDefaultMenuText, _altarDefaultMenuTurnOffIfNotBuilt, _altarBuildMenuObject,
       _altarBuildMenuBackButton, _altarBuildContainerTransform, _altarBuildContainerList, _altarBuildConfirmationObject,
       _altarBuildCurrentTitle, _altarBuildCurrentName, _altarBuildCurrentContent, _altarBuildNextObject, _altarBuildNextName,
       _altarBuildNextContent, _altarBuildConfirmedButton, _altarBuildCancelButton, _altarItemListMenuObject,
       _altarItemListBackButton, _altarItemListScrollRect, _altarItemListContent, _altarItemListDropDownSort,
       _alterItemListAutoSelectButton, _itemXPDonationMenu, _itemToDonateXP, _itemTotalToDonateNumber, _itemDonationXPSlider,
       _itemStartSliderXPNumber, _itemMaxSliderXPNumber, _itemTotalXPToDonate, _itemSliderAddButton, _itemSliderMinusButton,
       _itemCurrentExpProgress, _itemXPCancelButton, _itemXPConfirmButton, _xpDonateConfirmationMenu,
       _xpDonateConfirmationDescriptionText, _xpDonateItemsScrollRect, _xpDonateItemsContent, _xpDonateCancelButton,
       _xpDonateAcceptButton)
DEBUG_MEMBER(AllianceHallHudPanel::DebugAltarLevelUp, DebugButtonAttribute("Alliance/Altar Level Up"))

void AllianceHallHudPanel::Init() {
    Panel::Init();
    // The two currency listeners refer to this object long after Init has returned, so it has to
    // live as long as they do.
    const GlobalsData& globals = *_staticDataManager->Globals();
    _backButton->OnClick.AddListener(this, &AllianceHallHudPanel::OnBackButton);
    // The reference makes the listener use what Screens::Alliance holds at the click instead of a
    // copy taken now.
    _openAlliancePanelButton->OnClick.AddListener(this, std::cref(Screens::Alliance));
    _raidButton->OnClick.AddListener(this, std::cref(Screens::AllianceRaids));
    _raidCurrencyDeepLinkButton->OnClick.AddListener(this, [&] { AlliancePanel::ShowSources(globals._allianceRaidCurrency); });
    _raidCurrency2DeepLinkButton->OnClick.AddListener(this, [&] { AlliancePanel::ShowSources(globals._allianceRaidCurrency2); });
    // The script is looked up at the click, so it may be set after Init.
    _altarZoomBackButton->OnClick.AddListener(this, [this] { _allianceHallSceneScriptReference->DeselectAltar(); });
    _altarDefaultLeftArrowButton->OnClick.AddListener(this,
                                                      [this] { _allianceHallSceneScriptReference->MoveToAdjacentAltar(-1); });
    _altarDefaultRightArrowButton->OnClick.AddListener(this,
                                                       [this] { _allianceHallSceneScriptReference->MoveToAdjacentAltar(1); });
    _altarDefaultInfoButton->OnClick.AddListener(this, &AllianceHallHudPanel::DisplayAltarHelpText);
    InitBuildMenu();
    InitDonation();
    _chatHud->Init();
    _accountManager->OnAllianceDataUpdated.AddListener(this, &AllianceHallHudPanel::OnAllianceUpdated);
}

void AllianceHallHudPanel::SetAllianceHallScriptReference(AllianceHallSceneScript* script) {
    _allianceHallSceneScriptReference = script;
}

void AllianceHallHudPanel::OnOpen() {
    Panel::OnOpen();
    // Each opening starts with the home view. The index isn't read when not zooming in.
    SelectAltar(false, INT_MAX);
}

void AllianceHallHudPanel::OnFrame() {
    // The time left changes without any news from the account, so it is written in each frame
    // while it shows. Once the text is empty the object is hidden and this stops, until
    // UpdateHomeHud shows it again.
    if (State() == PanelState::Open && _raidProgressObject->ActiveInHierarchy())
        ShowRaidProgress();
}

// Null without alliance info as well as for info without an alliance, so callers have to check.
const Alliance* AllianceHallHudPanel::OwnAlliance() const {
    const AllianceInfo* info = _accountManager->AllianceInfo();
    return info ? info->Alliance.get() : nullptr;
}

void AllianceHallHudPanel::OnAllianceUpdated(Shared<Alliance> alliance) {
    // A closed panel can skip this, because opening it draws the home view anew.
    if (!alliance || State() != PanelState::Open)
        return;
    UpdateHomeHud();
    // The zoom view may be drawn only with an altar selected, since its methods read the index
    // without asking.
    if (_selectedAltar)
        UpdateZoomHud();
}

void AllianceHallHudPanel::OnBackButton() {
    if (HomeState* home = HomeState::Current())
        home->ChangeToGuildHallState();
    else
        Log::Error("not home state?");
}

void AllianceHallHudPanel::DoLevelUpAnimation() {
    if (_levelUpAnimation)
        _levelUpAnimation->Play();
}

// From afar.

void AllianceHallHudPanel::UpdateHomeHud() {
    const Alliance* alliance = OwnAlliance();
    if (!alliance)
        return;
    const GlobalsData& globals = *_staticDataManager->Globals();
    const AllianceProgression& progress = alliance->AllianceProgression;
    const int needed = globals._allianceLevelXPCurve->Evaluate(progress.CurrentLevel);
    // With 20 values in the curve, level 20 and above count as the top.
    const bool isAtTop = progress.CurrentLevel >= int(globals._allianceLevelXPCurve->_values.size());
    _topBarTitle->SetPlainText(alliance->Name);
    _allianceLevel->SetText(std::to_string(progress.CurrentLevel));
    _allianceLevelProgress->SetText(isAtTop ? "Max Level" : Format("({0}/{1})", progress.XPProgress, needed));
    _allianceProgressSlider->SetRange(0, float(needed));
    _allianceProgressSlider->SetValue(float(progress.XPProgress));

    AlliancePanel::ShowCurrency(*alliance, globals._allianceRaidCurrency, *_raidCurrencyText, *_raidCurrenyIcon);
    AlliancePanel::ShowCurrency(*alliance, globals._allianceRaidCurrency2, *_raidCurrency2Text, *_raidCurreny2Icon);

    const AllianceRaid* raid = alliance->RaidInfo.get();
    // The badge is for a raid that is running and started later than the one last viewed. Both
    // times are compared as unix time.
    _raidButtonBadge->SetActive(raid && raid->State == AllianceRaidState::InProgress &&
                                UnixTimeUtility::ToUnixTime(_accountManager->UserPrefs()->LastViewedRaidStarted) <
                                    raid->StartTime);
    ShowRaidProgress();
}

void AllianceHallHudPanel::ShowRaidProgress() {
    const std::string progress = GetRaidProgressText(_accountManager->AllianceRaid());
    // An empty text means that there is nothing to tell, so its object is hidden too.
    _raidProgressObject->SetActive(!progress.empty());
    _raidProgressText->SetText(progress);
}

std::string AllianceHallHudPanel::GetRaidProgressText(const AllianceRaid* raidInfo) {
    // Rounds to whole seconds and stops at 0: 12.6 seconds ahead counts as 13, and a moment that
    // has passed as 0 until the raid's state changes.
    auto until = [](double moment) {
        return UIUtility::FormatTimeSpan(std::max(0.0, std::nearbyint(moment - UnixTimeUtility::Now())));
    };
    // No raid is treated like one that hasn't started, which ends in the default and its empty
    // text.
    switch (raidInfo ? raidInfo->State : AllianceRaidState::NotStarted) {
    case AllianceRaidState::Scheduled: return "Starts in " + until(raidInfo->StartTime);
    case AllianceRaidState::InProgress: return "Ends in " + until(raidInfo->EndTime);
    case AllianceRaidState::WaitForFinalResults: return "Tallying Results " + until(raidInfo->EndResultsTime);
    case AllianceRaidState::Completed: return "Complete";
    default: return "";
    }
}

// Close to an altar.

void AllianceHallHudPanel::SelectAltar(bool zoomIn, int altarIndex) {
    _altarHomeHUDObject->SetActive(!zoomIn);
    _altarZoomObject->SetActive(zoomIn);
    // Closed at every switch, so that going from one altar to the next doesn't leave the last
    // one's menus open.
    CloseExtraZoomMenus();
    if (zoomIn) {
        // Set before drawing, because the zoom view finds its altar through this index.
        _selectedAltar = altarIndex;
        UpdateZoomHud();
    } else {
        _selectedAltar.reset();
        UpdateHomeHud();
    }
}

void AllianceHallHudPanel::CloseExtraZoomMenus() {
    OnCloseInventoryButton();
    OnCloseBuildConfirmButton();
    _altarBuildMenuObject->SetActive(false);
}

// Null means that no altar is selected, that there is no alliance or that the altar is still
// locked. The pointer leads into the alliance's own list, so it is fetched anew for each use and
// not kept across an update.
const AllianceStatue* AllianceHallHudPanel::SelectedAltar() const {
    const Alliance* alliance = OwnAlliance();
    if (!_selectedAltar || !alliance)
        return nullptr;
    const AllianceStatueInfo& altars = alliance->AllianceStatueInfo;
    // Both the alliance's limit and the length of the list bound the index. With a limit of 3 and
    // 5 statues, indices 0 to 2 are open and 3 is locked.
    const int open = std::min(altars.CurrentMaxStatueCount, int(altars.Statues.size()));
    return *_selectedAltar < open ? &altars.Statues[size_t(*_selectedAltar)] : nullptr;
}

void AllianceHallHudPanel::UpdateZoomHud() {
    UpdateAltarLabelMenu();
    UpdateAltarDefaultMenu();
}

void AllianceHallHudPanel::UpdateAltarLabelMenu() {
    const AllianceStatue* altar = SelectedAltar();
    // This gives three cases: no altar is locked, an altar without a function is open but not
    // built, and with both it is built.
    const auto* function = altar ? _staticDataManager->Get<AllianceStatueData>(altar->StatueId, true) : nullptr;
    _altarLabelObject->SetActive(altar != nullptr);
    _altarLabelNotMaxInfoObject->SetActive(function != nullptr);
    _altarLabelTitle->SetText(function ? function->_statueName : "Altar Not Built");
    if (!function)
        return;
    // From here on the altar is there too, as a function is found only through one.
    const int cost = _staticDataManager->Get<AllianceStatueGlobalsData>()->_statueUpgradeCosts->Evaluate(altar->Level);
    const bool canRise = altar->Level < OwnAlliance()->AllianceStatueInfo.MaxUpgradeLevel;
    _altarLabelLevel->SetText(NumberText(altar->Level, "N0"));
    _altarLabelXPSlider->SetRange(1, float(cost));
    // At the limit the slider takes the cost as its value and so stands at its end, whatever XP
    // the altar has.
    _altarLabelXPSlider->SetValue(float(canRise ? altar->XPProgress : cost));
    _altarLabelXPProgressNumbers->SetText(canRise ? Format("{0:N0}/{1:N0}", altar->XPProgress, cost) : "Max Level");
}

void AllianceHallHudPanel::UpdateAltarDefaultMenu() {
    const AllianceStatue* altar = SelectedAltar();
    const auto* function = altar ? _staticDataManager->Get<AllianceStatueData>(altar->StatueId, true) : nullptr;
    for (const Ref<Object>& part : _altarDefaultMenuTurnOffIfNotBuilt)
        part->SetActive(function != nullptr);
    // With a total of 5 altars the left arrow works from index 1 on, and the right one up to index
    // 3.
    _altarDefaultLeftArrowButton->SetInteractable(*_selectedAltar > 0);
    _altarDefaultRightArrowButton->SetInteractable(*_selectedAltar <
                                                   _allianceHallSceneScriptReference->AllianceAltarTotalNumbers() - 1);
    _altarDefaultInfoButton->SetActive(altar != nullptr);
    // An open altar can be managed whether it is built or not, but only by officers.
    _altarDefaultManageButton->SetActive(altar && _accountManager->IsAllianceOfficer());
    _altarDefaultManageButtonBadge->SetActive(!function);
    _altarNotBuiltDefaultMenuText->SetActive(!function);
    _altarNotBuiltDefaultMenuText->SetText(function ? "" : WhyNotBuilt());
    // Both texts are hidden first, because ShowBuiltAltar, which chooses between them, runs only
    // for a built altar. Otherwise they would stay from the altar shown before.
    _altarDefaultLevelAllianceText->SetActive(false);
    _altarDefaultMaxLevelReachedText->SetActive(false);
    if (function)
        ShowBuiltAltar(*altar, *function);
}

// Needs a selected altar and an alliance, which UpdateAltarDefaultMenu has made sure of by finding
// the function.
void AllianceHallHudPanel::ShowBuiltAltar(const AllianceStatue& altar, const AllianceStatueData& function) {
    const int levels = int(_staticDataManager->Globals()->_allianceLevelXPCurve->_values.size());
    // With 20 levels in the curve and a present limit of 10, an altar of level 9 can rise and one
    // of level 10 waits for the alliance. Only when the limit no longer lets it rise at level 20
    // is it shown as the highest.
    const bool canRise = altar.Level < OwnAlliance()->AllianceStatueInfo.MaxUpgradeLevel;
    _altarDefaultButtonObject->SetActive(canRise);
    _altarDefaultLevelAllianceText->SetActive(!canRise && altar.Level < levels);
    _altarDefaultMaxLevelReachedText->SetActive(!canRise && altar.Level >= levels);
    // Items can be selected automatically only while the altar can rise and some of the player's
    // allowance is left.
    _alterItemListAutoSelectButton->SetInteractable(canRise && Donated() < Allowance());
    ShowContribution(_altarDefaultXPProgressNums);
    FillCards(_currentAltarRewardlist, _altarDefDailyRewardsContent, DailyLoot(function));
}

std::string AllianceHallHudPanel::WhyNotBuilt() const {
    // The text is asked for only when no function was found, so an altar here is open and merely
    // lacks one.
    if (SelectedAltar())
        return "This Altar needs to be assigned a function by the Alliance Leader or Officers.";
    int level = 0;
    // The call fills in the level before Format reads it, since the condition is evaluated first.
    // If the slot can't be built at any level, the other text is used and the number isn't needed.
    return AllianceUtility::IsAllianceStatueSlotBuildable(*_selectedAltar, _staticDataManager->Get<AllianceStatueGlobalsData>(),
                                                          &level)
               ? Format("This Altar will be unlocked when your Alliance reaches Level {0}.", level)
               : "This Altar may be unlocked in a future game update.";
}

void AllianceHallHudPanel::ShowContribution(const Ref<Text>& text) const {
    text->SetText(Format("Daily XP Contribution: {0:N0} / {1:N0}", Donated(), Allowance()));
    // The limit itself already counts as reached: 499 of 500 has the one colour, 500 of 500 the
    // other.
    text->SetColor(Donated() < Allowance() ? _dailyDonationOkToDonateColor : _dailyDonationLimitReachedColor);
}

/// What a function brings at the selected altar's level.
std::vector<LootData> AllianceHallHudPanel::DailyLoot(const AllianceStatueData& function) const {
    // An altar above the present limit brings what the limit allows: level 12 with a limit of 10
    // gets the reward of level 10. This needs a selected altar.
    const int level = std::min(SelectedAltar()->Level, OwnAlliance()->AllianceStatueInfo.MaxUpgradeLevel);
    const LootBoxData* box = AllianceUtility::DailyRewardOf(function, level);
    // Without a box the list is empty, and FillCards then removes all cards.
    return box ? LootUtility::AllPossibleLoot(box, true, false) : std::vector<LootData>();
}

// Fits the list to the loot and uses again what is already there. Surplus items are destroyed from
// the end, new ones are made under the content, and the rest get new data: with 5 items and 3
// pieces of loot, the last two go.
void AllianceHallHudPanel::FillCards(std::vector<InventoryListItem>& list, const Ref<Object>& content,
                                     const std::vector<LootData>& loot, bool useCustomTap) {
    for (; list.size() > loot.size(); list.pop_back())
        list.back().ListItem->Destroy();
    for (size_t i = 0; i < loot.size(); i++) {
        if (i == list.size())
            list.push_back({.ListItem = &_listItem.Instantiate(content.Get())->Owner()});
        InventoryListItem& item = list[i];
        // A card is kept only for loot of the same type. Data still holds the loot of the last
        // filling here, so it may be overwritten only after this check. The exchange empties the
        // reference, which makes the next step create a new card.
        if (item.RewardCard && item.Data._lootType != loot[i]._lootType)
            std::exchange(item.RewardCard, {})->Owner().Destroy();
        if (!item.RewardCard)
            item.RewardCard =
                RewardUtility::GetRewardCard(loot[i], item.ListItem.Get(), AspectRatioFitterType::AspectRatioFitter);
        item.Data = loot[i];
        // If there is no card for this loot, the item stays in the list but hidden, so that list
        // and loot keep the same indices.
        item.ListItem->SetActive(bool(item.RewardCard));
        if (!item.RewardCard)
            continue;
        item.RewardCard->Initialize(loot[i], nullptr);
        // Without this, the card's tap action is left as it is.
        if (useCustomTap)
            item.RewardCard->CustomTapAction = [this](RewardCard* card) { OnInventoryItemPressed(card); };
    }
}

/// "900 Gold", of the first thing that a table gives.
static std::string FirstOf(const LootTable& table) {
    const std::vector<LootData>& loot = table._weightedLoot;
    return loot.empty() ? "" : Format("{0} {1}", loot.front()._amount, UIUtility::GetItemName(loot.front()));
}

void AllianceHallHudPanel::DisplayAltarHelpText() {
    const AllianceStatue* altar = SelectedAltar();
    // A locked altar has nothing to explain, while one that is open but not built gets the general
    // help below.
    if (!altar)
        return;
    const auto* function = _staticDataManager->Get<AllianceStatueData>(altar->StatueId, true);
    if (!function) {
        DetailsHelpPanel::ShowHelpBox("Altar Help", "Altars provide valuable daily rewards to players. Build an Altar (Officers "
                                                    "only) to view more info about a specific Altar.");
        return;
    }
    std::string message = "Rewards Per Altar Level:\n\n";
    // The boxes stand in the order of the levels, beginning with 1. Of each box at most the first
    // two tables are named, as in "Level 1: 900 Gold; 50 Silver".
    for (int level = 1; const LootBoxData* box : function->_rewardsPerUpgrade) {
        const auto& tables = box->_lootTables;
        message += Format("Level {0}: {1}{2}\n", level++, tables.empty() ? "" : FirstOf(tables[0]),
                          tables.size() > 1 ? "; " + FirstOf(tables[1]) : "");
    }
    DetailsHelpPanel::ShowHelpBox(function->_statueName + " Rewards Info", message);
}

void AllianceHallHudPanel::DebugAltarLevelUp() {
    // A static method has no panel of its own, so it looks up the one that the UI manager holds.
    const auto* panel = ServiceLocator::Get<UIManager>()->Get<AllianceHallHudPanel>();
    // Nothing happens unless the panel is open and the selected altar is unlocked.
    if (const AllianceStatue* altar = panel->State() == PanelState::Open ? panel->SelectedAltar() : nullptr)
        Start(panel->_accountManager->AddAllianceStatueXP(altar->GUID, {}, {}, true));
}
