/*
 * Holds the device's remembered choices as one plain record: last used tabs and squads, things
 * already viewed, settings and blocked chat users. It has no logic of its own; the initial values
 * below are what a new record starts with, and dates go through StoredDate so that they are kept
 * as text.
 */
#pragma once
#include "account/StoredDate.h"
#include "model/battle/BattleType.h"
#include "model/squads/SquadLoadout.h"

struct EmblemStorage;

ENUM(PlayerPrefsGraphicsQuality, Default, Low, High, Maximum)

/// The squads of one battle, or none yet.
using SquadComp = std::optional<Array<SquadLoadout>>;

/// What the game remembers on this device of the guild that plays on it.
struct PrefsWrapper {
    RECORD(PrefsWrapper)
    std::optional<Array<SavedSquadTab>> SavedSquadsTabs;  // made when first asked for
    // The last tab for each type of battle; a type without an entry has none remembered yet.
    OrderedMap<BattleType, int> LastBattleTypeTabUsed;
    OrderedMap<std::string, int> LastFeatureIDTabUsed;  // by campaign or challenge
    SquadComp LastDailyDungeonCompUsed;
    SquadComp LastCloneTowerCompUsed;
    SquadComp LastPVPCompUsed;
    // A squad can be missing in two ways here: no entry for the key, or an entry that holds no
    // value. Readers have to allow for both.
    OrderedMap<std::string, SquadComp> LastCampaignDungeonCompsUsed;
    OrderedMap<std::string, SquadComp> LastCampaignRaidCompsUsed;
    OrderedMap<std::string, SquadComp> LastChallengeCompUsed;
    std::vector<std::string> ViewedNews;
    std::vector<std::string> ViewedMail;
    std::vector<int> NewModIds;
    std::vector<std::string> NewInventoryItems;     // pets
    std::vector<std::string> HomeScreenCharacters;  // and pets
    bool HomeScreenShowNameTags = true;
    int HomeScreenMaxCharacters = 10;
    OrderedMap<std::string, std::string> BlockedChatUserIds;  // with the name that each had
    std::vector<int> BlockedChatMessageTypes;
    OrderedMap<int, std::string> LastExpeditionsCharactersSloted;
    // Even a date that was never set has a text, that of a default DateTime, so these can be read
    // without a check first.
    StoredDate LastViewedDailyDungeon;
    StoredDate LastViewedPvPArena;
    StoredDate LastViewedChallenge;
    StoredDate LastViewedItemShop;
    StoredDate LastViewedGachaShop;
    StoredDate LastViewedCloneTower;
    StoredDate LastViewedRaidScheduled;
    StoredDate LastViewedRaidStarted;
    StoredDate LastViewedEvent;
    StoredDate LastViewedBattlePassMissions;
    StoredDate LastRateUs;  // in the future if the player won't be asked again
    bool AutoPlayOn = false;
    int CombatSpeedIndex = 0;
    std::string LastBattleDataId;
    OrderedMap<std::string, StoredDate> EventsViewed;
    OrderedMap<std::string, StoredDate> SalesViewed;
    float MusicVolume = 1;
    float SFXVolume = 1;
    // Notifications and the confirmations below start switched on and the hiding options start
    // off, so a new record asks before it acts and hides nothing.
    bool StoreNotifications = true;
    bool EnergyNotifications = true;
    bool OtherNotifications = true;
    bool ConfirmOnGemSpend = true;
    bool ConfirmExpedition = true;
    bool ConfirmModUnequip = true;
    bool ConfirmSquadUnequip = true;
    bool HideCombatSpeechBubbles = false;
    bool HideCombatCancelButton = false;
    bool DailyDungeonSkipAhead = false;
    PlayerPrefsGraphicsQuality GraphicsQuality = PlayerPrefsGraphicsQuality::Default;
    // Held by pointer, so the forward declaration above is enough for this header.
    OrderedMap<std::string, Shared<EmblemStorage>> SavedEmblems;
    bool AssetCaching_ClearAll = false;
    bool AssetCaching_ClearNone = false;
    std::vector<std::string> ViewedTutorials;
    // Starts at 1 rather than 0, so the first level counts as already seen.
    int LastViewedAllianceLevel = 1;
};
