/*
 * Declares a chapter with an enemy side and a pet side, switched by two toggles in one component.
 * The book calls InitListeners from its own Init, InitBestiaryChapter when the chapter's tab comes
 * on, and ResetBestiaryChapter whenever it closes all chapters. The pet methods hang together
 * through _currentSelectedPet, which tells whether the list or a single pet is open.
 */
#pragma once
#include "engine/base/OrderedMap.h"
#include "engine/canvas/Controls.h"
#include "model/units/BestiaryTypes.h"

class AchievementItem;
class EquipmentDeepLinkItem;
class TavernBookEnemyButton;
class TavernBookEnermyTypeCard;
class TavernBookPanel;
class TavernbookPetCard;
struct BattleData;
struct CampaignData;
struct PetData;
struct UnitData;

/// Whom the campaign sends against the player, by kind, and where to meet him again; and the pets.
class TavernBookBestiaryChapter : public Component {
    OBJECT(TavernBookBestiaryChapter, Component)
public:
    void InitListeners(TavernBookPanel* book);
    /// When the chapter is chosen.
    void InitBestiaryChapter();
    /// From the chapter's first page to the one that is open.
    Action WayToPage();
    void OnBackButton();
    // Also runs when another chapter was open or the book closes, so it has to work on a chapter
    // that is already inactive.
    void ResetBestiaryChapter();

private:
    void OnEnemiesToggle(bool isOn);
    void ShowEnemyLists(bool lists);
    void SetUpEnemyTypeButtons();
    void PopulateEnemyLocationList();
    void LoopThroughCampaignData(const CampaignData* campaign);
    void PopulateEnemyLocationList(BattleData* battle);
    bool IsLocked(const UnitData* enemy) const;
    void OnEnemyTypePressed(BestiaryTypes type);
    void OnEnemyPressed(const UnitData* enemy, BestiaryTypes type);
    void StepToEnemy(int direction);
    void OnEnemyDetailsPetButtonPressed();

    // The pets, in TavernBookBestiaryChapterPets.cpp.
    void InitPetListeners();
    void OnPetsToggle(bool isOn);
    void ShowPetListView();
    void ShowPetDetailsView(const PetData* pet);
    // The arrows pass -1 for the pet before and 1 for the one after.
    void PagePetDetails(int direction);
    void OnSetPetDisplayedButton();
    void OnRewardsClaimed();
    void UpdatePetsSideToggleBadge();

    Ref<Toggle> _enemiesButton, _petsButton;
    Ref<Object> _petsButtonBadge;

    Ref<Object> _enemyContentObject, _enemyTypeListObject, _enemyListsObject, _enemyDetailsObject;
    std::vector<Ref<TavernBookEnermyTypeCard>> _beastiaryTypeButtons;
    std::vector<Ref<TavernBookEnemyButton>> _enemyButtons;
    std::vector<Ref<EquipmentDeepLinkItem>> _enemyLocations;
    Ref<Text> _enemyDetailsName;
    Ref<Button> _enemyDetailsLeftArrow, _enemyDetailsRightArrow, _enemyDetailsPetButton;

    Ref<Object> _petsContentObject, _petsCardGroup, _petStatusGroup, _petStatusNewGroup, _petStatusWhereToFindGroup;
    std::vector<Ref<TavernbookPetCard>> _petList;
    Ref<Button> _petStatusPageLeft, _petStatusPageRight, _petStatusDisplayButton;
    Ref<Text> _petStatusName, _petStausDescription;
    // The pet page fills the first of these and reaches it with at(0), so the list must hold at
    // least one item.
    std::vector<Ref<AchievementItem>> _petStatusAchievements;

    Ref<TavernBookPanel> _tavernBookPanelReference;
    // The lists here hold bare pointers and keep nothing alive, so units and battles must outlast
    // them.
    OrderedMap<BestiaryTypes, std::vector<const UnitData*>> _bestiaryTypeLists;  // in the order in which one meets them
    OrderedMap<const UnitData*, std::vector<BattleData*>> _enemyLocationList;
    const UnitData* _currentEnemyDetailed = nullptr;
    BestiaryTypes _currentEnemyDetailedType = BestiaryTypes::None;
    // Null while the list of pets is shown. Otherwise it is the pet whose page the toggle brings
    // back, the arrows start from and a claimed reward redraws.
    const PetData* _currentSelectedPet = nullptr;
};
