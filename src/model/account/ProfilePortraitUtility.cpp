/*
 * Answers which portraits and titles an account may use, and finds the picture for a portrait id.
 * Portraits and titles share two templates, which need only a record's _unlockedByDefault and
 * _guid; the public methods pick the inventory that matches. That inventory must not be null in
 * the account.
 */
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"

template <class T> static bool IsUnlocked(const UserInventory& inventory, const T* record) {
    // A null record counts as locked. Otherwise a count of 1 in the inventory is enough, and with
    // 0 only a record that is unlocked by default passes.
    return record && (record->_unlockedByDefault || inventory.Items.Get(record->_guid) > 0);
}

template <class T> static std::vector<T*> Unlocked(const UserInventory& inventory) {
    auto records = AllRecords<T>();
    // The list is a local one, so dropping the locked records from it changes nothing for other
    // callers.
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
    // The cast also gives null for a record of another kind, so the id of a title, say, ends at
    // the default icon just as an empty id does.
    if (!portraitId.empty())
        if (auto* portrait = dynamic_cast<ProfilePortraitData*>(Records().Get<StaticData>(portraitId, true)))
            return portrait->_iconAsset;
    return Records().Globals()->_globalAssetsData->_defaultProfileIcon;
}
