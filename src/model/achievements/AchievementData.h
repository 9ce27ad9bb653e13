#pragma once
#include "model/abilities/AbilityData.h"
#include "model/achievements/AchievementDataList.h"
#include "model/achievements/ClientActionType.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/ConditionUtility.h"
#include "model/units/UnitDataList.h"

ENUM(AchievementCategory, Daily, Campaign, Combat, Recruit, MainQuest, DailyEvent, Event, Collection, Gameplay, Economy,
     Progression, Alliance)
ENUM(AchievmentToastDisplayType, ShowOnCompleteAndAnyProgress, ShowOnCompleteAndSpecifiedProgress, DontShow)
ENUM(AchievementCalculationType, None, WorldStarsAchieved, DailyDungeonAttempts, CloneTowerBattleAttempts, WeaponDungeonAttempts,
     RotatingStoreItemsPurchased, ShardShopPurchases, CampaignDungeonsCompleted, RaidsCompleted, EquipmentCrafted,
     AllAchievementsCompleted, ExpeditionStarted, EarnedTotalCurrency, AttemptBattle, WinBattle, EquipmentTierReached,
     DefeatEnemies, UseAbility, DealDamageAmount, HealAmount, ReceiveDamageAmount, TotalCharacters, CharacterTierReached,
     TrainingXPSpent, RefreshEnergy, CharacterLevelReached, CloneTowerFloorReached, EarnLoyaltyHearts, ChallengeAttempts,
     UpgradeAbility, ExpeditionSlotUpgraded, ExpeditionSlotsUnlocked, RecruitShopPurchases, DailyDungeonFloorReached,
     DailyDungeonTotalFloorsCompleted, DailyDungeonBuffsSelected, DailyDungeonSkipAheadUsed, LeaderboardClaims,
     LeaderboardPrizeTierAchieved, SpendEnergy, SpendCurrency, BlitzCloneTower, ExpeditionCollected, CraftOrNeedOrGreedEquipment,
     LoginOncePerDay, SkinUnlocked, CharacterPowerReached, CharacterTierUp, FuseMod, WinAllianceRaid, JoinAlliance,
     ChangeProfilePicture, ChangeTitle, ClientAction, EnhanceMod)
DICTIONARY(AchievementCategoryColorDictionary, AchievementCategory, Color)

/// What an achievement counts. The type decides which other fields set its target; the rest say what counts.
struct AchievementGoal {
    RECORD(AchievementGoal)
    AchievementCalculationType _calculationType = AchievementCalculationType::None;
    WorldDataReference _worldData;
    int _worldStarAmount = 0;
    int _battleAmount = 0;
    int _allianceRaidAmount = 0;
    ClientActionType _clientActionType = ClientActionType::VisitDiscord;
    int _clientActionAmount = 0;
    int _minimumAllianceRaidCompletedNodes = 0;
    int _individualAllianceRaidStarCount = 0;
    AllianceRaidDataList _validAllianceRaids;
    int _loginAmount = 0;
    int _skinAmount = 0;
    CampaignDataList _validCampaigns;
    WorldDataList _validWorlds;
    BattleDataList _validBattles;
    BattleType _validBattleType = BattleType::NoneSpecified;
    bool _require3Stars = false;
    bool _farmOnly = false;
    FactionDataReference _requiredFaction;
    FormationDataReference _requiredFormation;
    TacticsDataReference _requiredTactic;
    UnitDataReference _requiredCharacter;
    SkinDataList _requiredSkins;
    bool _mustBeLeader = false;
    std::string _battleParameter;
    Condition _battleParameterCondition = Condition::GreaterThan;
    int _battleParameterValue = 0;
    int _battleDurationMaxSeconds = 0;
    int _expeditionAmount = 0;
    int _equipmentAmount = 0;
    int _equipmentTier = 0;
    int _purchaseAmount = 0;
    int _fuseAmount = 0;
    int _enhanceAmount = 0;
    CurrencyDataReference _currency;
    int _currencyAmount = 0;
    int _energyAmount = 0;
    CurrencyDataList _currencies;
    EnergyDataList _energies;
    int _unitAmount = 0;
    UnitDataList _validUnits;
    int _abilityAmount = 0;
    AbilityDataList _validAbilities;
    int _hpAmount = 0;
    int _characterCount = 1;
    int _characterTier = 0;
    int _characterLevel = 0;
    int _characterPower = 0;
    int _tierUpCount = 0;
    int _traniningXPSpent = 0;
    int _energyRefreshAmount = 0;
    EnergyDataReference _energy;
    bool _notFreeClaimEnergy = false;
    int _cloneTowerFloor = 0;
    int _cloneTowerBlitzAttempts = 0;
    int _totalLoyaltyHearts = 0;
    int _abilityUpgradeAmount = 0;
    int _abilityUpgradeLevel = 0;
    int _totalExpeditionSlots = 0;
    int _expeditionSlotLevel = 0;
    int _dailyDungeonFloorReached = 0;
    int _dailyDungeonTotalFloorsCompleted = 0;
    int _dailyDungeonBuffsSelected = 0;
    int _dailyDungeonSkipAheadUsed = 0;
    LeaderboardDataReference _leaderboard;
    int _totalClaims = 0;
    int _prizeTierIndex = 0;
    AchievementDataList _achievementList;
};

/// Something to reach, for a reward. How far the player is, the account knows.
struct AchievementData : StaticData, IPreloadable {
    RECORD(AchievementData, StaticData)
    AchievementCategory _category = AchievementCategory::Daily;
    bool _canClaimMainQuestAnyTime = false;
    std::string _title;
    std::string _description;
    AchievmentToastDisplayType _toastType = AchievmentToastDisplayType::ShowOnCompleteAndAnyProgress;
    std::vector<int> _toastAtProgressThresholds;
    UnitDataReference _character;
    bool _dontRequireCharacterPresence = false;
    std::vector<AchievementGoal> _goals;
    LootBoxDataReference _loot;
    LootBoxDataReference _premiumLoot;
    CurrencyDataReference _premiumCurrency;
    AchievementGroupDataReference _achievementGroup;

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};

/// Achievements that follow one another.
struct AchievementGroupData : StaticData {
    RECORD(AchievementGroupData, StaticData)
    AchievementDataList _achievements;
};
