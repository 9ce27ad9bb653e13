/*
 * Trains and promotes heroes, upgrades their abilities, and unlocks and assigns their skins. Each
 * handler takes the hero from EditHero, checks the shared rules, pays and then changes the hero or
 * the account, though Train adds the experience before it checks. SkinOf serves both skin calls
 * and ties a skin to its hero.
 */
#include "model/abilities/UnlockableAbility.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/SkinsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostCollectionData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/net/CharacterRequests.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static void Train(Caller& player, const AddTrainingXPToCharacterRequest& request) {
    int amount = request.TrainingXPAmount;
    player.RequireFeature(&FeatureUnlockGlobalsData::_trainingXP);
    RequireAmount(amount);
    // The experience is added first because only that shows how much doesn't fit. Any surplus
    // refuses the whole amount, so this relies on a refused call not being stored.
    int surplus = AddExperience(player.EditHero(request.CharacterId), amount, player.Account);
    Require(surplus == 0, 403, "No hero is trained beyond the guild's level");
    Require(amount <= player.Account.TrainingXPInfo->TrainingXP, 402, "You don't have that much training experience");
    // Training costs twice: the stored experience itself, and a price that goes by the same
    // amount.
    player.Account.TrainingXPInfo.Edit().TrainingXP -= amount;
    player.Pay(UpgradeCosts::Training(amount));
    player.Did({.Kind = AchievementCalculationType::TrainingXPSpent, .Amount = amount, .Hero = request.CharacterId});
}

static void TierUp(Caller& player, const TierUpCharacterRequest& request) {
    Character& hero = player.EditHero(request.CharacterId);
    Require(CharacterUtils::CanTierUp(&hero), 403, "That hero can't be promoted now");
    // A promotion without a cost is free, apart from the shards.
    if (auto cost = UpgradeCosts::TierUp(hero))
        player.Pay(*cost);
    // The shards are counted while the hero still has his old tier. After the increment the sum
    // would be asked for the promoted hero.
    hero.ShardProgress -= CharacterUtils::GetCharacterShardsTotalNeeded(&hero);
    hero.CurrentTier++;
}

static void UpgradeAbility(Caller& player, const UpgradeAbilityRequest& request) {
    Character& hero = player.EditHero(request.CharacterId);
    auto* ability = CharacterUtils::GetUnlockableAbility(&hero, &RequireRecord<AbilityData>(request.AbilityId, "ability"));
    Require(ability && CharacterUtils::CanUpgradeAbility(&hero, player.Account, ability), 403,
            "That ability can't be upgraded now");
    int& level = hero.AbilityUpgrades[request.AbilityId];
    // The level before the upgrade picks the price: going from 2 to 3 pays what entry 2 names,
    // counted from 0. An entry without a price is free.
    if (const CostCollectionData* price = ability->LevelData().at(size_t(level))._upgradeCostData)
        player.Pay(price->_costs);
    level++;
}

static const SkinData& SkinOf(const Character& hero, const std::string& skinId) {
    const SkinData& skin = RequireRecord<SkinData>(skinId, "skin");
    const UnitData& unit = RequireRecord<UnitData>(hero.UnitDataID, "hero");
    // Records are compared by address, so the skin must be the same record that the hero's unit
    // lists.
    Require(Holds(unit._skins.list, &skin), 403, "That is another hero's skin");
    return skin;
}

static void UnlockSkin(Caller& player, const UnlockCharacterSkinRequest& request) {
    const Character& hero = player.EditHero(request.CharacterId);
    const SkinData& skin = SkinOf(hero, request.SkinId);
    Require(!SkinsUtility::IsSkinUnlocked(player.Account, &skin), 409, "That skin is yours already");
    const UnitData& unit = *CharacterUtils::GetUnitData(&hero);
    bool isForLoyalty = unit._loyaltySkin._guid == skin._guid;
    if (request.UseCurrency) {
        Require(SkinsUtility::IsSold(&skin, &unit), 403, "That can't be bought");
        player.Pay(skin._cost);
    } else {
        // Without currency only the loyalty skin can be had, and only with at least as many hearts
        // as the unit has heart achievements: with 5 of those, 4 hearts are refused.
        Require(isForLoyalty && CharacterUtils::GetTotalHearts(&hero, player.Account) >= int(unit._heartAchievements.list.size()),
                403, "That skin isn't earned yet");
    }
    player.Account.Skins.Edit().Items[skin._guid] = 1;
}

static void AssignSkin(Caller& player, const AssignCharacterSkinRequest& request) {
    Character& hero = player.EditHero(request.CharacterId);
    // SkinOf refuses another hero's skin before it is asked whether this one is unlocked.
    Require(SkinsUtility::IsSkinUnlocked(player.Account, &SkinOf(hero, request.SkinId)), 403, "That skin isn't yours");
    hero.SkinId = request.SkinId;
}

void AddHeroCalls(GameServer& server) {
    server.On(ADD_TRAINING_XP, Train);
    server.On(TIER_UP_CHARACTER, TierUp);
    server.On(UPGRADE_ABILITY, UpgradeAbility);
    server.On(UNLOCK_CHARACTER_SKIN, UnlockSkin);
    server.On(ASSIGN_CHARACTER_SKIN, AssignSkin);
}
