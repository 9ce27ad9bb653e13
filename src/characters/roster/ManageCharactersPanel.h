/*
 * Declares the panel that shows the roster and one selected hero, with a group of methods and a
 * group of fields for each view. Outside callers pick a hero, a gear slot or an ability through
 * the public methods, and these run into the same private handlers as the taps do. The Update
 * methods redraw from the current selection, so the selection has to be set before they are
 * called. Work that waits for the account, such as crafting and claiming feats, is a Task, and the
 * selection may have changed by the time it goes on.
 */
#pragma once
#include "characters/roster/RosterOrder.h"
#include "engine/scene/Pattern.h"
#include "model/characters/EquipmentSlotType.h"
#include "ui/Panel.h"

class AbilityDetailsInfo;
class AbilityIcon;
class CharacterFeatItem;
class CharacterPreviewButton;
class CharacterSlotButton;
class CurrencyBar;
class Dropdown;
class EquipmentDeepLink;
class EquipmentIcon;
class HomeStateUICharacterRenderer;
class Lockable;
class ManageCharacterStatRow;
class ManageCharactersNextBossProgress;
class ModEquipSubPanel;
class ModSlot;
class QLVPurchaseButton;
class SkinsSubpanel;
class TopBarHUD;
class TrainingXPPopUp;
class UnitInfoComponent;
enum class AchievementState : int;
struct AbilityData;
struct Achievement;
struct AchievementData;
struct EquipmentData;
struct UnitData;

/// The heroes' screen: the roster, the chosen one standing in the hall, and the views in which he grows. A file for each view.
class ManageCharactersPanel : public Panel {
    OBJECT(ManageCharactersPanel, Panel)
public:
    using SortMethod = RosterOrder::SortMethod;

    // Records the state without changing it, so it can be asked for while views are open.
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void Init() override;
    void MakeCardsAhead();

    /// Made up for a hero who hasn't joined. Nothing without a selection.
    Shared<Character> SelectedCharacter() const;
    /// One that no slot shows changes nothing.
    void SelectCharacter(const std::string& unitId);
    // Does the same as a tap on the icon, so asking for the slot whose details are already open
    // closes them. A slot type that no icon has changes nothing.
    void SelectEquipmentSlot(EquipmentSlotType slotType);
    // Opens the ability view on the given ability. With null, or an ability that no visible icon
    // shows, it opens on the first icon. Does nothing without a selection.
    void AbilityBreadCrumbSetup(const AbilityData* ability);
    void OnModIconButtonPressed(ModSlot* mod);
    bool ShowModsInCharacterChiclets() const { return _showModsInCharacterChiclets; }
    // OnOpen sets this back to false, so a caller that restores it has to do so after the panel
    // has opened.
    void SetShowModsInCharacterChiclets(bool show) { _showModsInCharacterChiclets = show; }
    void UpdateModVisuals();
    /// Is there a step up that he can take now?
    bool ShouldShowChicletBadge(const Character* character) const;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    using Slots = std::vector<Ref<CharacterSlotButton>>;

    void OnFrame() override;
    // Leaves the selection alone and can be called with no view open or no hero selected.
    void CloseViews();
    // Passing true hides the HUD, false brings it back. HideHudAndStats works the same way but has
    // a flag of its own, so each view must be closed with the method that opened it.
    void HideHud(bool hide);
    void HideHudAndStats(bool hide);
    void MakeRoomForView(bool make);
    bool IsViewOpen() const;
    // Tapped is for the player and is ignored while a view is open. Pressed selects without
    // asking.
    void OnRosterSlotTapped(CharacterSlotButton* slot);
    void OnRosterSlotPressed(CharacterSlotButton* pressedSlot);
    // Needs a selection, while ShowModel does without one and clears the hall.
    void ShowHeader();
    void ShowModel();
    // Pass true for an owned hero and false for one who hasn't joined.
    void NotOwnedCharacterSelected(bool setToOwnedVisuals);
    bool IsUnownedSelected() const;
    void UpdateBadges();
    Task<> RedrawAfter(float seconds);
    // Lighter than selecting the hero again: open views, gear, abilities and stats are left as
    // they are.
    void RedrawHero();
    void OnShardDeepLinkButtonPressed();
    void OnTavernBookButton();
    void OnLostArmsButton();

