/*
 * Fills in the details of the chosen raid node and starts a fight there. UpdateSelectedNodeInfo is
 * the centre: it switches between the map's overlays and the details, joins the node's fixed
 * record with the raid's live info, and leads through the Show methods. Reward cards and battle
 * history are redone only when the node changes or, for the history, its list of battles. Loading
 * the history and setting out are coroutines, so both check after their wait that the panel is
 * open and that the request or node is still the one they began with.
 */
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "alliance/raid_map/AllianceRaidMapPanel.h"
#include "alliance/raid_map/AllianceRaidNodeOverlay.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "alliance/raid_map/RaidNodeOfficerCommandPopup.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "battle_setup/RaidSelectState.h"
#include "engine/base/Clone.h"
#include "meta/home/HomeState.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/net/BattleRequests.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "net/HttpManager.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/controls/QLVButton.h"
#include "ui/FillRows.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

void AllianceRaidMapPanel::InitSelectedNode() {
    _battleButton->OnClick.AddListener(this, &AllianceRaidMapPanel::OnBattleStart);
    _nodeNotesAddButton->OnClick.AddListener(this, &AllianceRaidMapPanel::OnEditSelectedNodeComment);
    for (const Ref<Button>& button : _nodeSelectedCloseButtons)
        button->OnClick.AddListener(this, &AllianceRaidMapPanel::Deselect);
}

// Leaves the clearing to the scene, which calls back SetSelected with null.
void AllianceRaidMapPanel::Deselect() {
    if (_raidSceneState)
        _raidSceneState->OnRaidNodeSelected(nullptr);
}

const AllianceRaidNodeInfo* AllianceRaidMapPanel::SelectedInfo() const {
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    return raid && SelectedNode() ? raid->NodeInfos.Find(SelectedNode()->_guid) : nullptr;
}

/// What the player has scrolled to stays there while he looks at the same node.
void AllianceRaidMapPanel::UpdateSelectedNodeInfo() {
    _overlayGroup->SetActive(!SelectedOpen());
    _raidNodeOverlayParent->SetActive(!SelectedOpen());
    _nodeSelectedParent->SetActive(SelectedOpen());
    const AllianceRaidNodeInfo* info = SelectedInfo();
    // Stays null without a selection, a raid, info or a battle, so the one test below covers all
    // four.
    const BattleData* battle = info ? SelectedNode()->_battle.Data() : nullptr;
    // Exchanged before the early return, so that an update without a selection records null. If A
    // is drawn, then nothing, then A again, the second A counts as another node: it scrolls to the
    // top and loads its history afresh.
    const bool isAnother = std::exchange(_shownNode, SelectedNode()) != SelectedNode();
    if (!battle)
        return;
    _nodeNotesGroup->SetActive(!info->OfficerNote.empty());
    // An officer's own words, so they are set as plain text and not read for tags.
    _nodeNotesText->SetPlainText(info->OfficerNote);
    _nodeNotesAddButton->SetActive(_accountManager->IsAllianceOfficer());
    _selectedTitleText->SetText(battle->_name);
    ShowStatus(*info);
    ShowRecommendations(*battle);
    ShowRestrictions(*battle);
    ShowClearEffects();
    // ShowBonusReward makes cards only while the parent is empty, so the former node's cards must
    // go first.
    if (isAnother)
        _selectedBonusRewardsItemCardsParent->DestroyChildren();
    ShowBonusReward(*info);
    ShowModifiers();
    ShowProgress(*info);
    if (isAnother)
        _selectedScroll->SetPosition(0);
    // Comparing the ids spares a request when the same node is drawn again and nothing new was
    // fought there.
    if (isAnother || _shownBattles != info->PreviousBattleResults) {
        // Another node's fights vanish at once; for the same node the old rows stay until the new
        // ones arrive.
        if (isAnother)
            FillHistory({});
        _shownBattles = info->PreviousBattleResults;
        Start(ShowBattleHistory(_shownBattles));
    }
}

