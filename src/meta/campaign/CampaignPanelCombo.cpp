/*
 * Runs the map screen in three levels: campaign, world, battle. Initialise and SelectBattle choose
 * where to start, set the tabs and go through ShowCampaign to UpdateWorldList, which rebuilds the
 * world rows and then calls UpdateBattleList to fill the battle nodes and select one. Clicks enter
 * the same chain lower down, a world at UpdateWorldList and a battle at OnBattleSelected. World
 * rows are made anew each time but battle nodes are reused, so the selection has to be cleared
 * before the nodes are filled again. Scrolling waits for OnLateFrame.
 */
#include "meta/campaign/CampaignPanelCombo.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/base/Log.h"
#include "meta/campaign/BattleRewards.h"
#include "meta/campaign/BreadcrumbCampaignPanelCombo.h"
#include "meta/campaign/CampaignNode.h"
#include "meta/campaign/CampaignStarsPanel.h"
#include "meta/campaign/WeaponQuestUnlockRewardIcon.h"
#include "meta/campaign/WorldSelectionListItem.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/units/UnitData.h"
#include "modes/events/EventBattleCardCharacterIconRequirement.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/controls/HelpPageButton.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

FIELDS(CampaignPanelCombo, _topBar, _backButton, _modEnergy, _campaignEnergy, _raidEnergy, _topBarTitle, _helpButton,
       _campaignChoicesToggleGroup, _mainCampaignToggle, _mainCampaignToggleText, _mainCampaignHardToggle,
       _mainCampaignHardToggleText, _modCampaignMagicToggle, _modCampaignMagicToggleText, _modCampaignPhysicalToggle,
       _modCampaignPhysicalToggleText, _backgroundImage, _backgroundHardOverlay, _modMagicBackground, _modPhysicalBackground,
       _worldListScrollRect, _worldListContent, _worldSelectPrefab, _campaignStarsNumbers, _campaignStarsButton, _battleNodeRect,
       _battleNodeArray, _rewardsRect, _weaponUnlockRewardItem, _battleName, _battleRequirements, _farmButton, _farmButtonLock,
       _fightButton, _featureUnlockObject, _featureUnlockText, _unlockedGroup, _lockedGroup, _lockedRequiredCharactersGroup,
       _lockedDefaultText, _characterRequirements, _notEnoughCharactersGroup, _notEnoughCharactersText,
       _notEnoughCharactersButton, _recomendedDamageTypeGroup, _recommendedAttackDamageIcon, _recommendedDefenseDamageIcon,
       _requiredCharactersGroup, _requiredCharacters)

static const GlobalsData& Globals() { return *Records().Globals(); }

static BattleData* Furthest(const CampaignData* campaign, const WorldData* world) {
    return CampaignUtility::GetHighestAvailableBattle(PlayerAccount(), campaign, world);
}

// Looks in the battle's own world, not in the whole campaign, so a return to the map stays in the
// world the player left.
static BattleData* FurthestBeside(const BattleData* battle) {
    const WorldData* world = CampaignUtility::GetWorldForBattle(battle);
    return Furthest(CampaignUtility::GetCampaignForWorld(world), world);
}

// A campaign missing from the globals counts as closed, which keeps its tab hidden.
static bool IsOpen(const CampaignData* campaign) {
    return campaign && CampaignUtility::IsCampaignUnlocked(PlayerAccount(), campaign);
}

void CampaignPanelCombo::Init() {
    AllowBreadcrumb = true;
    Panel::Init();
    _backButton->OnClick.AddListener(this, &CampaignPanelCombo::OnBackButton);
    // The battle is read at the click, so the button follows the selection without being bound
    // again.
    _farmButton->OnClick.AddListener(this, [this] { Screens::Farm(SelectedBattle(), nullptr); });
    _farmButton->OnClickDisabled.AddListener(this, [] { ErrorStingerPanel::Show("Win it with three stars first."); });
    _fightButton->OnClick.AddListener(this, &CampaignPanelCombo::OnFightButton);
    _campaignStarsButton->OnClick.AddListener(this, [this] { _uiManager->Open<CampaignStarsPanel>(); });
    _notEnoughCharactersButton->OnClick.AddListener(this, &CampaignPanelCombo::OpenRecruitShop);
    // Only a switch turned on draws its campaign; one turned off is ignored. SetUpToggles sets the
    // switches silently, so this doesn't run when the code chooses the campaign.
    for (const Tab& tab : Tabs())
        tab.Switch->OnValueChanged.AddListener(this, [this, campaign = tab.Campaign](bool isOn) {
            if (isOn)
                ShowCampaign(campaign, nullptr);
        });
    _topBar->Init(_accountManager, _staticDataManager);
    OnPanelClose.AddListener(_animator.Get(), &Animator::Finish);  // the map has no motion, and would stay behind the rest
}

