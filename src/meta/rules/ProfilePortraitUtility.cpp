/*
 * Answers which profile portraits and titles an account may use, and which icon belongs to a
 * portrait id. Both kinds of record go through the same two templates, so they share one rule for
 * being unlocked and differ only in the inventory that is searched.
 */
#include "meta/rules/ProfilePortraitUtility.h"
#include "meta/rules/ProfilePortraitData.h"
#include "meta/rules/ProfileTitleData.h"
#include "model/GlobalsAssetsData.h"
#include "model/GlobalsData.h"
#include "model/Records.h"
#include "model/UserAccount.h"
#include "model/UserInventory.h"

// A null record counts as locked. One that is unlocked by default needs no entry in the inventory.
template <class T> static bool IsUnlocked(const UserInventory& inventory, const T* record) {
    return record && (record->_unlockedByDefault || inventory.Items.Get(record->_guid) > 0);
}

template <class T> static std::vector<T*> Unlocked(const UserInventory& inventory) {
    auto records = AllRecords<T>();
    // The list is a local copy, so this drops pointers from the answer and leaves the records
    // alone.
    std::erase_if(records, [&](const T* record) { return !IsUnlocked(inventory, record); });
    return records;
}

std::vector<ProfilePortraitData*> ProfilePortraitUtility::GetUnlockedProfilePortraits(const UserAccount& account) {
    return Unlocked<ProfilePortraitData>(*account.ProfilePortraits);
}

std::vector<ProfileTitleData*> ProfilePortraitUtility::GetUnlockedProfileTitles(const UserAccount& account) {
    return Unlocked<ProfileTitleData>(*account.ProfileTitles);
}

bool ProfilePortraitUtility::IsProfilePortraitUnlocked(const UserAccount& account, const ProfilePortraitData* portrait) {
    return IsUnlocked(*account.ProfilePortraits, portrait);
}

bool ProfilePortraitUtility::IsProfileTitleUnlocked(const UserAccount& account, const ProfileTitleData* title) {
    return IsUnlocked(*account.ProfileTitles, title);
}

AssetReference ProfilePortraitUtility::GetProfilePortraitAsset(const std::string& portraitId) {
    // An empty id, or a record that is no portrait, falls through to the default icon.
    if (!portraitId.empty())
        if (auto* portrait = dynamic_cast<ProfilePortraitData*>(Records().Get<StaticData>(portraitId)))
            return portrait->_iconAsset;
    return Records().Globals()->_globalAssetsData->_defaultProfileIcon;
}