// Sets the status line and decides whether the player may fight. The button gives way to the
// fighter's name only when someone else holds the node: a fight of his own leaves it visible and
// pressable, while a locked or completed node shows it but it can't be pressed.
void AllianceRaidMapPanel::ShowStatus(const AllianceRaidNodeInfo& info) {
    using enum AllianceRaidNodeState;
    _selectedStatusText->SetText(info.State == NotAvailable ? "Locked" : info.State == Completed ? "Completed" : "Active");
    // What is still kept for himself, after a restart or a lost answer, is open to him.
    const bool isTaken = info.State == BattleInProgress && info.InProgressMemberId != PlayerAccount().Id;
    _battleButton->SetActive(!isTaken);
    _battleButton->SetInteractable(info.State == Available || info.State == BattleInProgress);
    _nodeSelectedBattleInProgressGroup->SetActive(isTaken);
    if (isTaken)
        _nodeSelectedBattleInProgressText->SetPlainText(AllianceRaidNodeOverlay::FighterIn(info).value_or("???"));
}

void AllianceRaidMapPanel::ShowRecommendations(const BattleData& battle) {
    const bool isShown = battle._recommendedCharacterLevel >= 1 && battle._recommendedGearTier > 0;
    _selectedReccomendedDifficultyGroup->SetActive(isShown);
    if (!isShown)
        return;
    _selectedRecLevelText->SetText(Format("Lv {0}", battle._recommendedCharacterLevel));
    _selectedGearLevelText->SetText(UIUtility::ToRoman(battle._recommendedGearTier));
    _selectedGearLevelText->SetColor(Records().Get<EquipmentGlobalsData>()->TierColor(battle._recommendedGearTier));
}

// Each demand begins with a line break, since the result follows a heading: a tier of 5 and the
// tank role put "5* or above" and "Role - Tank" on two lines below it. Without demands the text is
// empty.
static std::string TextOf(const CharacterRequirementData& requirement) {
    std::string text;
    auto add = [&text](const std::string& line) { text += "\n" + line; };
    if (requirement._tierRestriction > 0)
        add(Format("{0}* or above", requirement._tierRestriction));
    if (requirement._categoryRestriction != ClassCategoryType::Any)
        add("Class - " + ClientCharacterUtility::GetDisplayString(requirement._categoryRestriction));
    // A class is shown by the name of its first unit, and left out if it has none.
    if (const ClassData* kind = requirement._classRestriction)
        if (const auto units = ClientCharacterUtility::GetUnitDataFromClass(kind); !units.empty())
            add(units.front()->_name);
    for (const FactionData* faction : requirement._factionRestrictions)
        if (faction)
            add("Faction - " + faction->_name);
    switch (requirement._roleRestriction) {
    case ClassRoleType::Tank: add("Role - Tank"); break;
    case ClassRoleType::Support: add("Role - Support"); break;
    case ClassRoleType::Damage: add("Role - Damage"); break;
    case ClassRoleType::Any: break;
    }
    return text;
}

void AllianceRaidMapPanel::ShowRestrictions(const BattleData& battle) {
    _selectedRestrictionssGroup->SetActive(battle._useCharacterRestrictions);
    _selectedRestrictionssEmptyGroup->SetActive(!battle._useCharacterRestrictions);
    if (!battle._useCharacterRestrictions)
        return;
    bool isLeader = false;
    const CharacterRequirementData* first = ClientCharacterUtility::FirstCharacterRequirement(&battle, &isLeader);
    // Just the first requirement is written out. If there is none, the heading stands alone.
    _selectedRestrictionsText->SetText((isLeader ? "Leader must be: " : "ALL must be: ") + (first ? TextOf(*first) : ""));
}

