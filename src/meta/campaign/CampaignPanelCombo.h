/*
 * Declares the map panel, whose state is the selected world row and the selected battle node; the
 * data behind them is read through SelectedWorld and SelectedBattle and not stored a second time.
 * A caller starts it with Initialise or SelectBattle, which build the lists, and clicks then move
 * the selection. OnFrame redraws the battles when the number of running events changes, and
 * OnLateFrame carries out the scrolling that the list building asked for.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "model/campaign/CampaignUtility.h"
#include "ui/Panel.h"

class CampaignNode;
class CharacterSlotButton;
class EventBattleCardCharacterIconRequirement;
class HelpPageButton;
class QLVButton;
class QLVPurchaseButton;
class TopBarHUD;
class WeaponQuestUnlockRewardIcon;
class WorldSelectionListItem;

/// The map: the player chooses a campaign, a world and a battle, reads what it asks and gives, and sets out.
class CampaignPanelCombo : public Panel {
    OBJECT(CampaignPanelCombo, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;

    /// Where the player has got to in it; in the main campaign unless one is given.
    void Initialise(const CampaignData* campaign);
    /// In place of one that is locked, or that was the furthest when the map was left, the furthest that is open now.
    void SelectBattle(const BattleData* battle, bool battleWasHighestBreadcrumb);

    // Null until a world row is selected, and again if the campaign shown has no matching world.
    const WorldData* SelectedWorld() const;
    // Null while no node is selected, for instance in a world without battles, so callers have to
    // check.
    BattleData* SelectedBattle() const;

protected:
    void OnOpen() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    using RequirementError = CampaignUtility::BattleRequirementError;
    // Ties a switch and its label to the campaign they open, so that set-up, listeners and
    // visibility can all loop over the same four entries.
    struct Tab {
        Ref<Toggle> Switch;
        Ref<Text> Label;
        const CampaignData* Campaign;
    };

    std::array<Tab, 4> Tabs() const;
    bool ShouldHideTopTabs(const CampaignData* campaign) const;
    void SetUpToggles(const CampaignData* campaign);
    void ShowCampaign(const CampaignData* campaign, const BattleData* battle);
    // A null chosen takes the first world, and a null battle leaves the choice to
    // UpdateBattleList.
    void UpdateWorldList(const CampaignData& campaign, const WorldData* chosen, const BattleData* battle);
    void ShowSurroundings(const CampaignData& campaign);
    void ShowRequiredCharacters(const CampaignData& campaign);
    // A null target means the first battle not yet won, or the first of all if every one is won.
    void UpdateBattleList(const BattleData* target);
    void OnWorldSelected(WorldSelectionListItem* row);
    void OnBattleSelected(CampaignNode* node);
    void OnBackButton();

    // The chosen battle, in CampaignPanelComboBattle.cpp.
    void UpdateBattleDescriptionPanel();
    void ShowLockExplanation(const BattleData& battle, RequirementError error);
    void SetUpChrIconsForRequirement(const BattleData& battle);
    void ShowFarmButton(const BattleData& battle);
    void ShowDamageTypes(const BattleData& battle);
    void ShowRewards(const BattleData& battle);
    void OnFightButton();
    void OnRequiredCharacterPressed(CharacterSlotButton* slot);
    void OpenRecruitShop();

    Ref<TopBarHUD> _topBar;
    Ref<Button> _backButton;
    Ref<Object> _modEnergy, _campaignEnergy, _raidEnergy;
    Ref<Text> _topBarTitle;
    Ref<HelpPageButton> _helpButton;
    Ref<Object> _campaignChoicesToggleGroup;
    Ref<Toggle> _mainCampaignToggle, _mainCampaignHardToggle, _modCampaignMagicToggle, _modCampaignPhysicalToggle;
    Ref<Text> _mainCampaignToggleText, _mainCampaignHardToggleText, _modCampaignMagicToggleText, _modCampaignPhysicalToggleText;
    Ref<Image> _backgroundImage;
    Ref<Object> _backgroundHardOverlay, _modMagicBackground, _modPhysicalBackground;
    Ref<Scroll> _worldListScrollRect, _battleNodeRect;
    Ref<Object> _worldListContent;
    TemplateOf<WorldSelectionListItem> _worldSelectPrefab;
    Ref<Text> _campaignStarsNumbers;
    Ref<Button> _campaignStarsButton;
    // A fixed set of nodes, filled again for each world. Its size is the largest number of battles
    // a world can show.
    std::vector<Ref<CampaignNode>> _battleNodeArray;

    Ref<Object> _rewardsRect;
    TemplateOf<WeaponQuestUnlockRewardIcon> _weaponUnlockRewardItem;
    Ref<Text> _battleName, _battleRequirements;
    Ref<QLVButton> _farmButton;
    Ref<Object> _farmButtonLock;
    Ref<QLVPurchaseButton> _fightButton;
    Ref<Object> _featureUnlockObject;
    Ref<Text> _featureUnlockText;
    Ref<Object> _unlockedGroup, _lockedGroup, _lockedRequiredCharactersGroup;
    Ref<Text> _lockedDefaultText;
    std::vector<Ref<EventBattleCardCharacterIconRequirement>> _characterRequirements;
    Ref<Object> _notEnoughCharactersGroup;
    Ref<Text> _notEnoughCharactersText;
    Ref<Button> _notEnoughCharactersButton;
    Ref<Object> _recomendedDamageTypeGroup;
    Ref<Image> _recommendedAttackDamageIcon, _recommendedDefenseDamageIcon;  // each alone in its medal
    Ref<Object> _requiredCharactersGroup;
    std::vector<Ref<CharacterSlotButton>> _requiredCharacters;

    // Points at a row that the next rebuild of the list destroys, so it is cleared together with
    // the rows.
    Ref<WorldSelectionListItem> _selectedWorld;
    // One of _battleNodeArray. Clearing it forces the next selection to redraw the description,
    // even on the same node.
    Ref<CampaignNode> _selectedBattle;
    // The first asks to centre the battle, the second to centre the world as well. The second has
    // effect only when the first is set too.
    bool _centerScrollNextFrame = false, _worldScroll = false;
    // How many events were running when the battle nodes were last filled.
    size_t _runningEvents = 0;
};
