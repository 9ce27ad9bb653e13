#pragma once
#include "engine/base/Fields.h"

struct BattleData;
struct CampaignData;
struct UserAccount;
struct WorldData;

/// What a player has fought and may fight next. All campaigns are asked in the order of the content, and the first that fits
/// decides.
struct CampaignUtility {
    enum class BattleRequirementError { None, NotEnoughCharacters, CharacterRequirementNotMet, LowGear };

    /// `progress`: its stars.
    static bool IsBattleComplete(const UserAccount& account, const BattleData* battle, int* progress = nullptr);
    static bool HasBattleBeenAttempted(const UserAccount& account, const BattleData* battle);
    static int TotalStarsForWorldOfDifficulty(const UserAccount& account, const WorldData* world, int* maxStars = nullptr);
    static bool IsWorldComplete(const UserAccount& account, const WorldData* world);
    static bool IsCampaignUnlocked(const UserAccount& account, const CampaignData* campaign);
    static bool IsWorldLocked(const UserAccount& account, const WorldData* world);
    static bool IsBattleLocked(const UserAccount& account, const BattleData* battle);
    /// The furthest that is open, of the main campaign unless one is given. Where worlds are open side by side, of `world` only.
    static BattleData* GetHighestAvailableBattle(const UserAccount& account, const CampaignData* campaign = nullptr,
                                                 const WorldData* world = nullptr);
    static WorldData* GetWorldForBattle(const BattleData* battle);
    static CampaignData* GetCampaignForWorld(const WorldData* world);
    static CampaignData* GetCampaignForBattle(const BattleData* battle);
    /// Of the campaign, or else of that of the world, or else of the battle: does it give powerstones?
    static bool IsModCampaign(const CampaignData* campaign, const WorldData* world = nullptr, const BattleData* battle = nullptr);
    /// Of the squads' places, those that the battle doesn't fill itself.
    static int PlacesToFill(const BattleData* battle);
    /// Can the player's characters fill the battle?
    static bool MeetsBattleRequirements(const UserAccount& account, const BattleData* battle,
                                        BattleRequirementError* error = nullptr);
};