void CampaignPanelCombo::OnOpen() {
    _topBar->RedrawAll();
    Panel::OnOpen();
}

const WorldData* CampaignPanelCombo::SelectedWorld() const { return _selectedWorld ? _selectedWorld->WorldData() : nullptr; }

BattleData* CampaignPanelCombo::SelectedBattle() const { return _selectedBattle ? _selectedBattle->BattleData() : nullptr; }

std::shared_ptr<Breadcrumb> CampaignPanelCombo::BreadCrumb() {
    auto entry = std::make_shared<BreadcrumbCampaignPanelCombo>(this);
    entry->Campaign = CampaignUtility::GetCampaignForWorld(SelectedWorld());
    entry->Battle = SelectedBattle();
    // Compared within the selected world, just as FurthestBeside will look for it on return. If
    // the player leaves from the fifth battle as the furthest and wins it, he comes back to the
    // sixth once that is open in the same world; if he leaves from the third, he comes back to the
    // third.
    entry->BattleWasHighestAvailable =
        SelectedWorld() && entry->Battle && entry->Battle == Furthest(entry->Campaign, SelectedWorld());
    return entry;
}

void CampaignPanelCombo::Initialise(const CampaignData* campaign) {
    if (!campaign)
        campaign = Globals()._mainCampaign;
    SetUpToggles(campaign);
    ShowCampaign(campaign, nullptr);
}

// The furthest battle is sought first in the same world, then without naming any campaign or
// world. If what is left belongs to no campaign, the main campaign opens instead.
void CampaignPanelCombo::SelectBattle(const BattleData* battle, bool battleWasHighestBreadcrumb) {
    if (battle && (battleWasHighestBreadcrumb || CampaignUtility::IsBattleLocked(PlayerAccount(), battle))) {
        battle = FurthestBeside(battle);
        if (!battle)
            battle = Furthest(nullptr, nullptr);
    }
    const CampaignData* campaign = CampaignUtility::GetCampaignForBattle(battle);
    if (!campaign)
        return Initialise(nullptr);
    SetUpToggles(campaign);
    ShowCampaign(campaign, battle);
}

// Built on each call from the widgets and the globals. A Campaign here may be null, so users of
// the list must allow for it.
std::array<CampaignPanelCombo::Tab, 4> CampaignPanelCombo::Tabs() const {
    return {{{_mainCampaignToggle, _mainCampaignToggleText, Globals()._mainCampaign},
             {_mainCampaignHardToggle, _mainCampaignHardToggleText, Globals()._mainCampaignHard},
             {_modCampaignMagicToggle, _modCampaignMagicToggleText, Globals()._modCampaignMagic},
             {_modCampaignPhysicalToggle, _modCampaignPhysicalToggleText, Globals()._modCampaignPhysical}}};
}

// The tabs go away when neither the magic nor the hard campaign is open, and also when the
// campaign shown has no tab, since no switch could then stand for it.
bool CampaignPanelCombo::ShouldHideTopTabs(const CampaignData* campaign) const {
    if (!IsOpen(Globals()._modCampaignMagic) && !IsOpen(Globals()._mainCampaignHard))
        return true;
    return std::ranges::count(Tabs(), campaign, &Tab::Campaign) == 0;
}

void CampaignPanelCombo::SetUpToggles(const CampaignData* campaign) {
    const bool hidden = ShouldHideTopTabs(campaign);
    // Tabs and title take turns: exactly one of the two is active.
    _campaignChoicesToggleGroup->SetActive(!hidden);
    _topBarTitle->SetActive(hidden);
    for (const Tab& tab : Tabs()) {
        // The main campaign's switch is shown without asking whether it is open.
        tab.Switch->SetActive(tab.Switch == _mainCampaignToggle || IsOpen(tab.Campaign));
        tab.Switch->SetIsOnSilently(tab.Campaign == campaign);
        tab.Label->SetText(tab.Campaign ? tab.Campaign->_name : "");
    }
}

// The campaign must not be null. Without a battle, the world is that of the furthest battle in the
// campaign, and the null is passed on so that UpdateBattleList picks the battle itself.
void CampaignPanelCombo::ShowCampaign(const CampaignData* campaign, const BattleData* battle) {
    UpdateWorldList(*campaign, CampaignUtility::GetWorldForBattle(battle ? battle : Furthest(campaign, nullptr)), battle);
    // Asked for here and not in UpdateWorldList, so a click on a world row doesn't make the list
    // of worlds scroll.
    _worldScroll = true;
}

