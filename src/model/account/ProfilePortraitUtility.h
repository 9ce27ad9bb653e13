#pragma once
#include "engine/base/Fields.h"

struct ProfilePortraitData;
struct ProfileTitleData;
struct UserAccount;

/// Which portraits and titles a player may use.
struct ProfilePortraitUtility {
    static std::vector<ProfilePortraitData*> GetUnlockedProfilePortraits(const UserAccount& account);
    static std::vector<ProfileTitleData*> GetUnlockedProfileTitles(const UserAccount& account);
    static bool IsProfilePortraitUnlocked(const UserAccount& account, const ProfilePortraitData* portrait);
    static bool IsProfileTitleUnlocked(const UserAccount& account, const ProfileTitleData* title);
    /// The default one for an id that names no portrait.
    static AssetReference GetProfilePortraitAsset(const std::string& portraitId);
};
