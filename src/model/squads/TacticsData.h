#pragma once
#include "model/data/StaticData.h"

/// Whole numbers in rows and columns.
struct IntGrid {
    RECORD(IntGrid)
    std::vector<std::vector<int>> _cells;  // [x][y]

    /// As high as the longest column.
    glm::ivec2 GridSize() const;
    /// 0 where nothing is written.
    int GetCell(int x, int y) const;
};

/// Where a squad's units stand: the cell with n is the place of unit n - 1, those with 0 are empty.
struct TacticsData : StaticData {
    RECORD(TacticsData, StaticData)
    std::string _displayName;
    IntGrid _positionsGrid;
};
