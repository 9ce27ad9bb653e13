/*
 * Measures how much a player's account or his latest deeds count towards one goal of a quest. Some
 * kinds of goal are read from the account as it stands, such as heroes at a level; StateOf answers
 * those and gives nothing for the rest. The others are added up by Count from what was done: plain
 * deeds pass one filter, while a battle must pass three, on the battle, the squad and the outcome,
 * before its amount is worked out. Conditions that a goal leaves empty let everything through, so
 * each filter only tests what is asked.
 */
#include "server/QuestGoal.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/account/AccountUtility.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "server/Caller.h"

template <class References> static bool Lists(const References& references, const std::string& id) {
    return std::ranges::any_of(references, [&](const StaticDataReference& reference) { return reference._guid == id; });
}

// What a goal doesn't name may be anything.
template <class List> static bool Allows(const List& allowed, const std::string& id) {
    return allowed.list.empty() || Lists(allowed.list, id);
}
// The same rule as Allows, for a goal that names a single record instead of a list.
static bool IsOrAny(const StaticDataReference& wanted, const std::string& id) {
    return wanted._guid.empty() || wanted._guid == id;
}

static std::string IdOf(const StaticData* record) { return record ? record->_guid : ""; }

// An id without a unit record belongs to no faction, so it fails even when no faction is asked
// for.
static bool IsOfFaction(const std::string& unitId, const StaticDataReference& faction) {
    auto* unit = RecordNamedBy<UnitData>(unitId);
    return unit && IsOrAny(faction, unit->_faction._guid);
}

// A quest can be tied to a hero of its own, apart from the hero that a goal may ask for. The flag
// lifts that tie.
bool QuestGoal::Concerns(const std::string& unitId) const {
    return Quest._dontRequireCharacterPresence || IsOrAny(Quest._character, unitId);
}

int64_t QuestGoal::CountHero(const Character& hero, const UserAccount& account) const {
    using enum AchievementCalculationType;
    // Questions of reaching something give 1 or 0, so that the sum over all heroes is the number
    // of heroes who did. Tier-ups, hearts and abilities give amounts instead, which are summed
    // across heroes.
    switch (Goal._calculationType) {
    case CharacterTierReached: return hero.CurrentTier >= Goal._characterTier;
    case CharacterLevelReached: return hero.CurrentLevel >= Goal._characterLevel;
    case CharacterPowerReached: return CharacterUtils::CalculatePowerLevel(&hero, account, Records()) >= Goal._characterPower;
    // A hero without equipment doesn't count, whatever tier is asked for.
    case EquipmentTierReached: return !hero.Equipment.empty() && CharacterUtils::EquipmentFloor(&hero) >= Goal._equipmentTier;
    // Counts the tiers gained since the hero's starting one: a hero who starts at tier 2 and is
    // now at 5 gives 3.
    case CharacterTierUp: return std::max(hero.CurrentTier - CharacterUtils::GetUnitData(&hero)->_startingTier, 0);
    case EarnLoyaltyHearts: return CharacterUtils::GetTotalHearts(&hero, account);
    case UpgradeAbility: {
        int64_t count = 0;
        for (auto& [ability, level] : hero.AbilityUpgrades)
            if (Allows(Goal._validAbilities, ability))
                count += Goal._abilityUpgradeLevel > 0 ? level >= Goal._abilityUpgradeLevel : level;
        return count;
    }
    // Serves TotalCharacters, where each hero who got past the filters in StateOf counts as one.
    default: return 1;
    }
}

