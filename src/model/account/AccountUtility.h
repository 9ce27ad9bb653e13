/*
 * Declares the alliance membership test, for which a forward declaration of UserAccount is enough.
 */
#pragma once

struct UserAccount;

struct AccountUtility {
    static bool IsInAlliance(const UserAccount& account);
};
