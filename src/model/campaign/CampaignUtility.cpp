/*
 * Works out from an account's stars which battles, worlds and campaigns are done or open, and
 * whether its characters meet a battle's conditions. Nothing is kept between calls: a lock
 * question searches the campaign records for the owner, then walks the worlds or battles in order
 * until it meets the one asked for or an unfinished one before it. A battle's lock thus rests on
 * its world's, and a world's on its campaign's. The requirement check stands apart and thins out
 * its own list of the unlocked characters step by step.
 */
#include "model/campaign/CampaignUtility.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/WeaponQuestUtility.h"

static constexpr int MAX_STARS = 3;

// A battle without an entry gives 0, just like one whose entry holds 0 stars.
static int Stars(const UserAccount& account, const std::string& battleId) {
    const AccountBattleProgress* progress = account.AccountBattleProgress->Find(battleId);
    return progress ? int(progress->Progress) : 0;
}

// One star for each battle is enough. An empty list counts as complete.
static bool AllComplete(const UserAccount& account, const std::vector<BattleDataReference>& battles) {
    return std::ranges::all_of(battles, [&](const BattleDataReference& battle) { return Stars(account, battle._guid) > 0; });
}

// A null battle has 0 stars and isn't complete. `progress` is written in either case.
bool CampaignUtility::IsBattleComplete(const UserAccount& account, const BattleData* battle, int* progress) {
    int stars = battle ? Stars(account, battle->_guid) : 0;
    if (progress)
        *progress = stars;
    return stars > 0;
}

// The entry alone counts, so a battle that was entered with 0 stars is attempted but not complete.
bool CampaignUtility::HasBattleBeenAttempted(const UserAccount& account, const BattleData* battle) {
    return battle && account.AccountBattleProgress->Contains(battle->_guid);
}

// Four battles with 3, 3, 1 and no stars give 7, with 12 in `maxStars`. The world must not be
// null.
int CampaignUtility::TotalStarsForWorldOfDifficulty(const UserAccount& account, const WorldData* world, int* maxStars) {
    int stars = 0;
    for (const BattleDataReference& battle : world->_battles)
        stars += Stars(account, battle._guid);
    if (maxStars)
        *maxStars = MAX_STARS * int(world->_battles.size());
    return stars;
}

bool CampaignUtility::IsWorldComplete(const UserAccount& account, const WorldData* world) {
    return AllComplete(account, world->_battles);
}

// A campaign that names no feature is open to everyone; otherwise the account's entry for that
// feature decides.
bool CampaignUtility::IsCampaignUnlocked(const UserAccount& account, const CampaignData* campaign) {
    const FeatureUnlockData* feature = campaign->_featureUnlock;
    return !feature || account.FeatureUnlocks->Get(campaign->_featureUnlock._guid);
}

// A world that no campaign holds is locked, and so is each world of a locked campaign, whether or
// not its worlds open side by side.
bool CampaignUtility::IsWorldLocked(const UserAccount& account, const WorldData* world) {
    const CampaignData* campaign = GetCampaignForWorld(world);
    if (!campaign || !IsCampaignUnlocked(account, campaign))
        return true;
    if (campaign->_parallelWorldUnlock)
        return false;
    // Only worlds before the one asked for can lock it, since the walk ends there. A reference
    // that leads to no record is passed over and blocks nothing.
    for (const WorldDataReference& earlier : campaign->_worlds) {
        if (earlier._guid == world->_guid)
            return false;
        if (earlier && !IsWorldComplete(account, earlier))
            return true;
    }
    return true;
}

// The battle's own stars are asked first, so one that has been won stays open even when its world
// is locked. With stars of 3, 1, 0 and 0 in an open world, the third battle is open, as both
// before it have a star, and the fourth is locked by the third.
bool CampaignUtility::IsBattleLocked(const UserAccount& account, const BattleData* battle) {
    if (IsBattleComplete(account, battle))
        return false;
    // A null battle has no world and ends here as locked, so the loop below can rely on `battle`.
    const WorldData* world = GetWorldForBattle(battle);
    if (!world || IsWorldLocked(account, world))
        return true;
    for (const BattleDataReference& earlier : world->_battles) {
        if (earlier._guid == battle->_guid)
            return false;
        if (Stars(account, earlier._guid) == 0)
            return true;
    }
    return true;
}

BattleData* CampaignUtility::GetHighestAvailableBattle(const UserAccount& account, const CampaignData* campaign,
                                                       const WorldData* world) {
    if (!campaign)
        campaign = Records().Globals()->_mainCampaign;
    BattleData* highest = nullptr;
    if (!campaign)
        return highest;
    for (const WorldData* visited : campaign->_worlds) {
        // Where worlds are open side by side, only `world` is looked at. Without one, every world
        // is skipped and the result is null.
        if (!visited || (campaign->_parallelWorldUnlock && visited != world))
            continue;
        for (BattleData* battle : visited->_battles) {
            // The first locked battle ends the whole search and not just this world, because what
            // follows in order waits for it too. The battle before it is the answer, or null when
            // the very first is locked.
            if (IsBattleLocked(account, battle))
                return highest;
            highest = battle;
        }
    }
    return highest;
}