/// Each other node once, with the first of its modifiers that this one switches.
auto AllianceRaidMapPanel::GetNodesCurrentNodeAffectsEncounterModifiers(const AllianceRaidBattleNodeData* node) const
    -> std::vector<std::pair<const Modifier*, const AllianceRaidBattleNodeData*>> {
    std::vector<std::pair<const Modifier*, const AllianceRaidBattleNodeData*>> affected;
    for (const AllianceRaidBattleNodeData* other : AllianceRaidUtility::GetAllRaidNodes(_raidSceneState->RaidData())) {
        const auto found = std::ranges::find(other->_encounterModifiers, node->_guid,
                                             [](const Modifier& modifier) { return modifier._unlockNode._guid; });
        if (found != other->_encounterModifiers.end())
            affected.emplace_back(&*found, other);
    }
    return affected;
}

void AllianceRaidMapPanel::ShowClearEffects() {
    const auto affected = GetNodesCurrentNodeAffectsEncounterModifiers(SelectedNode());
    _selectedClearEffectsGroup->SetActive(!affected.empty());
    if (affected.empty())
        return;
    std::string lines;
    for (auto& [modifier, node] : affected)
        lines += (lines.empty() ? "" : "\n") + modifier->_uiName;
    _selectedClearEffectsHeaderText->SetText(affected.back().first->_modifierType ==
                                                     EncounterModifierType::EncounterParameterEnableOnClear
                                                 ? "When Cleared - <b>Add</b> effect to node:"
                                                 : "When Cleared - <b>Remove</b> effect from node:");
    const BattleData* battle = affected.front().second->_battle;
    _selectedClearEffectsNodeText->SetText(battle ? battle->_name : "");
    _selectedClearEffectsText->SetText(lines);
}

void AllianceRaidMapPanel::ShowBonusReward(const AllianceRaidNodeInfo& info) {
    const LootBoxData* reward = SelectedNode()->_completionReward;
    _selectedBonusRewardsGroup->SetActive(reward != nullptr);
    _selectedBonusRewardsAchieved->SetActive(info.State == AllianceRaidNodeState::Completed);
    // Cards are made once and kept through later redraws of the same node; UpdateSelectedNodeInfo
    // empties the parent when the node changes.
    if (reward && _selectedBonusRewardsItemCardsParent->Children().empty())
        for (const LootData& loot : LootUtility::AllPossibleLoot(reward, true, false))
            RewardUtility::GetRewardCard(loot, _selectedBonusRewardsItemCardsParent.Get(),
                                         AspectRatioFitterType::ListAspectRatioFitter);
}

void AllianceRaidMapPanel::ShowModifiers() {
    const AllianceRaidBattleNodeData& node = *SelectedNode();
    const bool isShown = !node._encounterModifiers.empty() || !node._battleModifiersText.empty();
    _selectedModifiersGroup->SetActive(isShown);
    if (!isShown)
        return;
    auto colored = [](const Color& color, const std::string& text) {
        // Shares are clamped first, so each fits two hex digits: red 1, green 0.2, blue 0 and
        // alpha 1 give #FF3300FF.
        auto byte = [](float share) { return RoundToInt(std::clamp(share, 0.f, 1.f) * 255); };
        return Format("<color=#{0:X2}{1:X2}{2:X2}{3:X2}>{4}</color>", byte(color.r), byte(color.g), byte(color.b), byte(color.a),
                      text);
    };
    std::string text;
    auto add = [&text](const std::string& line) { text += (text.empty() ? "" : "\n") + line; };
    // An active modifier is listed in its own colour. An inactive one is listed, struck out, only
    // if a clear was to disable it, which shows what is already gone; one that a clear would
    // enable is left out until then.
    for (const Modifier& modifier : node._encounterModifiers)
        if (AllianceRaidUtility::IsEncounterModifierActive(modifier, _accountManager->AllianceRaid()))
            add("- " + colored(_activeModifierTextColor, modifier._uiName));
        else if (modifier._modifierType == EncounterModifierType::EncounterParameterDisableOnClear)
            add("- <s>" + colored(_inactiveModifierTextColor, modifier._uiName) + "</s>");
    if (!node._battleModifiersText.empty())
        add(node._battleModifiersText);
    // The text is empty here when the node has modifiers but none of them was listed.
    _selectedModifiersText->SetText(text.empty() ? colored(_inactiveModifierTextColor, "No active modifiers") : text);
}

