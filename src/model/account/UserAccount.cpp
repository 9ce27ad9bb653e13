/*
 * Lists the account's fields, collects its unlocked characters, and makes accounts with sections
 * set to null. An empty section and a null one differ: in a reply, null means that nothing
 * changed. UnlockedCharacters follows Characters without a test, so on an account from
 * GetNullEmpty that section has to be filled in first.
 */
#include "model/account/UserAccount.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AccountPurchaseHistory.h"
#include "model/account/AchievementInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/MailBox.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserFormationInfo.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/account/UserRankedCompetitionInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserAccount, LockId, Id, SessionId, UserInfo, AccountProgress, Currencies, Energies, CraftItems, Equipment, Mods, Skins,
       ProfilePortraits, ProfileTitles, Characters, Pets, AccountBattleProgress, SuspiciousBattles, RedeemableLootClaimed,
       RedeemableLootSent, LastDailyDungeonResultId, FeatureUnlocks, ExpeditionInfo, StoreInfo, CloneTowerInfo, TrainingXPInfo,
       AchievementInfo, EventInfo, AllianceInfo, FormationInfo, RankedCompetitionInfo, LeaderboardInfo, MailBox, PurchaseHistory,
       TimeSyncInfo)

std::vector<Shared<Character>> UserAccount::UnlockedCharacters() const {
    // Only the handles are copied: the result points to the same characters as the account, in the
    // same order, and is empty if none is unlocked.
    std::vector<Shared<Character>> unlocked;
    for (auto& character : *Characters)
        if (character->IsUnlocked)
            unlocked.push_back(character);
    return unlocked;
}

// Begins with a default account and sets the sections listed here to null, so that a reply built
// on it says nothing of them until they are filled in. A caller must test such a section before
// reading it.
UserAccount UserAccount::GetNullEmpty(std::string accountId) {
    UserAccount account;
    // The id was taken by value, so it can be moved in without a second copy.
    account.Id = std::move(accountId);
    account.UserInfo = nullptr;
    account.AccountProgress = nullptr;
    account.Currencies = nullptr;
    account.Energies = nullptr;
    account.CraftItems = nullptr;
    account.Equipment = nullptr;
    account.Mods = nullptr;
    account.Skins = nullptr;
    account.ProfilePortraits = nullptr;
    account.ProfileTitles = nullptr;
    account.Characters = nullptr;
    account.Pets = nullptr;
    account.AccountBattleProgress = nullptr;
    account.FeatureUnlocks = nullptr;
    account.ExpeditionInfo = nullptr;
    account.StoreInfo = nullptr;
    account.CloneTowerInfo = nullptr;
    account.TrainingXPInfo = nullptr;
    account.AchievementInfo = nullptr;
    account.EventInfo = nullptr;
    account.AllianceInfo = nullptr;
    account.FormationInfo = nullptr;
    account.MailBox = nullptr;
    account.TimeSyncInfo = nullptr;
    return account;
}
