/*
 * Answers the calls that place, remove, fuse, enhance and lock powerstones and that choose or
 * level up a hero's boards. Where a stone sits is written down twice, as its id in a slot of the
 * board and as the hero and board in the stone itself, and both must change together. Equipping
 * and removing therefore share the same helpers, which clear both sides, while the board helper
 * makes sure that the board is the hero's own and has all its slots.
 */
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/net/CharacterRequests.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static const ModData& KindOf(const Mod& stone) { return RequireRecord<ModData>(stone.ModDataId, "powerstone"); }

/// With a place for each slot. The hero's current board is written down first: without it, battles would count the first board
/// that he touched, and screens the first of his list.
static ModBoard& EditBoard(Character& hero, const std::string& boardId) {
    const ModBoardData& data = RequireRecord<ModBoardData>(boardId, "board");
    Require(Holds(RequireRecord<UnitData>(hero.UnitDataID, "hero")._modBoards.list, &data), 403, "That is another hero's board");
    // GetEquippedModBoard must find a board here, as its result is used unchecked.
    hero.CurrentModBoard = CharacterUtils::GetEquippedModBoard(&hero)->_guid;
    ModBoard& board = hero.ModBoards[boardId];
    board.ModBoardDataId = boardId;
    // Only ever grows: new places start at 0, which means empty, and stones that are already set
    // keep their slots.
    board.EquippedMods.resize(std::max(board.EquippedMods.size(), data._modSlots.size()));
    return board;
}

static void TakeOff(Caller& player, Mod& stone) {
    if (stone.CharacterEquipped.empty())
        return;
    // The id is overwritten with 0 rather than erased, since erasing would shift the stones behind
    // it into other slots.
    std::ranges::replace(player.EditHero(stone.CharacterEquipped).ModBoards[stone.ModBoardEquipped].EquippedMods, stone.ModId, 0);
    stone.CharacterEquipped = stone.ModBoardEquipped = "";
}

// For stones that leave a board for good or are pushed out by another. A kind without a removal
// cost comes off for nothing.
static void TakeOffForAPrice(Caller& player, int modId) {
    Mod& stone = player.EditStone(modId);
    if (auto cost = UpgradeCosts::Unequipping(KindOf(stone)))
        player.Pay(*cost);
    TakeOff(player, stone);
}

static void Equip(Caller& player, const EquipModRequest& request) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_mods);
    Character& hero = player.EditHero(request.CharacterId);
    const ModBoard& board = EditBoard(hero, request.ModBoardId);
    Require(hero.CurrentModBoard == request.ModBoardId, 409, "That board isn't in use");
    const std::vector<ModShape>& shapes = CharacterUtils::GetEquippedModBoard(&hero)->_modSlots;
    // A negative index turns into a huge one here and fails the size check below.
    auto slot = size_t(request.SlotIndex);
    // A board opens as many slots as it has levels: at level 3 these are slots 0, 1 and 2, as long
    // as the board has that many.
    Require(slot < shapes.size() && request.SlotIndex < board.ModBoardLevel, 403, "That slot isn't open");
    if (int replaced = board.EquippedMods[slot]) {
        // Without this, the player would pay to take off the stone that he is putting on.
        Require(replaced != request.ModId, 409, "That powerstone is there already");
        TakeOffForAPrice(player, replaced);
    }

    Mod& stone = player.EditStone(request.ModId);
    Require(KindOf(stone)._modShape == shapes[slot], 403, "That powerstone doesn't fit there");
    // The stone may still sit elsewhere, even on this board. It has to leave that place before its
    // new one is written, or two slots would hold it. This move has no price; only the stone that
    // was replaced is paid for.
    TakeOff(player, stone);
    stone.CharacterEquipped = request.CharacterId;
    stone.ModBoardEquipped = request.ModBoardId;
    // The board is looked up again instead of using `board`, which is const and was fetched before
    // stones were taken off.
    player.EditHero(request.CharacterId).ModBoards[request.ModBoardId].EquippedMods[slot] = request.ModId;
}

static void Unequip(Caller& player, const UnequipModRequest& request) {
    const std::vector<int>& stones = EditBoard(player.EditHero(request.CharacterId), request.ModBoardId).EquippedMods;
    auto slot = size_t(request.SlotIndex);
    Require(slot < stones.size() && stones[slot], 409, "That slot is empty");
    TakeOffForAPrice(player, stones[slot]);
}

static void AssignBoard(Caller& player, const AssignModBoardRequest& request) {
    Character& hero = player.EditHero(request.CharacterId);
    EditBoard(hero, request.ModBoardId);
    // Has to follow EditBoard, which writes the board used until now into the same field.
    hero.CurrentModBoard = request.ModBoardId;
}

