#include "model/globals/GlobalsData.h"

FIELDS(GlobalsData, _accountLevelXPCurve, _allianceLevelXPCurve, _startingAccountLevel, _powerRatingLevelMultiplier,
       _powerRatingTierMultiplier, _powerRatingAbilityLevelMultiplier, _powerRatingEquipmentMultiplier,
       _powerRatingModTierMultiplier, _characterShardCurve, _characterTierUpCosts, _characterTierBuffs, _characterXPCurve,
       _mainCampaign, _mainCampaignHard, _modCampaignMagic, _modCampaignPhysical, _weaponQuestCampaign, _epicCharactersCampaign,
       _combatGlobals, _homeScene, _emptyScene, _homeScreenAIStrategy, _softCurrency, _hardCurrency, _skinCurrency,
       _extraShardCurrency, _battleCoinCurrency, _allianceCoinCurrency, _allianceRaidCurrency, _allianceRaidCurrency2,
       _abilityUpgradeCurrencies, _gearCurrencies, _abilityUpgradeTierRequirements, _campaignEnergy, _raidEnergy, _modEnergy,
       _challengeEnergies, _weaponDungeonBossSections, _orcBossBattle, _dailyDungeon, _dailyDungeonSkipAheadTimer,
       _dailyDungeonMiniBossCadence, _dailyDungeonAccountLevelsPerMiniBossSkip, _dailyDungeonMiniBossBuffRandomizer,
       _dailyDungeonDailyBuffRandomizer, _worldBuffs, _dailyDungeonLeaderboard, _pvpArenaLeaderboard, _pvpSeasonArenaLeaderboard,
       _newPlayerDefaultInventory, _newCharacterDefaultEquipment, _recentBattlesCampaign, _firstTimeIntroBattle, _firstFtueBattle,
       _softCurrencyPerTrainingXP, _globalAssetsData, _usernameMinLength, _usernameMaxLength, _usernameAllowedSymbols,
       _discordLink, _websiteLink, _emailLink, _privacyPolicyLink, _eulaLink, _homeStateMusic, _genericBattleMusic,
       _firstTimePostBattleMusic, _allianceJoinCooldownTimerHours, _allianceLeaderDaysBeforeMemberPromotion,
       _allianceSimCooldownHours)
NOT_IN_JSON(GlobalsData, _globalAssetsData)
