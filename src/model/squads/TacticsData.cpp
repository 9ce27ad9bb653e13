/*
 * Answers questions about a grid kept as a list of columns, which may differ in length.
 */
#include "model/squads/TacticsData.h"

FIELDS(IntGrid, _cells)
FIELDS(TacticsData, _displayName, _positionsGrid)

glm::ivec2 IntGrid::GridSize() const {
    // Columns of 2, 3 and 1 cells give a size of (3, 3); no columns give (0, 0).
    size_t height = 0;
    for (auto& column : _cells)
        height = std::max(height, column.size());
    return {int(_cells.size()), int(height)};
}

int IntGrid::GetCell(int x, int y) const {
    // The height is checked against this very column, so a cell that lies within GridSize can
    // still be missing and read as 0.
    if (x < 0 || y < 0 || size_t(x) >= _cells.size() || size_t(y) >= _cells[x].size())
        return 0;
    return _cells[x][y];
}