    void InitRoster();
    CharacterSlotButton* FillRoster();
    void FillNotOwnedSlots();
    CharacterSlotButton& AddSlot(Slots& slots);
    bool ShowOwned(CharacterSlotButton& slot, const Shared<Character>& character);
    void OnCharacterRosterUpdated();
    void OnAccountUpdated();
    void OnAchievementStateChanged(AchievementState, const Achievement& achievement);
    void CharacterUnlockListSwap();
    void SortRoster(int sortMethod);
    bool SlotsShowGearOrMods() const;
    void ShowWhatTheOrderGoesBy(CharacterSlotButton& slot) const;
    void ShowFullScreenRoster(bool show);
    Object* ContainerOf(const Slots& slots) const;

    void InitGear();
    void UpdateEquipmentVisuals();
    void OnEquipmentSlotPressed(EquipmentIcon* equipmentSlot);
    void ShowEquipmentDeepLink(EquipmentSlotType slotType, EquipmentData* equipment);
    // Leaves the HUD as it is, so whoever calls this has to bring it back as well.
    void DeselectEquipmentDetails();
    // The highlighted icon beside the details, or null while the details are closed.
    EquipmentIcon* TestEquipSelection() const;
    void SetReturnEquipmentPanel(EquipmentIcon* equip);
    Task<> CraftAll();

    void InitAbilities();
    // Leaves out _activeAbility, which isn't one of the icons that can be selected. The order
    // matters, since the view opens on the first one.
    std::vector<AbilityIcon*> AbilityIcons() const;
    // For a new hero: the icons are filled anew, and an open view goes back to its first ability.
    // RedrawAbilities is for the same hero and keeps the ability that is open.
    void UpdateAbilityVisuals();
    void RedrawAbilities();
    void UpdateAbilityBadge();
    void OnAbilityButtonPressed() { AbilityBreadCrumbSetup(nullptr); }
    void OnAbilityPressed(AbilityIcon* icon, bool isOn);
    void ShowAbilityDetails(const AbilityIcon& icon);
    void DeselectAbilityDetails();

    void InitMods();
    void OnModsButtonPressed();
    void UpdateMods();
    void DeselectModsPanel();

    void OnSkinsButtonPressed();
    void DeselectSkinsPanel();

    void InitPromotion();
    void UpdatePromoteButton();
    void OnPromoteButton();
    void TierUpPanelClose();
    void OnTierUpOnPanelButton();
    Task<> PromoteCharacter();
    void ToggleTrainPanel();

    void InitStats();
    void ToggleStats();
    void OnPreviewMaxStatsButtonPressed(bool value);
    void UpdateStats(Shared<Character> maxCharacter = nullptr);
    void ShowFaction(const UnitData& unit);

    void InitFeats();
    void ToggleFeats();
    void UpdateLoyalty();
    void OnCharacterFeatClaimed(CharacterFeatItem* featItem);
    Task<> FeatCompleted(const AchievementData* achievement);

    Ref<Animator> _hudAnimator;  // not the panel's own, which would keep the hall on the screen while it closes
    Ref<TopBarHUD> _topBar;
    Ref<CurrencyBar> _softCurrancyObject, _skinCurrencyBar;
    Ref<Object> _potionCurrencyObject, _unlockCharacterText;
    Ref<Button> _backButton, _shardDeepLinkButton, _tavernBookViewCharacterButton, _lostArmsButton;
    Ref<Object> _lostArmsBadge;
    Ref<CharacterPreviewButton> _characterPreviewButton;
    Ref<UnitInfoComponent> _unitInfoComponent;
    // Shown for an owned hero and hidden for the others, at each selection.
    std::vector<Ref<Object>> _hideForUnownedCharacters;

