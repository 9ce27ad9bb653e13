/*
 * Finds the player's place in the clone tower by walking the account's floors in list order up to
 * the first unfinished one, on which the floor number and the blitz check build.
 */
#include "model/modes/CloneTowerUtility.h"
#include "model/account/CloneTowerInfo.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"

// A floor without a result counts as not completed.
bool CloneTowerUtility::IsFloorCompleted(const CloneTowerBattleInfo& floor) {
    return floor.BattleResult && floor.BattleResult->Result != BattleProgressState::NotCompleted;
}

std::shared_ptr<const CloneTowerBattleInfo> CloneTowerUtility::GetCurrentBattleFloor(const CloneTowerInfo& info) {
    for (auto& floor : info.FloorBattles)
        if (!IsFloorCompleted(*floor))
            return floor;
    return nullptr;
}

// With every floor done it gives the count of floors: 10 of 10 gives 10, and an empty list gives
// 0.
int CloneTowerUtility::GetCurrentFloorNumber(const CloneTowerInfo& info) {
    auto floor = GetCurrentBattleFloor(info);
    return floor ? floor->FloorNumber : int(info.FloorBattles.size());
}

bool CloneTowerUtility::HasEverBeaten(const CloneTowerInfo& info, int floorNumber) { return info.CheckpointLevel >= floorNumber; }

// With a checkpoint of 8, a player on floor 7 can blitz and one on floor 8 can't.
bool CloneTowerUtility::IsBlitzAvailable(const CloneTowerInfo& info) {
    return GetCurrentFloorNumber(info) < info.CheckpointLevel;
}

// Floor 1 is entry 0; a number outside the list gives null.
CloneTowerFloorData* CloneTowerUtility::GetFloorData(const EvilCloneTowerGlobalsData* globals, int floorNumber) {
    if (floorNumber < 1 || floorNumber > int(globals->_floorData.size()))
        return nullptr;
    return globals->_floorData[floorNumber - 1];
}