void AllianceRaidMapPanel::ShowProgress(const AllianceRaidNodeInfo& info) {
    const bool isRaid = SelectedNode()->_nodeType == AllianceRaidNodeType::Raid;
    const auto [text, share] = AllianceRaidNodeOverlay::ProgressOf(info, *SelectedNode());
    _nodeSelectedRaidParent->SetActive(isRaid);
    _nodeSelectedDungeonParent->SetActive(!isRaid);
    (isRaid ? _nodeSelectedStarRaidProgress : _nodeSelectedDungeonStarProgress)->SetFill(share);
    (isRaid ? _nodeSelectedStarRaidProgressText : _nodeSelectedStarDungeonProgressText)->SetText(text);
}

// What was fought there.

Task<> AllianceRaidMapPanel::ShowBattleHistory(std::vector<std::string> battles) {
    // Numbers the requests so that a late answer can't replace a newer one. If node A asks as 1
    // and node B as 2 before A's answer comes, A finds 2 in _historyRequests and stops.
    const int request = ++_historyRequests;
    _historyText->SetActive(battles.empty());
    _battleHistoryLoading->SetActive(!battles.empty());
    std::vector<Shared<BattleResult>> results;
    if (!battles.empty()) {
        const auto reply = co_await _networkManager->GetBattleResults(battles);
        // Both may have changed during the wait. An outdated request leaves the loading sign
        // alone, for it now belongs to the newer one.
        if (request != _historyRequests || State() != PanelState::Open)
            co_return;
        _battleHistoryLoading->SetActive(false);
        if (reply.Value)
            results = reply.Value->BattleResults;
    }
    FillHistory(results);
}

void AllianceRaidMapPanel::FillHistory(const std::vector<Shared<BattleResult>>& results) {
    FillRows(_battleHistories, results,
             [this](BattleHistoryItem& row, const Shared<BattleResult>& result) { row.Init(result, SelectedInfo(), nullptr); });
}

// What the player does about it.

/// Once his last fight is counted: with that the server frees the place that he holds.
Task<> AllianceRaidMapPanel::SetOut() {
    // Kept in a named local so that it lasts through the wait until the coroutine returns, on each
    // path out; as a temporary it would be gone after this line.
    const auto untilSquadsOpen = _gameStateManager->GetState<RewardState>()->HoldBack();
    const AllianceRaidBattleNodeData* node = SelectedNode();
    bool isCounted = false;
    {
        // The inner block ends the waiting guard before a message or the next screen opens.
        const WaitingGuard waiting;
        isCounted = co_await KeptFight::Claim();
    }
    if (!isCounted)
        co_return void(MessageBoxPanel::ShowMessageBox("Alliance Raid Error", CONNECTION_LOST));
    const AllianceRaidNodeInfo* info = SelectedInfo();
    // The raid may have been refreshed during the wait. The button holds the last drawn verdict on
    // the node: if that was completed meanwhile and redrawn, the button can't be pressed and
    // nothing starts.
    if (State() != PanelState::Open || !info || SelectedNode() != node || !_battleButton->Interactable())
        co_return;
    // The info is copied because the account's raid may be replaced while the battle is being set
    // up. All is gathered before Close, while the selection still stands.
    const BattleStartParameters battle{.BattleData = SelectedNode()->_battle,
                                       .AllianceRaidNodeInfo = std::make_shared<AllianceRaidNodeInfo>(Cloned(*info))};
    Close(true);
    _gameStateManager->GetState<RaidSelectState>()->EnterStateRaidConfig(battle);
}

void AllianceRaidMapPanel::OnEditSelectedNodeComment() {
    // Asked again at the press, since his rank may have changed after the button was last drawn.
    if (SelectedOpen() && _accountManager->IsAllianceOfficer())
        Reopen<RaidNodeOfficerCommandPopup>()->Init(SelectedNode());
}