/// Without a chosen world, the first.
void CampaignPanelCombo::UpdateWorldList(const CampaignData& campaign, const WorldData* chosen, const BattleData* battle) {
    _worldListContent->DestroyChildren();
    _selectedWorld = {};
    // Nodes are reused between worlds. Going from the first battle of one world to the first of
    // another means the same node, and with the old selection still in place OnBattleSelected
    // would return early and leave the old description standing.
    _selectedBattle = {};
    for (int index = 0; const WorldData* world : campaign._worlds) {
        Ref<WorldSelectionListItem> row = _worldSelectPrefab.Instantiate(_worldListContent.Get());
        row->Init(world, ++index);
        row->OnSelected.AddListener(this, &CampaignPanelCombo::OnWorldSelected);
        // The index has already been raised, so the first row is 1. If the chosen world isn't part
        // of this campaign, no row is selected and the battle list stays empty.
        if (chosen ? world == chosen : index == 1) {
            row->SetSelected(true);
            _selectedWorld = row;
        }
        // Only weapon quest worlds get the badge: it is lit when the player meets the requirements
        // of the furthest battle there.
        if (&campaign == Globals()._weaponQuestCampaign) {
            const BattleData* furthest = Furthest(&campaign, world);
            row->TurnOnBadge(furthest && CampaignUtility::MeetsBattleRequirements(PlayerAccount(), furthest));
        }
    }
    // From here on the selected world is read back through SelectedWorld, so these calls must
    // follow the loop.
    ShowSurroundings(campaign);
    ShowRequiredCharacters(campaign);
    UpdateBattleList(battle);
    _centerScrollNextFrame = true;
}

// Besides the energy counters, this decides whether required characters are shown: campaigns that
// pass here don't list them.
static bool CostsCampaignEnergy(const CampaignData* campaign) {
    return campaign == Globals()._mainCampaign || campaign == Globals()._mainCampaignHard ||
           campaign == Globals()._weaponQuestCampaign;
}

void CampaignPanelCombo::ShowSurroundings(const CampaignData& campaign) {
    const WorldData* world = SelectedWorld();
    _helpButton->SetHelpId(campaign._helpTextId);
    _topBarTitle->SetText(campaign._campaignCardSelectTitle.empty() ? campaign._name : campaign._campaignCardSelectTitle);
    _campaignStarsNumbers->SetText(world ? WorldSelectionListItem::StarsText(world) : "");

    // Without a map of its own, a world gets the magic background in the magic campaign and the
    // physical one in any other. The image then keeps its previous sprite.
    const bool hasMap = world && world->_backgroundAsset.HasPath(), isMagic = &campaign == Globals()._modCampaignMagic;
    if (hasMap)
        _backgroundImage->SetSprite(world->_backgroundAsset);
    _backgroundHardOverlay->SetActive(&campaign == Globals()._mainCampaignHard);
    _modMagicBackground->SetActive(!hasMap && isMagic);
    _modPhysicalBackground->SetActive(!hasMap && !isMagic);

    _modEnergy->SetActive(CampaignUtility::IsModCampaign(&campaign));
    _campaignEnergy->SetActive(CostsCampaignEnergy(&campaign));
    _raidEnergy->SetActive(CostsCampaignEnergy(&campaign) || &campaign == Globals()._epicCharactersCampaign);
}

/// Each once, and all with as many stars as the strictest requirement asks for.
static std::vector<Shared<Character>> RequiredCharacters(const WorldData& world) {
    std::vector<const UnitData*> units;
    int tier = 0;
    for (const BattleData* battle : world._battles)
        for (const CharacterRequirementList& squad : battle->_characterRestrictionList)
            for (const CharacterRequirementData& requirement : squad.RequirementsList) {
                // Requirements that name no class are skipped whole, their tier included.
                if (!requirement._classRestriction)
                    continue;
                // Requirements of tier 2 for one unit and tier 4 for another give both of them
                // tier 4.
                tier = std::max(tier, requirement._tierRestriction);
                const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(requirement._classRestriction);
                if (unit && std::ranges::count(units, unit) == 0)
                    units.push_back(unit);
            }
    std::vector<Shared<Character>> characters;
    for (const UnitData* unit : units) {
        // Made for display, with a unit and a tier only. Whether the player owns the unit is
        // looked up later, in ShowRequiredCharacters.
        auto character = std::make_shared<Character>();
        character->UnitDataID = unit->_guid;
        character->CurrentTier = tier;
        characters.push_back(character);
    }
    return characters;
}

