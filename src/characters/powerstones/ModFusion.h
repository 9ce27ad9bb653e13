#pragma once
#include "characters/cards/ModSlot.h"
#include <span>

/// The fusion of one stone, as both of its windows and the picker of its food see it.
namespace ModFusion {

using Slots = std::span<const Ref<ModSlot>>;

inline constexpr const char* TOO_FEW_STONES_TEXT = "Not enough valid Powerstones.";

/// Neither worn, locked nor being sold: it may be used up or sold.
bool IsFree(const Mod& mod);
/// In the player's words. Nothing for a stone that `target` may consume.
const char* WhyNotFood(const Mod& mod, const Mod& target);

/// These two answer nothing if there is no such slot.
ModSlot* SlotHolding(Slots slots, int modId);
ModSlot* FirstEmpty(Slots slots);
/// Fills the empty slots with the first of these stones that will do, and warns if there are too few.
void AutoSlot(Slots slots, const std::vector<Shared<Mod>>& mods, const Mod& target);

/// Tells the player what he lacks.
bool CanFuse(const ModData& target, Slots food);
/// Behind the waiting overlay.
Task<bool> Fuse(int modId, std::vector<Ref<ModSlot>> food);

}  // namespace ModFusion
