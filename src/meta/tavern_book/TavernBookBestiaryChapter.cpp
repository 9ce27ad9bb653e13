/*
 * Runs the bestiary chapter: enemies listed by type, a page for one enemy, and the way over to the
 * pets. The first visit to the enemies walks both main campaigns and fills two maps, from type to
 * enemies and from enemy to the battles where it can appear; the lists and the details are drawn
 * from these. Control goes from the enemies toggle to a type, then to an enemy button and its
 * details. The current enemy and type are remembered for the arrows and for WayToPage.
 */
#include "meta/tavern_book/TavernBookBestiaryChapter.h"
#include "account/PlayerAccount.h"
#include "item_sources/EquipmentDeepLinkItem.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/tavern_book/TavernBookEnemyButton.h"
#include "meta/tavern_book/TavernBookEnermyTypeCard.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "meta/tavern_book/TavernbookPetCard.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "ui/FillRows.h"

FIELDS(TavernBookBestiaryChapter, _enemiesButton, _petsButton, _petsButtonBadge, _enemyContentObject, _enemyTypeListObject,
       _beastiaryTypeButtons, _enemyListsObject, _enemyButtons, _enemyDetailsObject, _enemyDetailsName, _enemyDetailsLeftArrow,
       _enemyDetailsRightArrow, _enemyLocations, _enemyDetailsPetButton, _petsContentObject, _petsCardGroup, _petList,
       _petStatusGroup, _petStatusPageLeft, _petStatusPageRight, _petStatusName, _petStausDescription, _petStatusDisplayButton,
       _petStatusNewGroup, _petStatusAchievements, _petStatusWhereToFindGroup)

template <class T> static void AddOnce(std::vector<T>& list, T item) {
    // Keeps the order in which items were first met, which is also the order the arrows step
    // through.
    if (!std::ranges::count(list, item))
        list.push_back(item);
}

void TavernBookBestiaryChapter::InitListeners(TavernBookPanel* book) {
    // Must be set before a page is shown, because the handlers call through this pointer.
    _tavernBookPanelReference = book;
    _enemiesButton->OnValueChanged.AddListener(this, &TavernBookBestiaryChapter::OnEnemiesToggle);
    _enemyDetailsLeftArrow->OnClick.AddListener(this, [this] { StepToEnemy(-1); });
    _enemyDetailsRightArrow->OnClick.AddListener(this, [this] { StepToEnemy(1); });
    _enemyDetailsPetButton->OnClick.AddListener(this, &TavernBookBestiaryChapter::OnEnemyDetailsPetButtonPressed);
    InitPetListeners();
}

void TavernBookBestiaryChapter::InitBestiaryChapter() {
    // If the toggle is already on, setting it again can't be relied on to raise a change, so the
    // handler is called directly.
    _enemiesButton->IsOn() ? OnEnemiesToggle(true) : _enemiesButton->SetIsOn(true);
    UpdatePetsSideToggleBadge();
}

void TavernBookBestiaryChapter::OnEnemiesToggle(bool isOn) {
    if (!isOn)
        return;
    _currentSelectedPet = nullptr;
    // The campaigns are walked once and the result is kept. Later visits only choose the type
    // again.
    if (_bestiaryTypeLists.empty()) {
        SetUpEnemyTypeButtons();
        PopulateEnemyLocationList();
    }
    OnEnemyTypePressed(BestiaryTypes::Orcs);
    ResetBestiaryChapter();
    _tavernBookPanelReference->SetPageLook(true, false);
    _tavernBookPanelReference->SetScrollActive();
}

void TavernBookBestiaryChapter::ResetBestiaryChapter() {
    _petsContentObject->SetActive(false);
    _enemyContentObject->SetActive(true);
    ShowEnemyLists(true);
}

/// Or else the page of one enemy.
void TavernBookBestiaryChapter::ShowEnemyLists(bool lists) {
    _enemyTypeListObject->SetActive(lists);
    _enemyListsObject->SetActive(lists);
    _enemyDetailsObject->SetActive(!lists);
}

void TavernBookBestiaryChapter::SetUpEnemyTypeButtons() {
    auto types = Records().Globals()->_globalAssetsData->_tavernBookBestiaryTypes;
    std::vector<std::pair<BestiaryTypes, std::string>> listed;
    // Types up to and including Miscellaneous in the order of the enum get no button, though their
    // enemies, other than those of type None, are still gathered.
    std::ranges::copy_if(types, std::back_inserter(listed), [](auto& type) { return type.first > BestiaryTypes::Miscellaneous; });
    FillRows(_beastiaryTypeButtons, listed, [this](TavernBookEnermyTypeCard& card, auto& type) {
        card.InitEnemyTypeButton(type.first, type.second);
        card.OnPressed.AddListener(this, &TavernBookBestiaryChapter::OnEnemyTypePressed);
        // The bare lookup is there to add an empty list, so that a type without enemies has one
        // too.
        _bestiaryTypeLists[type.first];
    });
}

void TavernBookBestiaryChapter::PopulateEnemyLocationList() {
    // The normal campaign goes first, so its battles stand ahead of the hard ones among an enemy's
    // locations.
    LoopThroughCampaignData(Records().Globals()->_mainCampaign);
    LoopThroughCampaignData(Records().Globals()->_mainCampaignHard);
}