static void UpgradeBoard(Caller& player, const UpgradeModBoardRequest& request) {
    Character& hero = player.EditHero(request.CharacterId);
    int& level = EditBoard(hero, request.ModBoardId).ModBoardLevel;
    Require(ModsUtility::CanLevelUpBoard(level, Records().Get<ModGlobalsData>()), 403, "That board is at its last level");
    Require(hero.CurrentLevel >= UpgradeCosts::BoardLevelUpRequirement(level), 403, "That hero's level is too low");
    // Both the hero's required level and the price go by the board's present level, so the level
    // rises only after paying.
    player.Pay(UpgradeCosts::BoardLevelUp(level).value());
    level++;
}

// The index of the last roll, so 4 for a list of five. A kind without rolls gives 0, which keeps
// the index valid as a lower end.
static int LastRollOf(const ModData& kind) {
    auto* rolls = kind._primaryStatModifiers.Find(kind._primaryStat);
    return rolls && !rolls->List.empty() ? int(rolls->List.size()) - 1 : 0;
}

static void FuseOne(Caller& player, int modId, const std::vector<int>& food) {
    Mod& stone = player.EditStone(modId);
    // This refers to the record of the old kind, so it still gives the old tier and needs after
    // the stone has been turned into the next kind.
    const ModData& kind = KindOf(stone);
    const ModData* next = ModsUtility::GetNextTierMod(&kind);
    auto gold = UpgradeCosts::Fusion(kind);
    Require(next && gold, 403, "That powerstone can't grow any more");
    Require(int(food.size()) == kind._fusionModsRequired, 400, "That fusion needs another number of powerstones");
    player.Pay(UpgradeCosts::Materials(kind._fusionRecipe));
    player.Pay(*gold);
    stone.ModDataId = next->_guid;
    // The next kind may have fewer rolls: a stone at index 4 that becomes a kind with three rolls
    // ends at index 2.
    stone.PrimaryStatModifierIndex = std::min(stone.PrimaryStatModifierIndex, LastRollOf(*next));
    AddSubstat(stone, *next);
    for (int eaten : food)
        Require(KindOf(*player.TakeStone(eaten))._tier == kind._tier, 403, "Only powerstones of one tier are fused");
    player.Did({AchievementCalculationType::FuseMod});
}

static void Fuse(Caller& player, const FuseModRequest& request) {
    Require(!request.ModsToFuse.empty(), 400, "There is nothing to fuse");
    for (auto& [modId, food] : request.ModsToFuse) {
        // Checked against all the growing stones of the request, not just the one that this food
        // is for.
        for (int eaten : food)
            Require(!request.ModsToFuse.Contains(eaten), 400, "A powerstone can't both grow and be used up");
        FuseOne(player, modId, food);
    }
}

static void Enhance(Caller& player, const EnhanceModRequest& request) {
    Mod& stone = player.EditStone(request.ModId);
    const ModData& kind = KindOf(stone);
    auto line = size_t(request.StatIndex);
    // Index 0 is the primary stat and index n is substat n - 1, so a stone with three substats
    // takes 0 to 3. Each line also needs a cost of its own in the kind.
    Require(line <= stone.SubStats.size() && line < kind._enhanceStatIndexCosts.size(), 404, "There is no such stat");
    // The rolls of a primary stat end with the best one, those of a substat begin with it.
    bool improved = line == 0 ? ++stone.PrimaryStatModifierIndex <= LastRollOf(kind)
                              : --stone.SubStats.begin()[request.StatIndex - 1].second >= 0;
    // With five rolls, a primary stat may go from index 3 to 4 but not on to 5; a substat may go
    // from 1 to 0 but not below.
    Require(improved, 409, "That stat is at its best");
    player.Pay(kind._enhanceStatIndexCosts[line]._costs);
    player.Did({AchievementCalculationType::EnhanceMod});
}

static void Lock(Caller& player, const LockModRequest& request) { player.EditStone(request.ModId).Locked = request.Lock; }

void AddPowerstoneCalls(GameServer& server) {
    server.On(EQUIP_MOD, Equip);
    server.On(UNEQUIP_MOD, Unequip);
    server.On(ASSIGN_MOD_BOARD, AssignBoard);
    server.On(UPGRADE_MOD_BOARD, UpgradeBoard);
    server.On(FUSE_MOD, Fuse);
    server.On(ENHANCE_MOD, Enhance);
    server.On(LOCK_MOD, Lock);
}
