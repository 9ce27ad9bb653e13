#pragma once
#include "engine/base/Fields.h"

/// Something that may wait for the player.
ENUM(BadgeQuery, NewItemShopInventory, FreeGachaShopItem = 2, NewDailyDungeon, CanCraftEquipment, ExpeditionSlotOpen,
     ExpeditionReadyToCollect, NewCloneTower, CanSpendTrainingXP, CanTierUp, AchievementReady, CanHeartUp, CampaignBattleReady,
     WeaponQuestAvailable, FreeCampaignEnergy, FreeRaidEnergy, NewChallengeAvailable, AbilityUpgradeAvailable, NewMail,
     AllianceMemberRequest, AllianceRaidStarted, AllianceRaidScheduled, NewActiveEvent, EventEnergyAvailable,
     EventAchievementClaimable, EventLoginRewardsClaimable, EventWorldContributionClaimable, PvpBadge, HomepageMQbubble,
     FreeModEnergy, CampaignPanelStoryProgress, CampaignPanelStoryHardProgress, CampaignPanelModMagicProgress,
     CampaignPanelModPhysicalProgress, CampaignPanelEpicCharacterPorogress, HomepageTavernBook, BattlePass)