std::optional<int64_t> QuestGoal::StateOf(const UserAccount& account) const {
    using enum AchievementCalculationType;
    switch (Goal._calculationType) {
    case JoinAlliance: return AccountUtility::IsInAlliance(account);
    case WorldStarsAchieved:
        return Goal._worldData ? CampaignUtility::TotalStarsForWorldOfDifficulty(account, Goal._worldData) : 0;
    case SkinUnlocked:
        // An entry with an amount of 0 isn't owned and doesn't count.
        return std::ranges::count_if(account.Skins->Items,
                                     [&](auto& skin) { return skin.second > 0 && Allows(Goal._requiredSkins, skin.first); });
    case ExpeditionSlotsUnlocked: return account.ExpeditionInfo->CurrentMaxExpeditions;
    case ExpeditionSlotUpgraded:
        // The goal's levels are one higher than the stored ones: a goal of 3 is met by a stored
        // level of 2. A slot at 0 doesn't count, even for a goal of 1.
        return std::ranges::count_if(account.ExpeditionInfo->Expeditions,
                                     [&](auto& slot) { return slot->Level > 0 && slot->Level + 1 >= Goal._expeditionSlotLevel; });
    case TotalCharacters:
    case CharacterTierReached:
    case CharacterLevelReached:
    case CharacterPowerReached:
    case EquipmentTierReached:
    case CharacterTierUp:
    case EarnLoyaltyHearts:
    case UpgradeAbility: {
        int64_t count = 0;
        for (auto& hero : account.UnlockedCharacters())
            if (const std::string& id = hero->UnitDataID;
                Concerns(id) && IsOrAny(Goal._requiredCharacter, id) && IsOfFaction(id, Goal._requiredFaction))
                count += CountHero(*hero, account);
        return count;
    }
    // An empty answer differs from 0: it says that this kind can't be read from the account, not
    // that nothing has been reached.
    default: return {};
    }
}

bool QuestGoal::Accepts(const Deed& deed) const {
    using enum AchievementCalculationType;
    // Kinds must match exactly, so an act that serves two kinds of goal needs a deed of each.
    if (deed.Kind != Goal._calculationType)
        return false;
    switch (deed.Kind) {
    case EarnedTotalCurrency:
    // A goal may name one currency, a list, or both, and then the subject has to fit both.
    // Energies below work the same way.
    case SpendCurrency: return IsOrAny(Goal._currency, deed.Subject) && Allows(Goal._currencies, deed.Subject);
    case SpendEnergy:
    case RefreshEnergy:
        return IsOrAny(Goal._energy, deed.Subject) && Allows(Goal._energies, deed.Subject) &&
               !(deed.IsFree && Goal._notFreeClaimEnergy);
    case EquipmentCrafted:
    case CraftOrNeedOrGreedEquipment:
        // The subject must be the id of an equipment record, because the result of the lookup is
        // used unchecked.
        return Concerns(deed.Hero) && Records().Get<EquipmentData>(deed.Subject)->_equipmentTier >= Goal._equipmentTier;
    case TrainingXPSpent: return Concerns(deed.Hero);
    case LeaderboardClaims:
    case LeaderboardPrizeTierAchieved: return IsOrAny(Goal._leaderboard, deed.Subject);
    case ClientAction: return deed.Link == int(Goal._clientActionType);
    case WinAllianceRaid:
        return Allows(Goal._validAllianceRaids, deed.Subject) && deed.Nodes >= Goal._minimumAllianceRaidCompletedNodes &&
               deed.Stars >= Goal._individualAllianceRaidStarCount;
    default: return true;
    }
}

bool QuestGoal::AcceptsBattle(const BattleData& battle) const {
    // A battle can be shut out of all quests except for the kinds of goal that it lists as
    // exceptions.
    if (battle._ignoreAchievements && !std::ranges::count(battle._ignoreAchievementExceptions, Goal._calculationType))
        return false;
    // A battle outside any world or campaign gets through only if the goal names none.
    return Allows(Goal._validBattles, battle._guid) &&
           (Goal._validBattleType == BattleType::NoneSpecified ||
            Goal._validBattleType == BattleUtility::GetBattleType(&battle)) &&
           Allows(Goal._validWorlds, IdOf(CampaignUtility::GetWorldForBattle(&battle))) &&
           Allows(Goal._validCampaigns, IdOf(CampaignUtility::GetCampaignForBattle(&battle)));
}