void CampaignPanelCombo::ShowRequiredCharacters(const CampaignData& campaign) {
    std::vector<Shared<Character>> required;
    if (SelectedWorld() && !CostsCampaignEnergy(&campaign) && !CampaignUtility::IsModCampaign(&campaign))
        required = RequiredCharacters(*SelectedWorld());
    _requiredCharactersGroup->SetActive(!required.empty());
    FillRows(_requiredCharacters, required, [this](CharacterSlotButton& slot, const Shared<Character>& character) {
        slot.SlotUnit(character, true, {}, {}, true);
        // Characters missing from the account are shown without colour.
        slot.SetDesaturation(!ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(character->UnitDataID, true));
        slot.SlotPressedSignal.AddListener(this, &CampaignPanelCombo::OnRequiredCharacterPressed);
    });
}

void CampaignPanelCombo::OnRequiredCharacterPressed(CharacterSlotButton* slot) {
    Screens::ItemSources(LootData(LootType::Character, 1, slot->CurrentUnit()), nullptr, true);
}

// Goes by the order of the list. When all are won it returns the first, and null only for an empty
// list.
static const BattleData* FirstUnwon(const std::vector<BattleData*>& battles) {
    for (const BattleData* battle : battles)
        if (!CampaignUtility::IsBattleComplete(PlayerAccount(), battle))
            return battle;
    return battles.empty() ? nullptr : battles.front();
}

void CampaignPanelCombo::UpdateBattleList(const BattleData* target) {
    // Remembers how many events this list was drawn with; OnFrame compares against it.
    _runningEvents = BattleRewards::RunningEvents().size();
    std::vector<BattleData*> battles;
    if (const WorldData* world = SelectedWorld())
        battles.assign(world->_battles.begin(), world->_battles.end());
    // Battles beyond the number of nodes are logged and not shown.
    if (battles.size() > _battleNodeArray.size())
        Log::Error(Format("Campaign display only supports a maximum of {0} items", int(_battleNodeArray.size())));
    if (!target)
        target = FirstUnwon(battles);

    for (size_t i = 0; i < _battleNodeArray.size(); i++) {
        const Ref<CampaignNode>& node = _battleNodeArray[i];
        node->SetActive(i < battles.size());
        if (i >= battles.size())
            continue;
        // Must come before the selection below, because setting up a node clears its selected
        // state.
        node->SetUpBattleNode(battles[i]);
        node->OnSelected.AddListener(this, &CampaignPanelCombo::OnBattleSelected);
        if (battles[i] == target)
            OnBattleSelected(node.Get());
    }
    // OnBattleSelected has already refreshed the description if a node was chosen. This covers an
    // empty world and a target that isn't in it.
    if (!_selectedBattle)
        UpdateBattleDescriptionPanel();
}

void CampaignPanelCombo::OnWorldSelected(WorldSelectionListItem* row) {
    // Read first, because UpdateWorldList destroys the rows, this one among them.
    const WorldData* world = row->WorldData();
    if (world != SelectedWorld())
        UpdateWorldList(*CampaignUtility::GetCampaignForWorld(world), world, nullptr);
}

void CampaignPanelCombo::OnBattleSelected(CampaignNode* node) {
    // Clicking the selected battle again changes nothing. Code that needs a redraw on the same
    // node clears _selectedBattle first, as OnFrame and UpdateWorldList do.
    if (node == _selectedBattle.Get())
        return;
    if (_selectedBattle)
        _selectedBattle->SetSelected(false);
    _selectedBattle = node;
    node->SetSelected(true);
    UpdateBattleDescriptionPanel();
}

/// What an event adds to the battles goes with it.
void CampaignPanelCombo::OnFrame() {
    // When the count goes from 2 to 1, the list is drawn once more, and UpdateBattleList stores 1,
    // so the next frame stops here again.
    if (State() != PanelState::Open || _runningEvents == BattleRewards::RunningEvents().size())
        return;
    // Kept as the target before the selection is cleared, so the player stays on his battle while
    // its description is drawn anew.
    const BattleData* battle = SelectedBattle();
    _selectedBattle = {};
    UpdateBattleList(battle);
}

/// Before the frame is drawn, so that the map doesn't jump.
void CampaignPanelCombo::OnLateFrame() {
    // The request stays pending until there is a battle to centre on.
    if (!_centerScrollNextFrame || !_selectedBattle)
        return;
    _centerScrollNextFrame = false;
    _battleNodeRect->ScrollToCenter(*_selectedBattle->Owner().Get<Widget>());
    // The exchange comes first in the condition, so the request is used up even if no world is
    // selected.
    if (std::exchange(_worldScroll, false) && _selectedWorld)
        _worldListScrollRect->ScrollToCenter(*_selectedWorld->Owner().Get<Widget>());
}

void CampaignPanelCombo::OnBackButton() {
    _worldListContent->DestroyChildren();
    _rewardsRect->DestroyChildren();
    Back();
}
