#pragma once

struct SkinData;
struct UnitData;
struct UserAccount;

struct SkinsUtility {
    static bool IsSkinUnlocked(const UserAccount& account, const SkinData* skinData);
    /// For a currency; others are earned, or come with bundles.
    static bool IsSold(const SkinData* skinData, const UnitData* unit);
};