// Only worlds that belong to a campaign are found. If several hold the battle, the first in the
// order of the records wins.
WorldData* CampaignUtility::GetWorldForBattle(const BattleData* battle) {
    if (!battle)
        return nullptr;
    for (const CampaignData* campaign : AllRecords<CampaignData>())
        for (WorldData* world : campaign->_worlds)
            if (world && Holds(world->_battles, battle))
                return world;
    return nullptr;
}

CampaignData* CampaignUtility::GetCampaignForWorld(const WorldData* world) {
    if (!world)
        return nullptr;
    for (CampaignData* campaign : AllRecords<CampaignData>())
        if (Holds(campaign->_worlds, world))
            return campaign;
    return nullptr;
}

CampaignData* CampaignUtility::GetCampaignForBattle(const BattleData* battle) {
    return GetCampaignForWorld(GetWorldForBattle(battle));
}

// A given campaign outranks the world, and the world outranks the battle; the lower ones are then
// not looked at.
bool CampaignUtility::IsModCampaign(const CampaignData* campaign, const WorldData* world, const BattleData* battle) {
    if (!campaign)
        campaign = world ? GetCampaignForWorld(world) : GetCampaignForBattle(battle);
    const GlobalsData* globals = Records().Globals();
    // The test for null comes first so that an unset global can't equal a campaign that wasn't
    // found.
    return campaign && (campaign == globals->_modCampaignMagic || campaign == globals->_modCampaignPhysical);
}

// Squads of 5 and 3 with two units of the battle's own leave 6 places. Entries without a unit take
// no place, and more units than places give 0, which lets callers convert the result to an
// unsigned size.
int CampaignUtility::PlacesToFill(const BattleData* battle) {
    int places = 0;
    for (int size : battle->_squadSizes)
        places += size;
    for (const UnitDataList& squad : battle->_npcCharacters)
        places -= int(std::ranges::count_if(squad._unitList, [](const UnitWrapperData& entry) { return bool(entry._unit); }));
    return std::max(places, 0);
}

using Characters = std::vector<Shared<Character>>;

/// Enough who fit one rule or another, and at least one for each?
static bool MeetRestrictions(const Characters& characters, const BattleData* battle, size_t places) {
    // A set, so that a character who fits two rules counts once. For 5 places and two rules, one
    // who fits both satisfies each rule, but four others must still fit at least one of them.
    std::set<const Character*> fitting;
    for (const CharacterRequirementList& squad : battle->_characterRestrictionList)
        for (const CharacterRequirementData& requirement : squad.RequirementsList) {
            bool any = false;
            for (const Shared<Character>& character : characters)
                if (CharacterUtils::IsMatch(character.get(), requirement)) {
                    fitting.insert(character.get());
                    any = true;
                }
            if (!any)
                return false;
        }
    return fitting.size() >= places;
}

// Takes the characters by value because it removes those who don't qualify. Each step sees only
// who is left: of 7 characters for 5 places, two with low gear leave 5, and if one of these has no
// weapon for the prize, 4 remain and the requirement isn't met. The order of the steps therefore
// decides which error is reported.
static CampaignUtility::BattleRequirementError FindError(Characters characters, const BattleData* battle) {
    using enum CampaignUtility::BattleRequirementError;
    size_t places = size_t(CampaignUtility::PlacesToFill(battle));
    // `_minimumCharacters` is held against the full list only; the later steps ask just for enough
    // to fill the places.
    if (int(characters.size()) < battle->_minimumCharacters || characters.size() < places)
        return NotEnoughCharacters;
    if (battle->_minimumGearTier > 0) {
        std::erase_if(characters, [&](const Shared<Character>& character) {
            return CharacterUtils::EquipmentFloor(character.get()) < battle->_minimumGearTier;
        });
        if (characters.size() < places)
            return LowGear;
    }
    if (WeaponQuestUtility::GetPrize(*battle))
        std::erase_if(characters,
                      [&](const Shared<Character>& hero) { return !WeaponQuestUtility::GetWeaponFor(hero.get(), *battle); });
    if (characters.size() < places || (battle->_useCharacterRestrictions && !MeetRestrictions(characters, battle, places)))
        return CharacterRequirementNotMet;
    return None;
}

// `error` is also written on success, then with `None`.
bool CampaignUtility::MeetsBattleRequirements(const UserAccount& account, const BattleData* battle,
                                              BattleRequirementError* error) {
    BattleRequirementError found = FindError(account.UnlockedCharacters(), battle);
    if (error)
        *error = found;
    return found == BattleRequirementError::None;
}
