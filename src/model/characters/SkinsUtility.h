#pragma once

struct SkinData;
struct UserAccount;

struct SkinsUtility {
    static bool IsSkinUnlocked(const UserAccount& account, const SkinData* skinData);
};
