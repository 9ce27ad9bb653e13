/*
 * Stateless helpers that tie objects to the dungeon room above them, fill that room's number into
 * parameter names, choose a world buff by difficulty and turn a tactics grid into spawn offsets.
 * The wildcard step relies on the room lookup; the buff and offset calculations stand alone.
 */
#include "battle/encounters/EncounterUtility.h"
#include "assets/VectorUtility.h"
#include "battle/dungeons/DungeonSection.h"
#include "engine/base/Ground.h"
#include "model/globals/GlobalsData.h"
#include "model/squads/TacticsData.h"

namespace EncounterUtility {

bool EncounterParameterReplaceWidcards(const Object& parent, std::string& parameter) {
    static constexpr std::pair<std::string_view, int> WILDCARDS[] = {
        {"{dungeon_section}", 0}, {"{dungeon_section+1}", 1}, {"#dungeon_section#", 0}, {"#dungeon_section+1#", 1}};
    // One spelling is handled per name: the loop stops after the first that occurs, having
    // replaced it everywhere. In room 3 "room_{dungeon_section+1}" becomes "room_4". Without a
    // room the name is left as it was.
    for (auto [token, further] : WILDCARDS) {
        size_t at = parameter.find(token);
        if (at == parameter.npos)
            continue;
        const DungeonSection* room = GetDungeonSection(parent);
        if (!room)
            return false;
        for (; at != parameter.npos; at = parameter.find(token, at))
            parameter.replace(at, token.size(), std::to_string(room->ID + further));
        break;
    }
    return true;
}

DungeonSection* GetDungeonSection(const Object& object) { return object.GetInParents<DungeonSection>(); }

const BuffData* GetWorldBuffForLevel(const GlobalsData& globals, int difficultyLevel) {
    const int count = int(globals._worldBuffs.size());
    if (count == 0)
        return nullptr;
    // With 5 buffs, difficulty 30 gives ceil(1.5) = 2, and 100 gives 5, which the clamp brings
    // back to the last index, 4.
    int index = ToInt(std::ceil(float(difficultyLevel) / 100 * float(count)));
    return globals._worldBuffs[size_t(std::clamp(index, 0, count - 1))];
}

std::optional<Vec3> TryGetTacticsLocalOffset(const TacticsData* tactics, Vec3 forward, float radius, int unitIndex) {
    if (!tactics || unitIndex < 0)
        return {};
    // From 180 degrees on, the formation is mirrored, not turned: at 180 the angle becomes 0 and
    // just the rows change sign, so columns keep their side.
    float angle = AngleBetween({0, 0, 1}, forward), sign = -1;
    if (angle >= 180) {
        angle -= 180;
        sign = 1;
    }
    const glm::ivec2 size = tactics->_positionsGrid.GridSize();
    // Cells hold the unit's index plus one, so unit 0 is looked up as 1.
    for (int x = 0; x < size.x; x++)
        for (int y = 0; y < size.y; y++)
            if (tactics->_positionsGrid.GetCell(x, y) == unitIndex + 1) {
                // Cells are one unit diameter apart, counted from the middle cell. On a 5 by 5
                // grid with radius 0.5 and angle 0, cell (3, 1) gives x = 1 and z = 1.
                Vec3 local(2 * radius * float(x - size.x / 2), 0, 2 * radius * sign * float(y - size.y / 2));
                return RotatePointAroundPivot(local, Vec3(0), {0, angle, 0});
            }
    return {};
}

}  // namespace EncounterUtility
