/*
 * Lists the fields of goals, achievements and achievement groups. Unlike the account records,
 * these are content: the player's progress on them is kept in the account, under the achievement's
 * guid.
 */
#include "model/achievements/AchievementData.h"

// The names match the struct's members letter for letter, _traniningXPSpent included, which
// TargetOf in AchievementUtility.cpp also reads. A member that is renamed has to change in all
// these places. Progress is stored by a goal's position in _goals and not by anything listed here,
// so reordering the goals of an achievement reassigns what players have done so far.
FIELDS(AchievementGoal, _calculationType, _worldData, _worldStarAmount, _battleAmount, _allianceRaidAmount, _clientActionType,
       _clientActionAmount, _minimumAllianceRaidCompletedNodes, _individualAllianceRaidStarCount, _validAllianceRaids,
       _loginAmount, _skinAmount, _validCampaigns, _validWorlds, _validBattles, _validBattleType, _require3Stars, _farmOnly,
       _requiredFaction, _requiredFormation, _requiredTactic, _requiredCharacter, _requiredSkins, _mustBeLeader, _battleParameter,
       _battleParameterCondition, _battleParameterValue, _battleDurationMaxSeconds, _expeditionAmount, _equipmentAmount,
       _equipmentTier, _purchaseAmount, _fuseAmount, _enhanceAmount, _currency, _currencyAmount, _energyAmount, _currencies,
       _energies, _unitAmount, _validUnits, _abilityAmount, _validAbilities, _hpAmount, _characterCount, _characterTier,
       _characterLevel, _characterPower, _tierUpCount, _traniningXPSpent, _energyRefreshAmount, _energy, _notFreeClaimEnergy,
       _cloneTowerFloor, _cloneTowerBlitzAttempts, _totalLoyaltyHearts, _abilityUpgradeAmount, _abilityUpgradeLevel,
       _totalExpeditionSlots, _expeditionSlotLevel, _dailyDungeonFloorReached, _dailyDungeonTotalFloorsCompleted,
       _dailyDungeonBuffsSelected, _dailyDungeonSkipAheadUsed, _leaderboard, _totalClaims, _prizeTierIndex, _achievementList)
FIELDS(AchievementData, _category, _canClaimMainQuestAnyTime, _title, _description, _toastType, _toastAtProgressThresholds,
       _character, _dontRequireCharacterPresence, _goals, _loot, _premiumLoot, _premiumCurrency, _achievementGroup)
FIELDS(AchievementGroupData, _achievements)