/// One hero must be all that is asked of a hero; a faction is asked of everybody.
bool QuestGoal::AcceptsSquads(const BattleDeed& deed) const {
    auto any = [&](auto fits) {
        return std::ranges::any_of(deed.Fighters, [&](auto* fighter) { return fits(*fighter, fighter->Character->UnitDataID); });
    };
    // The goal's own hero goes before the quest's when it comes to leading and skins.
    const StaticDataReference& wanted = Goal._requiredCharacter._guid.empty() ? Quest._character : Goal._requiredCharacter;
    auto isQuestsHero = [&](auto&, auto& id) { return Concerns(id); };
    auto isAskedFor = [&](const CharacterBattleResult& fighter, auto& id) {
        // One fighter has to meet all of this. A leader without the skin and a companion who wears
        // it don't add up to a match.
        return IsOrAny(wanted, id) && (fighter.IsLeader || !Goal._mustBeLeader) &&
               Allows(Goal._requiredSkins, IdOf(CharacterUtils::GetCurrentEquippedSkin(fighter.Character.get())));
    };
    auto isStranger = [&](auto&, auto& id) { return !IsOfFaction(id, Goal._requiredFaction); };

    // Asking without a hero tells whether the quest is tied to one at all; only then must he be
    // among the fighters.
    if (!Concerns("") && !any(isQuestsHero))
        return false;
    if ((!Goal._requiredCharacter._guid.empty() || Goal._mustBeLeader || !Goal._requiredSkins.list.empty()) && !any(isAskedFor))
        return false;
    // A single stranger spoils it. An empty squad is refused too, since it would otherwise pass
    // for having no strangers.
    if (!Goal._requiredFaction._guid.empty() && (deed.Fighters.empty() || any(isStranger)))
        return false;
    const std::string &formation = Goal._requiredFormation._guid, &tactic = Goal._requiredTactic._guid;
    // Formations and tactics are known only from a battle's result, so a deed without one fails if
    // either is asked for.
    return (formation.empty() || (deed.Result && Lists(deed.Result->Formations, formation))) &&
           (tactic.empty() || (deed.Result && Lists(deed.Result->Tactics, tactic)));
}

bool QuestGoal::AcceptsOutcome(const BattleDeed& deed) const {
    if (Goal._require3Stars && deed.Stars < int(BattleProgressState::Star3))
        return false;
    // Without a result there is neither a time nor a parameter to look at, so only goals that ask
    // for neither can pass.
    if (!deed.Result)
        return Goal._battleParameter.empty() && Goal._battleDurationMaxSeconds <= 0;
    // Goals for farming take only deeds without a result. The time limit is inclusive: with 60
    // seconds allowed, a battle of exactly 60 passes.
    if (Goal._farmOnly || (Goal._battleDurationMaxSeconds > 0 && deed.Result->TimeToCompletion > Goal._battleDurationMaxSeconds))
        return false;
    return Goal._battleParameter.empty() ||
           ConditionUtility::ConditionCheck(Goal._battleParameterCondition,
                                            deed.Result->EncounterParameters.Get(Goal._battleParameter),
                                            Goal._battleParameterValue);
}

/// The result lists all who died, also the player's heroes and what they summoned.
int64_t QuestGoal::CountEnemies(const BattleDeed& deed) const {
    // The goal's own units go first; a goal that names none takes any enemy that the battle can
    // have. Count calls this only for deeds with a result, which is needed below.
    std::vector<UnitData*> enemies = Goal._validUnits.AsUnitDataList();
    if (enemies.empty())
        enemies = BattleUtility::GetAllPossibleEnemies(deed.Battle, false);
    std::vector<std::string> own = deed.Result->CharacterIds();
    int64_t count = 0;
    for (auto& [unitId, deaths] : deed.Result->EnemiesDefeated)
        if (auto* unit = RecordNamedBy<UnitData>(unitId);
            unit && std::ranges::count(enemies, unit) && !std::ranges::count(own, unitId))
            count += std::max(deaths, 0);
    return count;
}

int64_t QuestGoal::CountCasts(const CharacterBattleResult& fighter) const {
    int64_t count = 0;
    for (auto& [abilityId, casts] : fighter.AbilityUsages) {
        auto* entry = CharacterUtils::GetAbilityWrapper(CharacterUtils::GetCharacterClass(fighter.Character.get()), abilityId);
        // The id that was used may differ from that of the ability behind its entry in the hero's
        // class, and the goal may name either one.
        if (Allows(Goal._validAbilities, abilityId) || (entry && Allows(Goal._validAbilities, IdOf(entry->Ability()))))
            count += std::max(casts, 0);
    }
    return count;
}

int64_t QuestGoal::CountFighter(const CharacterBattleResult& fighter) const {
    using enum AchievementCalculationType;
    // Casts are kept apart from the stat tracker, so they have to be counted before a missing
    // tracker ends the matter.
    if (Goal._calculationType == UseAbility)
        return CountCasts(fighter);
    if (!fighter.StatTracker)
        return 0;
    switch (Goal._calculationType) {
    case DealDamageAmount: return fighter.StatTracker->GetDamageAmountDealt(StatType::HitPoints);
    case HealAmount: return fighter.StatTracker->GetHealingAmountDealt(StatType::HitPoints);
    case ReceiveDamageAmount: return fighter.StatTracker->GetDamageAmountRecieved(StatType::HitPoints);
    default: return 0;
    }
}

