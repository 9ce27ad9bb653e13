/*
 * Gives the members of PrefsWrapper their names for the JSON form of the record. EmblemStorage is
 * included here because the header only declares it, while handling the saved emblems takes the
 * whole type.
 */
#include "account/PrefsWrapper.h"
#include "model/alliance/EmblemStorage.h"

// The list follows the order of the struct and has to be kept in step with it. Names stand as the
// members spell them, "Sloted" included, so renaming a member also changes the name given here.
JSON_NAMESPACE("", "Client")
FIELDS(PrefsWrapper, SavedSquadsTabs, LastBattleTypeTabUsed, LastFeatureIDTabUsed, LastDailyDungeonCompUsed,
       LastCloneTowerCompUsed, LastPVPCompUsed, LastCampaignDungeonCompsUsed, LastCampaignRaidCompsUsed, LastChallengeCompUsed,
       ViewedNews, ViewedMail, NewModIds, NewInventoryItems, HomeScreenCharacters, HomeScreenShowNameTags,
       HomeScreenMaxCharacters, BlockedChatUserIds, BlockedChatMessageTypes, LastExpeditionsCharactersSloted,
       LastViewedDailyDungeon, LastViewedPvPArena, LastViewedChallenge, LastViewedItemShop, LastViewedGachaShop,
       LastViewedCloneTower, LastViewedRaidScheduled, LastViewedRaidStarted, LastViewedEvent, LastViewedBattlePassMissions,
       LastRateUs, AutoPlayOn, CombatSpeedIndex, LastBattleDataId, EventsViewed, SalesViewed, MusicVolume, SFXVolume,
       StoreNotifications, EnergyNotifications, OtherNotifications, ConfirmOnGemSpend, ConfirmExpedition, ConfirmModUnequip,
       ConfirmSquadUnequip, HideCombatSpeechBubbles, HideCombatCancelButton, DailyDungeonSkipAhead, GraphicsQuality, SavedEmblems,
       AssetCaching_ClearAll, AssetCaching_ClearNone, ViewedTutorials, LastViewedAllianceLevel)
