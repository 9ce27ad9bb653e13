#pragma once
#include <optional>

class Unit;
enum class ClassDamageType : int;
enum class StatType : int;

/// What the sign beside a unit's health shows, if anything: the kind of damage that one of the player's deals, or that an enemy
/// is strong in, by `physicalStat` or else by its magical defence.
std::optional<ClassDamageType> MarkedDamageType(const Unit& unit, StatType physicalStat);
