/*
 * Runs the pet side of the chapter: a list of cards, a page for one pet, and paging between pets.
 * A tapped card leads to ShowPetDetailsView, which stores the pet in _currentSelectedPet. The
 * arrows, the toggle and claimed rewards start from that field and end in the same method, so the
 * page is built in one place. _tavernBookPanelReference must be set before either view is shown,
 * since both begin by changing the page look.
 */
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/settings/SettingsGuildHallPanel.h"
#include "meta/tavern_book/PageTurning.h"
#include "meta/tavern_book/TavernBookBestiaryChapter.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "meta/tavern_book/TavernbookPetCard.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/TavernBookUtility.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/FillRows.h"
#include "ui/UIManager.h"

void TavernBookBestiaryChapter::InitPetListeners() {
    _petsButton->OnValueChanged.AddListener(this, &TavernBookBestiaryChapter::OnPetsToggle);
    _petStatusDisplayButton->OnClick.AddListener(this, &TavernBookBestiaryChapter::OnSetPetDisplayedButton);
    _petStatusPageLeft->OnClick.AddListener(this, [this] { PagePetDetails(-1); });
    _petStatusPageRight->OnClick.AddListener(this, [this] { PagePetDetails(1); });
    ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->RewardsCompleted.AddListener(
        this, &TavernBookBestiaryChapter::OnRewardsClaimed);
}

void TavernBookBestiaryChapter::OnPetsToggle(bool isOn) {
    // Being switched off needs no work here; the swap of the two contents is done when the pets
    // come on.
    if (!isOn)
        return;
    _petsContentObject->SetActive(true);
    _enemyContentObject->SetActive(false);
    // Returning from the enemies reopens the pet that was last on view, unless the list had been
    // shown since.
    _currentSelectedPet ? ShowPetDetailsView(_currentSelectedPet) : ShowPetListView();
    _tavernBookPanelReference->SetScrollActive();
}

void TavernBookBestiaryChapter::ShowPetListView() {
    _tavernBookPanelReference->SetPageLook(true, false);
    _petStatusGroup->SetActive(false);
    _petsCardGroup->SetActive(true);
    // Forgetting the pet makes the toggle come back to this list and turns the page arrows into
    // no-ops.
    _currentSelectedPet = nullptr;
    FillRows(_petList, AllRecords<PetData>(), [this](TavernbookPetCard& card, const PetData* pet) {
        card.Init(pet);
        card.OnTapped.AddListener(this, &TavernBookBestiaryChapter::ShowPetDetailsView);
    });
}

/// The first step towards it that can be seen; nothing if there is none.
static const AchievementData* WayTo(const PetData* pet) {
    // The group is optional, and a pet without one has no way to show.
    if (!pet->_achievementGroup)
        return nullptr;
    const auto& steps = pet->_achievementGroup->_achievements.list;
    // Entries may be null, so that is tested before the achievement is looked at. With the steps
    // null, hidden, shown, shown, the third is returned.
    const auto step = std::ranges::find_if(steps, [](const AchievementData* achievement) {
        return achievement && AchievementUtility::ShouldDisplayAchievement(achievement, PlayerAccount());
    });
    return step == steps.end() ? nullptr : step->Data();
}

// Sets every part of the page from the account's present state, so calling it again for the same
// pet serves as a refresh. The pet must not be null.
void TavernBookBestiaryChapter::ShowPetDetailsView(const PetData* pet) {
    _tavernBookPanelReference->SetPageLook(false, true);
    _petStatusGroup->SetActive(true);
    _petsCardGroup->SetActive(false);
    _currentSelectedPet = pet;
    _tavernBookPanelReference->Set3dCharacter(pet->_uniData, false);

    auto* account = ServiceLocator::Get<AccountManager>();
    const bool isOwned = bool(account->GetPetById(pet->_guid));
    // Kept in a local before the mark is cleared below, so this visit still shows the group for
    // new pets.
    const bool isNew = std::ranges::count(account->UserPrefs()->NewInventoryItems, pet->_guid) > 0;
    if (isNew)
        account->SetItemsAsNew(false, {pet->_guid});
    _petStatusNewGroup->SetActive(isNew);
    _petStatusDisplayButton->SetActive(isOwned);
    _petStatusName->SetText(pet->_displayName);
    _petStausDescription->SetText(pet->_profileDescription);

    // An owned pet needs no directions, so the search is skipped. For a pet that is missing and
    // has no visible step, the where-to-find group appears with its achievement row hidden.
    const AchievementData* way = isOwned ? nullptr : WayTo(pet);
    _petStatusWhereToFindGroup->SetActive(!isOwned);
    _petStatusAchievements.at(0)->SetActive(way);
    if (way)
        _petStatusAchievements.at(0)->Init(way);
}

void TavernBookBestiaryChapter::PagePetDetails(int direction) {
    if (_currentSelectedPet)
        ShowPetDetailsView(PageFrom(AllRecords<PetData>(), _currentSelectedPet, direction));
}

void TavernBookBestiaryChapter::OnSetPetDisplayedButton() { ServiceLocator::Get<UIManager>()->Open<SettingsGuildHallPanel>(); }

void TavernBookBestiaryChapter::OnRewardsClaimed() {
    // Rewards can be completed while the pets are out of view; then neither the page nor the badge
    // is touched here.
    if (!_petsContentObject->ActiveInHierarchy())
        return;
    // The reward may have been this very pet or a step towards it, so ownership and the next step
    // are worked out again.
    if (_currentSelectedPet)
        ShowPetDetailsView(_currentSelectedPet);
    UpdatePetsSideToggleBadge();
}

void TavernBookBestiaryChapter::UpdatePetsSideToggleBadge() {
    // Asks the same question as the book does for its bestiary tab, so both badges follow one
    // rule.
    _petsButtonBadge->SetActive(TavernBookUtility::PetAchivementReadytoCollect(PlayerAccount()));
}
