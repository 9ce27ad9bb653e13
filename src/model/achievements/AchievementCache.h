#pragma once
#include "model/achievements/AchievementData.h"

/// What a player does, by the goals that it may further.
ENUM(AchievementCalculationGroup, Retroactive, CloneTowerBlitz, BattleAttempt, AllianceRaidComplete, CurrencyChanged,
     EnergyChanged, EnergyRefreshed, EquipGear, SellItem, ExpeditionStarted, ExpeditionCollected, Login, JoinAlliance,
     ChangeProfilePicture, ChangeTitle, ClientAction, SkinUnlock, RotatingShopPurchase, BundlePurchase, LeaderboardClaim, FuseMod,
     ExpeditionSlotsChanged, CharacterProgress, EnhanceMod)

/// All achievements by what they count, in the order of the content. Made when first asked for, and anew with other content.
class AchievementCache {
public:
    using List = std::vector<AchievementData*>;
    using CalculationGroups = OrderedMap<AchievementCalculationGroup, std::vector<AchievementCalculationType>>;

    static void UpdateAchievementCache();
    static const List& GetAchievementsForCalculationType(AchievementCalculationType calculationType);
    static const List& GetAchievementsForCategory(AchievementCategory category);
    static const List& GetAchievementsForCalculationGroup(AchievementCalculationGroup calculationGroup);
    /// Each once, where it comes first.
    static List GetAchievementsForCalculationTypes(const std::vector<AchievementCalculationType>& calculationTypes);
    static List GetAchievementsForCategories(const std::vector<AchievementCategory>& categories);
    static CalculationGroups CreateCalculationGroups();
};
