#pragma once
#include "engine/base/Signal.h"
#include "model/costs/CostData.h"

class CraftItemIcon;
struct ModData;

/// What the powerstone windows share when they ask for a price.
namespace ModPayments {

/// Runs `takeOff` once the player can pay for it and has agreed.
void ConfirmUnequip(const ModData& stone, Action takeOff);

bool HasAll(const std::vector<CostData>& costs);
/// `makes`: the stone that the materials are for, if they are a recipe's.
void ShowMaterials(const std::vector<Ref<CraftItemIcon>>& icons, const std::vector<CostData>& materials, ModData* makes);
void ShowFusionMaterials(const std::vector<Ref<CraftItemIcon>>& icons, ModData& stone);

}  // namespace ModPayments