void TavernBookBestiaryChapter::LoopThroughCampaignData(const CampaignData* campaign) {
    for (const WorldData* world : campaign->_worlds)
        for (BattleData* battle : world->_battles)
            PopulateEnemyLocationList(battle);
}

void TavernBookBestiaryChapter::PopulateEnemyLocationList(BattleData* battle) {
    for (const UnitData* enemy : BattleUtility::GetAllPossibleEnemies(battle, true))
        if (enemy->_enemyBestiaryTypes != BestiaryTypes::None) {
            // The same enemy can turn up in many battles. It is listed once for its type, and each
            // battle once for the enemy.
            AddOnce(_bestiaryTypeLists[enemy->_enemyBestiaryTypes], enemy);
            AddOnce(_enemyLocationList[enemy], battle);
        }
}

bool TavernBookBestiaryChapter::IsLocked(const UnitData* enemy) const {
    // One completed battle is enough: an enemy met in two battles is unlocked by either. The
    // result of Find is dereferenced unchecked, so the enemy must come from the lists filled by
    // PopulateEnemyLocationList.
    return std::ranges::none_of(*_enemyLocationList.Find(enemy), [](const BattleData* battle) {
        return CampaignUtility::IsBattleComplete(PlayerAccount(), battle);
    });
}

void TavernBookBestiaryChapter::OnEnemyTypePressed(BestiaryTypes type) {
    FillRows(_enemyButtons, _bestiaryTypeLists[type], [this, type](TavernBookEnemyButton& button, const UnitData* enemy) {
        button.InitEnemyButton(enemy, type, IsLocked(enemy));
        button.OnPressed.AddListener(this, &TavernBookBestiaryChapter::OnEnemyPressed);
    });
    for (const Ref<TavernBookEnermyTypeCard>& card : _beastiaryTypeButtons)
        card->SetSelected(card->EnemyType() == type);
}

void TavernBookBestiaryChapter::OnEnemyPressed(const UnitData* enemy, BestiaryTypes type) {
    ShowEnemyLists(false);
    _tavernBookPanelReference->SetPageLook(false, true);
    _enemyDetailsName->SetText(enemy->_name);
    _tavernBookPanelReference->Set3dCharacter(enemy, IsLocked(enemy));
    _currentEnemyDetailed = enemy;
    _currentEnemyDetailedType = type;
    const auto& ofType = _bestiaryTypeLists[type];
    // The arrows don't wrap round: the first enemy of a type has no left arrow and the last no
    // right one.
    _enemyDetailsLeftArrow->SetActive(enemy != ofType.front());
    _enemyDetailsRightArrow->SetActive(enemy != ofType.back());
    FillRows(_enemyLocations, _enemyLocationList[enemy],
             [](EquipmentDeepLinkItem& row, BattleData* battle) { row.Init(battle, nullptr); });
    // The button to the pets appears only if some pet record is built on this very unit.
    _enemyDetailsPetButton->SetActive(
        std::ranges::any_of(AllRecords<PetData>(), [&](const PetData* pet) { return pet->_uniData.Data() == enemy; }));
    _tavernBookPanelReference->SetScrollActive();
}

void TavernBookBestiaryChapter::StepToEnemy(int direction) {
    const auto& ofType = _bestiaryTypeLists[_currentEnemyDetailedType];
    // The place is kept within the list. From the last of three, at place 2, a step of 1 gives 3,
    // which is clamped to 2 and shows the same enemy again.
    const int at = int(std::ranges::find(ofType, _currentEnemyDetailed) - ofType.begin()) + direction;
    OnEnemyPressed(ofType.at(size_t(std::clamp(at, 0, int(ofType.size()) - 1))), _currentEnemyDetailedType);
}

void TavernBookBestiaryChapter::OnEnemyDetailsPetButtonPressed() {
    _tavernBookPanelReference->SetPageLook(true, false);  // the tabs are there again
    _petsButton->SetIsOn(true);
}

// Returns an action that leads back to the page shown now. Pet, enemy and type are captured by
// value, since the fields may have changed when it runs; OnEnemiesToggle clears the selected pet,
// for one.
Action TavernBookBestiaryChapter::WayToPage() {
    if (_petsContentObject->ActiveSelf())
        return [this, pet = _currentSelectedPet] {
            // Set before the toggle, so that it is in place for whatever the toggle sets off.
            _currentSelectedPet = pet;
            _petsButton->SetIsOn(true);
        };
    if (_enemyDetailsObject->ActiveSelf())
        return [this, enemy = _currentEnemyDetailed, type = _currentEnemyDetailedType] {
            // The lists behind the details are filled first, because OnBackButton only shows them
            // again and doesn't refill them.
            OnEnemyTypePressed(type);
            OnEnemyPressed(enemy, type);
        };
    // The lists need no way back, but the caller still gets an action that can be run.
    return [] {};
}

void TavernBookBestiaryChapter::OnBackButton() {
    // This asks about the parents too, so details left switched on under a hidden parent don't
    // catch a step back that was meant for the pet's page.
    if (_enemyDetailsObject->ActiveInHierarchy()) {
        ShowEnemyLists(true);
        _currentSelectedPet = nullptr;
        _tavernBookPanelReference->SetPageLook(true, false);
    } else if (_petStatusGroup->ActiveInHierarchy())
        ShowPetListView();
}