    TemplateOf<CharacterSlotButton> _characterSlotPrefab;
    Ref<Scroll> _rosterScrollRect, _fullScreenScrollRect;
    Ref<Object> _unlockedRosterContentRect, _divider, _lockedRosterContentRect, _fullScreenCharacterRoster;
    Ref<Object> _fullScreenUnlockedRosterContentRect, _fullScreenRosterDivider, _fullScreenLockedRosterContentRect;
    Ref<Dropdown> _sortDropDown, _fullScreenSortDropDown;
    Ref<Button> _fullScreenRosterButton, _fullScreenRosterClose;

    Ref<EquipmentDeepLink> _equipmentDeeplink;
    Ref<Object> _equipmentIconGroupObject;
    // Both lists follow the order of EQUIPMENT_SLOTS and are filled by one index, so they have to
    // be equally long and no longer than that table.
    std::vector<Ref<EquipmentIcon>> _equipmentIcons, _equipmentPanelIcons;  // round the hero; beside the details
    Ref<ManageCharactersNextBossProgress> _nextBossGroup;
    Ref<Button> _craftAllButton;

    Ref<Object> _abilityView, _abilityMainPanelBadge;
    Ref<AbilityDetailsInfo> _abilityDetailsInfoPanel;
    // The active ability has two icons: this one and the first in _abilities. Both are filled from
    // the same class data.
    Ref<AbilityIcon> _activeAbility, _epicAbility;
    std::vector<Ref<AbilityIcon>> _abilities;  // the active one, then one for each tier
    Ref<Button> _abilityPanelButton;

    Ref<Object> _modIconGroupObject, _modsBadge;
    std::vector<Ref<ModSlot>> _modIcons;
    Ref<Text> _modEquippedBoardTitle;
    Ref<ModEquipSubPanel> _modBoardGroup;
    Ref<Lockable> _modsButton;
    Ref<Animator> _modsButtonToggleAnimator;

    Ref<Button> _skinsButton;
    Ref<SkinsSubpanel> _skinsSubPanel;

    Ref<Button> _promoteButton, _tierUpPanelCloseButton;
    Ref<QLVPurchaseButton> _teirUpPanelButton;
    Ref<Text> _tierUpPanelStarAmount, _tierUpPanelCharName;
    Ref<Object> _tierUpPanelObject, _trainingBadge, _trainSelected;
    Ref<Lockable> _trainButton;
    Ref<TrainingXPPopUp> _trainingXP;

    Ref<Button> _statsButton, _statsClosePanelButton;
    Ref<Toggle> _previewMaxStatsButton;
    Ref<Text> _powerRatingText, _factionName;
    Ref<Object> _statParent, _damageTypeGroup, _physGroup, _magGroup, _factionGroup;
    std::vector<Ref<ManageCharacterStatRow>> _stats;
    Slots _factionMembersChicklets;

    Ref<Object> _featGroup, _featBadge;
    std::vector<Ref<CharacterFeatItem>> _feats;
    Ref<Button> _closeFeatsPanelButton;

    // Null from the start of OnOpen until a slot is selected, and it stays null with an empty
    // roster. What is drawn about the hero depends on it.
    Ref<CharacterSlotButton> _selectedCharacterSlot;
    Slots _ownedCharacterSlots, _notOwnedCharcterSlots;  // in the order in which they are shown
    Slots _spareSlots;
    // Null while the panel is closed or there is no home, so it has to be checked before use.
    // ShowModel can fill it again while the panel is open.
    Ref<HomeStateUICharacterRenderer> _characterRenderer;
    // The first is raised whenever HideHudAndStats runs. The second is cleared at each opening and
    // kept in the breadcrumb.
    bool _scrollChrRosterToSelected = false, _showModsInCharacterChiclets = false;
};
