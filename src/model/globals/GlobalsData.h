#pragma once
#include "model/abilities/BuffDataList.h"
#include "model/characters/EquipmentSlotType.h"
#include "model/costs/CostData.h"
#include "model/data/StaticData.h"

/// The numbers, currencies, campaigns and links that the whole game shares. There is one.
struct GlobalsData : StaticData {
    RECORD(GlobalsData, StaticData)
    StatCurveDataReference _accountLevelXPCurve;
    StatCurveDataReference _allianceLevelXPCurve;
    int _startingAccountLevel = 5;
    IntFloatDictionary _powerRatingLevelMultiplier;
    IntFloatDictionary _powerRatingTierMultiplier;
    IntFloatDictionary _powerRatingAbilityLevelMultiplier;
    EquipmentSlotTypeIntFloatDictionary _powerRatingEquipmentMultiplier;
    IntFloatDictionary _powerRatingModTierMultiplier;
    StatCurveDataReference _characterShardCurve;
    CostCollection _characterTierUpCosts;
    std::vector<BuffDataList> _characterTierBuffs;
    StatCurveDataReference _characterXPCurve;
    CampaignDataReference _mainCampaign;
    CampaignDataReference _mainCampaignHard;
    CampaignDataReference _modCampaignMagic;
    CampaignDataReference _modCampaignPhysical;
    CampaignDataReference _weaponQuestCampaign;
    CampaignDataReference _epicCharactersCampaign;
    CombatGlobalsDataReference _combatGlobals;
    AssetReference _homeScene;
    AssetReference _emptyScene;
    AIStrategyDataReference _homeScreenAIStrategy;
    CurrencyDataReference _softCurrency;
    CurrencyDataReference _hardCurrency;
    CurrencyDataReference _skinCurrency;
    CurrencyDataReference _extraShardCurrency;
    CurrencyDataReference _battleCoinCurrency;
    CurrencyDataReference _allianceCoinCurrency;
    CurrencyDataReference _allianceRaidCurrency;
    CurrencyDataReference _allianceRaidCurrency2;
    std::vector<CurrencyDataReference> _abilityUpgradeCurrencies;  // nothing reads it
    std::vector<CurrencyDataReference> _gearCurrencies;            // nothing reads it
    std::vector<int> _abilityUpgradeTierRequirements;
    EnergyDataReference _campaignEnergy;
    EnergyDataReference _raidEnergy;
    EnergyDataReference _modEnergy;
    std::vector<EnergyDataReference> _challengeEnergies;  // nothing reads it
    std::vector<DungeonSectionDataReference> _weaponDungeonBossSections;
    BattleDataReference _orcBossBattle;
    BattleDataReference _dailyDungeon;
    float _dailyDungeonSkipAheadTimer = 15;
    int _dailyDungeonMiniBossCadence = 10;
    int _dailyDungeonAccountLevelsPerMiniBossSkip = 10;
    BattleBuffRandomizerDataReference _dailyDungeonMiniBossBuffRandomizer;
    BattleBuffRandomizerDataReference _dailyDungeonDailyBuffRandomizer;
    std::vector<BuffDataReference> _worldBuffs;
    LeaderboardDataReference _dailyDungeonLeaderboard;
    LeaderboardDataReference _pvpArenaLeaderboard;
    LeaderboardDataReference _pvpSeasonArenaLeaderboard;
    LootBoxDataReference _newPlayerDefaultInventory;
    std::vector<EquipmentDataReference> _newCharacterDefaultEquipment;
    int _recentBattlesCampaign = 3;  // nothing reads it
    BattleDataReference _firstTimeIntroBattle;
    BattleDataReference _firstFtueBattle;
    int _softCurrencyPerTrainingXP = 2;
    GlobalsAssetDataReference _globalAssetsData;
    int _usernameMinLength = 3;
    int _usernameMaxLength = 21;
    std::string _usernameAllowedSymbols = "_-'";
    std::string _discordLink;
    std::string _websiteLink;
    std::string _emailLink;
    std::string _privacyPolicyLink;
    std::string _eulaLink;
    std::vector<AssetReference> _homeStateMusic;
    std::vector<AssetReference> _genericBattleMusic;
    AssetReference _firstTimePostBattleMusic;
    int _allianceJoinCooldownTimerHours = 24;
    int _allianceLeaderDaysBeforeMemberPromotion = 30;
    int _allianceSimCooldownHours = 48;
};
