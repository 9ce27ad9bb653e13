#pragma once
#include "engine/base/Fields.h"

struct CloneTowerBattleInfo;
struct CloneTowerFloorData;
struct CloneTowerInfo;
struct EvilCloneTowerGlobalsData;

/// Where the player is in the clone tower. Floors count from 1.
struct CloneTowerUtility {
    /// The first that isn't won; nothing if all are.
    static std::shared_ptr<const CloneTowerBattleInfo> GetCurrentBattleFloor(const CloneTowerInfo& info);
    static int GetCurrentFloorNumber(const CloneTowerInfo& info);
    static bool IsFloorCompleted(const CloneTowerBattleInfo& floor);
    static bool HasEverBeaten(const CloneTowerInfo& info, int floorNumber);
    static bool IsBlitzAvailable(const CloneTowerInfo& info);
    static CloneTowerFloorData* GetFloorData(const EvilCloneTowerGlobalsData* globals, int floorNumber);
};
