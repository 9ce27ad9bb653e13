#pragma once
#include "engine/base/Math.h"
#include <optional>
#include <string>

class DungeonSection;
class Object;
struct BuffData;
struct GlobalsData;
struct TacticsData;

/// What encounters, the things in their scenes and the spawning of units share.
namespace EncounterUtility {

/// Puts the number of the room that `parent` lies in for "{dungeon_section}" and its like. False when that needs a room and there
/// is none.
bool EncounterParameterReplaceWidcards(const Object& parent, std::string& parameter);
DungeonSection* GetDungeonSection(const Object& object);
/// What the enemies of a generated dungeon get. Nothing when the globals list none.
const BuffData* GetWorldBuffForLevel(const GlobalsData& globals, int difficultyLevel);
/// Where a unit stands, seen from its squad's first spawn point. Nothing when the tactic has no place for it.
std::optional<Vec3> TryGetTacticsLocalOffset(const TacticsData* tactics, Vec3 forward, float radius, int unitIndex);

}  // namespace EncounterUtility
