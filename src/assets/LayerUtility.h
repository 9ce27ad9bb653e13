/*
 * Keeps layer names in one place and turns a list of them into a mask; ENVIRONMENT_HIT stands for
 * the layer "Environment".
 */
#pragma once
#include "engine/scene/Layers.h"

namespace LayerUtility {

inline constexpr std::string_view ENVIRONMENT_HIT = "Environment", ENVIRONMENT_VISUALS = "EnvironmentVisuals",
                                  PLAYER_UNIT = "PlayerUnit", ENEMY_UNIT = "EnemyUnit", RAID_MAP_NODE = "RaidMapNode";

inline uint32_t GetLayerMask(std::initializer_list<std::string_view> layerNames) { return Layers::MaskOf(layerNames); }

}  // namespace LayerUtility