/// Of the daily dungeon.
int64_t QuestGoal::CountRun(const BattleResult& run) const {
    using enum AchievementCalculationType;
    // Floors are read from the run's leaderboard score. The default stands for an attempt, which
    // counts as one.
    switch (Goal._calculationType) {
    case DailyDungeonFloorReached:
    case DailyDungeonTotalFloorsCompleted: return run.LeaderboardScore;
    case DailyDungeonBuffsSelected: return run.DailyDungeonResult ? std::ssize(run.DailyDungeonResult->SelectedBuffs) : 0;
    case DailyDungeonSkipAheadUsed: return run.DailyDungeonResult ? run.DailyDungeonResult->SkipAheadUsed : 0;
    default: return 1;
    }
}

int64_t QuestGoal::Count(const BattleDeed& deed) const {
    using enum AchievementCalculationType;
    // One deed can stand for several runs through Times. A battle of another type gives 0.
    auto attemptsIn = [&](BattleType type) { return BattleUtility::GetBattleType(deed.Battle) == type ? deed.Times : 0; };
    // Campaign dungeons and raids are the same type of battle here and are told apart by the
    // energy that they cost. A loss, with 0 stars, gives nothing.
    auto winsFor = [&](const EnergyDataReference& energy) {
        return deed.Stars > 0 && deed.Battle->_cost._energy._guid == energy._guid ? attemptsIn(BattleType::Campaign) : 0;
    };
    switch (Goal._calculationType) {
    case AttemptBattle: return deed.Times;
    // Five runs with stars count 5 both here and as attempts; five without any count 5 as attempts
    // and 0 here.
    case WinBattle: return deed.Stars > 0 ? deed.Times : 0;
    case CampaignDungeonsCompleted: return winsFor(Records().Globals()->_campaignEnergy);
    case RaidsCompleted: return winsFor(Records().Globals()->_raidEnergy);
    case WeaponDungeonAttempts: return attemptsIn(BattleType::WeaponDungeon);
    case ChallengeAttempts: return attemptsIn(BattleType::Challenge);
    case CloneTowerBattleAttempts: return attemptsIn(BattleType::CloneTower);
    case DefeatEnemies: return deed.Result ? CountEnemies(deed) : 0;
    case DailyDungeonAttempts:
    case DailyDungeonFloorReached:
    case DailyDungeonTotalFloorsCompleted:
    case DailyDungeonBuffsSelected:
    case DailyDungeonSkipAheadUsed: return deed.Result && attemptsIn(BattleType::DailyDungeon) > 0 ? CountRun(*deed.Result) : 0;
    default: break;
    }
    // What is left is counted per fighter: casts, damage and healing. Only the quest's hero adds
    // to it if there is one, and kinds that have nothing to do with fighters end up at 0.
    int64_t count = 0;
    for (const CharacterBattleResult* fighter : deed.Fighters)
        if (Concerns(fighter->Character->UnitDataID))
            count += std::max<int64_t>(CountFighter(*fighter), 0);
    return count;
}

// For these kinds the highest value is what matters, not the sum: floor 12 followed by floor 9
// should stand at 12, not 21. This only tells the kinds apart; Count adds up its deeds whatever
// the kind.
bool QuestGoal::CountsTheBest() const {
    using enum AchievementCalculationType;
    const AchievementCalculationType kind = Goal._calculationType;
    return kind == LeaderboardPrizeTierAchieved || kind == DailyDungeonFloorReached || kind == CloneTowerFloorReached;
}

int64_t QuestGoal::Count(const Deeds& deeds) const {
    int64_t count = 0;
    for (const Deed& deed : deeds.Others)
        if (Accepts(deed))
            count += deed.Amount;
    // The amount is worked out only after all three filters have passed, and the counting methods
    // don't repeat their checks.
    if (auto& battle = deeds.Battle;
        battle && AcceptsBattle(*battle->Battle) && AcceptsSquads(*battle) && AcceptsOutcome(*battle))
        count += Count(*battle);
    return count;
}
