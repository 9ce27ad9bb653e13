/*
 * Names the fields of a player's account, and offers two helpers on it: one picks the unlocked
 * characters, the other makes an account that carries an id and has most of its parts set to null.
 * The two do not go together, since the first reads the Characters that the second clears.
 */
#include "model/UserAccount.h"
#include "model/AccountProgressInfo.h"
#include "model/AccountPurchaseHistory.h"
#include "model/AchievementInfo.h"
#include "model/Character.h"
#include "model/CloneTowerInfo.h"
#include "model/ExpeditionInfo.h"
#include "model/MailBox.h"
#include "model/ModInventory.h"
#include "model/Pet.h"
#include "model/RotatingStoreInfo.h"
#include "model/TrainingXPInfo.h"
#include "model/UserAllianceInfo.h"
#include "model/UserEnergyInfo.h"
#include "model/UserEventInfo.h"
#include "model/UserFormationInfo.h"
#include "model/UserInfo.h"
#include "model/UserInventory.h"
#include "model/UserLeaderboardInfo.h"
#include "model/UserRankedCompetitionInfo.h"
#include "model/UserTimeSyncInfo.h"

JSON_NAMESPACE("Common.Account")
FIELDS(UserAccount, LockId, Id, SessionId, UserInfo, AccountProgress, Currencies, Energies, CraftItems, Equipment, Mods, Skins,
       ProfilePortraits, ProfileTitles, Characters, Pets, AccountBattleProgress, SuspiciousBattles, RedeemableLootClaimed,
       RedeemableLootSent, LastDailyDungeonResultId, FeatureUnlocks, ExpeditionInfo, StoreInfo, CloneTowerInfo, TrainingXPInfo,
       AchievementInfo, EventInfo, AllianceInfo, FormationInfo, RankedCompetitionInfo, LeaderboardInfo, MailBox, PurchaseHistory,
       TimeSyncInfo)

std::vector<Shared<Character>> UserAccount::UnlockedCharacters() const {
    std::vector<Shared<Character>> unlocked;
    // Characters and each entry in it are dereferenced without a test, so neither may be null. The
    // result keeps their order and is empty when nobody is unlocked.
    for (auto& character : *Characters)
        if (character->IsUnlocked)
            unlocked.push_back(character);
    return unlocked;
}

// Starts from a default account and clears the parts one by one. What is not named here keeps what
// the constructor gave it, for example RankedCompetitionInfo, LeaderboardInfo and PurchaseHistory.
// A part added to the account later stays as constructed unless it gets a line of its own here.
UserAccount UserAccount::GetNullEmpty(std::string accountId) {
    UserAccount account;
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
