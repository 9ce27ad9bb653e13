/*
 * Gathers a player's whole state into one record: a few ids, some plain lists and a Section for
 * each larger part. Rules elsewhere take it by const reference and read the parts through the
 * sections, as the achievement rules do with AchievementInfo, Currencies and FeatureUnlocks.
 * Records in it point to content by id, so amounts, unlocks and achievement progress are looked up
 * with the guid of a content record.
 */
#pragma once
#include "model/account/AccountBattleProgress.h"
#include "model/account/Section.h"

// Declared only, to keep this header light. Code that reads into a section includes the header of
// its type, as AchievementUtility.cpp does for AchievementInfo and UserInventory.
struct AccountProgressInfo;
struct AccountPurchaseHistory;
struct AchievementInfo;
struct Character;
struct CloneTowerInfo;
struct ExpeditionInfo;
struct MailBox;
struct ModInventory;
struct Pet;
struct RotatingStoreInfo;
struct TrainingXPInfo;
struct UserAllianceInfo;
struct UserEnergyInfo;
struct UserEventInfo;
struct UserFormationInfo;
struct UserInfo;
struct UserInventory;
struct UserLeaderboardInfo;
struct UserRankedCompetitionInfo;
struct UserTimeSyncInfo;

/// Everything that the server knows of a player. Replies carry one in which whatever didn't change is none.
struct UserAccount {
    RECORD(UserAccount)
    std::string LockId;
    std::string Id;
    std::string SessionId;
    // The leading colons name the global type, since the member of the same name hides it inside
    // this struct.
    Section<::UserInfo> UserInfo;
    Section<AccountProgressInfo> AccountProgress;
    Section<UserInventory> Currencies;
    Section<UserEnergyInfo> Energies;
    Section<UserInventory> CraftItems;
    Section<UserInventory> Equipment;
    Section<ModInventory> Mods;
    Section<UserInventory> Skins;
    Section<UserInventory> ProfilePortraits;
    Section<UserInventory> ProfileTitles;
    Section<std::vector<Shared<Character>>> Characters;
    Section<std::vector<Shared<Pet>>> Pets;
    Section<StringAccountBattleProgressDictionary> AccountBattleProgress;
    std::vector<std::string> SuspiciousBattles;
    std::vector<std::string> RedeemableLootClaimed;
    std::vector<std::string> RedeemableLootSent;
    std::string LastDailyDungeonResultId;
    // By the guid of the feature; AchievementUtility::CanBeAchieved asks it for each feature that
    // a goal needs.
    Section<StringBoolDictionary> FeatureUnlocks;
    Section<::ExpeditionInfo> ExpeditionInfo;
    Section<RotatingStoreInfo> StoreInfo;
    Section<::CloneTowerInfo> CloneTowerInfo;
    Section<::TrainingXPInfo> TrainingXPInfo;
    Section<::AchievementInfo> AchievementInfo;
    Section<UserEventInfo> EventInfo;
    Section<UserAllianceInfo> AllianceInfo;
    Section<UserFormationInfo> FormationInfo;
    Section<UserRankedCompetitionInfo> RankedCompetitionInfo;
    Section<UserLeaderboardInfo> LeaderboardInfo;
    Section<::MailBox> MailBox;
    Section<AccountPurchaseHistory> PurchaseHistory;
    Section<UserTimeSyncInfo> TimeSyncInfo;

    std::vector<Shared<Character>> UnlockedCharacters() const;
    /// The start of a reply: fill in what changed.
    static UserAccount GetNullEmpty(std::string accountId);
};
