/*
 * Draws one pet's card from the player's account and preferences, and reports taps on it. Init can
 * be called again for another pet, because the click listener reads _pet at the time of the tap.
 * Before the first Init a tap would report null.
 */
#include "meta/tavern_book/TavernbookPetCard.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"

FIELDS(TavernbookPetCard, _newTag, _displayedTag, _nameText, _button, _unownedGroup, _icon, _badge)

void TavernbookPetCard::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnTapped.Invoke(_pet); });
}

void TavernbookPetCard::Init(const ::PetData* pet) {
    _pet = pet;
    _icon->SetSprite(pet->_icon);
    _nameText->SetText(pet->_displayName);
    auto* account = ServiceLocator::Get<AccountManager>();
    const PrefsWrapper& prefs = *account->UserPrefs();
    const bool isOwned = bool(account->GetPetById(pet->_guid));
    _unownedGroup->SetActive(!isOwned);
    // A pet that isn't owned gets neither tag, even if its id is in the preferences.
    _newTag->SetActive(isOwned && std::ranges::count(prefs.NewInventoryItems, pet->_guid));
    _displayedTag->SetActive(isOwned && std::ranges::count(prefs.HomeScreenCharacters, pet->_guid));
    _badge->SetActive(SetPetCollectBadge(pet));
}

// Sets nothing itself: it answers whether at least one achievement of the pet's group is both
// ready to collect and to be displayed. A pet without a group gives false, and empty entries are
// passed over.
bool TavernbookPetCard::SetPetCollectBadge(const ::PetData* pet) {
    if (!pet->_achievementGroup)
        return false;
    const UserAccount& account = PlayerAccount();
    return std::ranges::any_of(pet->_achievementGroup->_achievements.list, [&](const AchievementData* achievement) {
        return achievement && AchievementUtility::StateOf(account, achievement->_guid) == AchievementState::ReadyToCollect &&
               AchievementUtility::ShouldDisplayAchievement(achievement, account);
    });
}
