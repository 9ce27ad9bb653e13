/*
 * Declares the screen on which squads are put together before a battle. The lineup holds who
 * stands where, and the squad elements and roster cards are drawn from it. A tap goes to the
 * lineup first, and ShowLineup then redraws both sides from the result. SetUpSquads has to run
 * before the roster is filled or a lineup shown, since it makes the elements and the sorter that
 * those steps index and dereference.
 */
#pragma once
#include "battle_setup/squads/SortingCharChicletUtil.h"
#include "battle_setup/squads/SquadLineup.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterFeatTooltip;
class Dropdown;
class EquipmentIcon;
class InputField;
class QLVPurchaseButton;
class SquadConfigElement;
class SquadSavePresetsSubPanel;
class TopBarHUD;

/// Where the player forms the squads for a battle. Who may stand where is the lineup's to say; this shows it and takes the taps.
class RaidConfigPanel : public Panel, public ICombatConfigPanel {
    OBJECT(RaidConfigPanel, Panel)
public:
    Signal<> GoButtonSignal, BackButtonSignal;
    /// Reserves a node of the alliance's raid, or with `cancel` gives it back; false if the server refuses.
    std::function<Task<bool>(std::string nodeId, bool cancel)> AllianceRaidNodeInProgress;

    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    // Spreads the making of roster cards over several small steps, so that FillRoster later finds
    // them ready.
    void MakeCardsAhead();
    /// After opening it.
    void Setup(const BattleStartParameters& startParams);
    // Reads the lineup, which is empty until a battle has been set up; the getters below have the
    // same precondition.
    bool ForceAutoSlot() const { return _lineup->ForceAutoSlot(); }
    /// As a tap on his card in the roster.
    void SelectCharacter(const Character* character);
    // Null if the character is null or no roster card holds his unit.
    CharacterSlotButton* GetSlotForCharacter(const Character* character) const;
    void WarningSwapWhenEquipping(const std::vector<std::string>& names);

    Shared<Character> GetMainTank() const override { return _lineup->GetMainTank(); }
    // A copy: changing it doesn't touch the lineup. ApplySquadLoadout is the way to put in another
    // squad.
    std::vector<SquadMembers> GetSquads() const override { return _lineup->Squads(); }
    std::vector<Shared<Character>> GetCharacters() const override { return _lineup->Characters(); }
    // One entry per squad of the battle, in the order of GetSquads; hidden elements are left out.
    std::vector<FormationData*> GetSquadFormations() const override;
    std::vector<TacticsData*> GetSquadTactics() const override { return {}; }
    // Redraws at once, and takes the formation away if the loadout names none. ApplyLoadout does
    // neither.
    void ApplySquadLoadout(int squadIndex, const SquadLoadout& loadout) override;
    void Back() override { Panel::Back(); }

private:
    void OnFrame() override;

    BattleType Type() const { return _lineup->Eligibility().Type(); }
    void InitPresets();
    void ShowBattle();
    void ShowRecommendations();
    void SetUpAutoPlay();
    void OnAutoPlayChanged(bool on);
    void RedrawReccomendedPowerText();
    void ShowPresets(bool show);
    void OnEditTabName(int tab);
    void OnGoButton();
    std::string NeededOnOtherNodes() const;
    Task<> BackButton();
    Task<> AllianceRaidSelection(bool cancel);

    // The squads and the roster, in RaidConfigPanelSquads.cpp.
    void SetUpSquads();
    void FillRoster();
    bool FillSquads();
    void SortRoster();
    // Changes the lineup and the formation without drawing, so that FillSquads can apply several
    // in a row; ShowLineup has to follow.
    void ApplyLoadout(int squadIndex, const SquadLoadout& loadout);
    void ShowHeroesOfNow();
    // With `haveHeroesChanged` the slots are filled anew even where the unit is the same, as after
    // a level-up.
    void ShowLineup(bool haveHeroesChanged = false);
    void ShowSlot(CharacterSlotButton& slot, SquadLineup::Place place, bool hasHeroChanged);
    void UpdateRosterSlot(CharacterSlotButton& button);
    void ShowTowerHealth(CharacterSlotButton& button, const Character* character) const;
    bool ShouldShowLoyaltyHeart(const Character* character) const;
    void SelectSquadConfigElement(SquadConfigElement* element);
    void OnRosterSlotPressed(CharacterSlotButton* rosterButton);
    void OnCharacterUnslotted(Shared<Character> character, SquadConfigElement* element);
    void OnLoyaltyPressed(CharacterSlotButton* button);
    void AutoslotCharacters();
    void Clear();

    Ref<Object> _squadsContentRect, _rosterToToggleObject;
    TemplateOf<SquadConfigElement> _squadConfigElementPrefab;
    // Reused from battle to battle and reordered by each sort, so an index says nothing about the
    // hero. Some may be empty; test IsSlotted before using the hero.
    std::vector<Ref<CharacterSlotButton>> _slotButtons;
    Ref<Scroll> _squadsScroll, _rosterScroll;
    Ref<QLVPurchaseButton> _goBtn;
    Ref<Button> _backBtn, _autoslotBtn, _clearButton;
    // Its value is a SortMethod as an int, so the entries must follow the order of that enum.
    Ref<Dropdown> _sortRosterDropDown;
    Ref<CharacterFeatTooltip> _loyaltyToolTip;

    Ref<TopBarHUD> _topBarHud;
    Ref<Object> _energyAllObject, _energyCampaignObject, _energyRaidObject, _energyModObject;
    Ref<Image> _backgroundImage;
    Ref<Text> _battleName, _recommendedLevel;
    Ref<EquipmentIcon> _recommendedTierEquipmentIcon;
    Ref<Object> _recommendedTierGroup, _requiredTierGroup, _recomendedDamageTypeGroup;
    Ref<Widget> _recommendedAttackDamageIcon, _recommendedDefenseDamageIcon;

    std::vector<Ref<Toggle>> _autoPlayToggles;  // by the index of the speed
    Ref<Toggle> _autoPlay;
    Ref<Text> _autoPlayText;
    Ref<Object> _autoPlayGroup;

    Ref<SquadSavePresetsSubPanel> _savePresetPanel;
    Ref<Button> _toggleSavePresetSquadButton, _confirmNewTabNameButton, _cancelNewTabNameButton;
    Ref<Text> _toggleSavePresetSquadButtonText, _currentTabName, _warningListOfCharacters;
    Ref<Object> _saveTabWindow, _warningSwapChrDifSquadWindow;
    Ref<InputField> _editTabNameInputField;
    Ref<Toggle> _warningDontShowChrSwapToggle;
    Ref<Button> _warningAcceptSwapChrButton, _warningCancelSwapChrButton;

    // Kept because ShowHeroesOfNow builds the lineup again from the same parameters.
    BattleStartParameters _startParams;
    // Not owned.
    const BattleData* _battleData = nullptr;
    // Replaced as a whole by ShowHeroesOfNow, so don't keep references to its squads or roster
    // across that call.
    std::optional<SquadLineup> _lineup;
    // Made by SetUpSquads for one battle, because the order depends on that battle's rules and
    // locked formations.
    std::optional<SortingCharChicletUtil> _sortCharacters;
    // Element i shows squad i of the lineup and bears party number i + 1.
    std::vector<Ref<SquadConfigElement>> _squadConfigs;  // those beyond the battle's squads are hidden
    int _setups = 0;                                     // so that a late reply knows whether it is still meant
    bool _checkRaidNode = false;
};
