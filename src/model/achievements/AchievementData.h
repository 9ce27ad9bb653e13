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
    WorldDataReference _worldData;  // WorldStarsAchieved
    int _worldStarAmount = 0;
    int _battleAmount = 0;  // for all kinds that count battles
    int _allianceRaidAmount = 0;
    ClientActionType _clientActionType = ClientActionType::VisitDiscord;
    int _clientActionAmount = 0;
    int _minimumAllianceRaidCompletedNodes = 0;  // WinAllianceRaid: that the alliance has taken
    int _individualAllianceRaidStarCount = 0;    // WinAllianceRaid: that the player has won
    AllianceRaidDataList _validAllianceRaids;    // none: any, as for most lists here
    int _loginAmount = 0;
    int _skinAmount = 0;
    CampaignDataList _validCampaigns;
    WorldDataList _validWorlds;
    BattleDataList _validBattles;
    BattleType _validBattleType = BattleType::NoneSpecified;  // NoneSpecified: any
    bool _require3Stars = false;
    bool _farmOnly = false;                 // only farmed battles count
    FactionDataReference _requiredFaction;  // of all who fight
    FormationDataReference _requiredFormation;
    TacticsDataReference _requiredTactic;
    UnitDataReference _requiredCharacter;  // among others; none: the quest's _character
    SkinDataList _requiredSkins;
    bool _mustBeLeader = false;    // he leads a squad
    std::string _battleParameter;  // of the encounters, as the battle ends
    Condition _battleParameterCondition = Condition::GreaterThan;
    int _battleParameterValue = 0;
    int _battleDurationMaxSeconds = 0;  // 0: no limit
    int _expeditionAmount = 0;
    int _equipmentAmount = 0;
    int _equipmentTier = 0;  // at least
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
    int _hpAmount = 0;        // DealDamageAmount, HealAmount, ReceiveDamageAmount
    int _characterCount = 1;  // heroes who have come so far
    int _characterTier = 0;
    int _characterLevel = 0;
    int _characterPower = 0;
    int _tierUpCount = 0;
    int _traniningXPSpent = 0;
    int _energyRefreshAmount = 0;
    EnergyDataReference _energy;
    bool _notFreeClaimEnergy = false;  // free refills don't count
    int _cloneTowerFloor = 0;
    int _cloneTowerBlitzAttempts = 0;
    int _totalLoyaltyHearts = 0;
    int _abilityUpgradeAmount = 0;
    int _abilityUpgradeLevel = 0;  // counts the abilities that have it; 0: all levels together
    int _totalExpeditionSlots = 0;
    int _expeditionSlotLevel = 0;
    int _dailyDungeonFloorReached = 0;
    int _dailyDungeonTotalFloorsCompleted = 0;
    int _dailyDungeonBuffsSelected = 0;
    int _dailyDungeonSkipAheadUsed = 0;
    LeaderboardDataReference _leaderboard;
    int _totalClaims = 0;
    int _prizeTierIndex = 0;               // of the leaderboard's _prizeTiers; 0 is the best
    AchievementDataList _achievementList;  // AllAchievementsCompleted
};

/// Something to reach, for a reward. How far the player is, the account knows.
struct AchievementData : StaticData, IPreloadable {
    RECORD(AchievementData, StaticData)
    AchievementCategory _category = AchievementCategory::Daily;  // Daily and DailyEvent begin anew each day
    bool _canClaimMainQuestAnyTime = false;                      // also before its chapter's turn
    std::string _title;
    std::string _description;
    AchievmentToastDisplayType _toastType = AchievmentToastDisplayType::ShowOnCompleteAndAnyProgress;
    std::vector<int> _toastAtProgressThresholds;  // with ShowOnCompleteAndSpecifiedProgress: the sum of all goals
    UnitDataReference _character;                 // only his deeds count
    bool _dontRequireCharacterPresence = false;   // others' count, too
    std::vector<AchievementGoal> _goals;
    LootBoxDataReference _loot;
    LootBoxDataReference _premiumLoot;  // of a pass, for those who have _premiumCurrency
    CurrencyDataReference _premiumCurrency;
    AchievementGroupDataReference _achievementGroup;  // which shows them one at a time

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};

/// Achievements that follow one another.
struct AchievementGroupData : StaticData {
    RECORD(AchievementGroupData, StaticData)
    AchievementDataList _achievements;
};
