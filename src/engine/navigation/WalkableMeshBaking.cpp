/*
 * Bakes ground triangles into the tile that WalkableMesh searches. Bake lays a grid over the
 * ground, marks the cells that can be walked on, traces them into polygons, adds finer heights and
 * packs all of it for Detour. Having no ground left is an ordinary result and gives null, while a
 * step that fails throws through Require. Recast's structures are held by Owned, so they are freed
 * in either case.
 */
#include "engine/navigation/WalkableMesh.h"
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

// Metres. A cell's height is a power of two, so that level ground keeps exactly the height that it was given.
static constexpr float CELL = 0.15f, CELL_HEIGHT = 1 / 32.f, HEADROOM = 2, CLIMB = 0.4f, MAX_SPAN = 1000;
static constexpr float MAX_SLOPE = 45;
// 2 m are 64 cells. 0.4 m would be 12.8 and is cut to 12, so the highest step is really 0.375 m.
static constexpr int HEADROOM_CELLS = int(HEADROOM / CELL_HEIGHT), CLIMB_CELLS = int(CLIMB / CELL_HEIGHT);

template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;

static void Require(bool done) {
    if (!done)
        throw std::runtime_error("the walkable ground can't be baked");
}

/// On the world's own grid: a room comes out the same whichever others are there.
static Bounds GridOf(const WalkableGround& ground) {
    // Needs at least one triangle, which Bake has checked.
    Bounds box{ground.Triangles[0], ground.Triangles[0]};
    for (Vec3 corner : ground.Triangles)
        box.Add({corner, corner});
    // Ground wholly outside the limit leaves Low above High. The size is then negative, and Bake
    // returns nothing.
    if (ground.Limit)
        for (int axis : {0, 2}) {
            box.Low[axis] = std::max(box.Low[axis], ground.Limit->Low[axis]);
            box.High[axis] = std::min(box.High[axis], ground.Limit->High[axis]);
        }
    const Vec3 cell(CELL, CELL_HEIGHT, CELL);
    // Sideways, a low edge at 1.0 moves out to 0.9, a multiple of 0.15. The bottom goes 1.5 cells
    // lower, so that level ground on a cell's border falls in the middle of a cell and rounding
    // can't tip it into the next one. MakeTile relies on this offset.
    return {(glm::floor(box.Low / cell) - Vec3(0, 1.5f, 0)) * cell, glm::ceil(box.High / cell) * cell + Vec3(0, HEADROOM, 0)};
}

static Owned<rcCompactHeightfield> FindWalkableCells(rcContext& context, const WalkableGround& ground, const Bounds& grid) {
    int width = 0, depth = 0;
    rcCalcGridSize(&grid.Low.x, &grid.High.x, CELL, &width, &depth);
    Owned<rcHeightfield> solid(rcAllocHeightfield(), rcFreeHeightField);
    Require(rcCreateHeightfield(&context, *solid, width, depth, &grid.Low.x, &grid.High.x, CELL, CELL_HEIGHT));
    for (size_t i = 0; i < ground.Triangles.size(); i += 3) {
        const Vec3 a = ground.Triangles[i], b = ground.Triangles[i + 1], c = ground.Triangles[i + 2];
        // The absolute value makes the order of the corners irrelevant. A level triangle gives 1,
        // one tilted by 45 degrees about 0.707; steeper ones are left out altogether.
        if (std::abs(Normalized(glm::cross(b - a, c - a)).y) > std::cos(glm::radians(MAX_SLOPE)))
            Require(rcRasterizeTriangle(&context, &a.x, &b.x, &c.x, RC_WALKABLE_AREA, *solid, CLIMB_CELLS));
    }
    // Takes out ground that has other ground less than 2 m above it.
    rcFilterWalkableLowHeightSpans(&context, HEADROOM_CELLS, *solid);

    Owned<rcCompactHeightfield> cells(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    Require(rcBuildCompactHeightfield(&context, HEADROOM_CELLS, CLIMB_CELLS, *solid, *cells));
    // Marked before the erosion below, so that the agent's radius is kept from obstacles as well
    // as from edges. Only ground within 2 m above or below the outline's first corner is taken
    // out.
    for (const std::vector<Vec3>& outline : ground.Obstacles)
        rcMarkConvexPolyArea(&context, &outline[0].x, int(outline.size()), outline[0].y - HEADROOM, outline[0].y + HEADROOM,
                             RC_NULL_AREA, *cells);
    // A radius of 0.45 takes away 3 cells along every edge.
    Require(rcErodeWalkableArea(&context, RoundToInt(ground.AgentRadius / CELL), *cells));
    return cells;
}

static Owned<rcPolyMesh> TracePolygons(rcContext& context, rcCompactHeightfield& cells) {
    // A cell covers 0.0225 square metres: separate ground under 2.25 is dropped, and regions under
    // 45 are merged with neighbours where possible.
    constexpr int SMALLEST_ISLAND = 100, SMALLEST_REGION = 2000;  // in cells
    constexpr float OUTLINE_ERROR = 1.1f;
    // The regions are grown from these distances, so they have to be there first.
    Require(rcBuildDistanceField(&context, cells));
    Require(rcBuildRegions(&context, cells, 0, SMALLEST_ISLAND, SMALLEST_REGION));
    Owned<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
    Require(rcBuildContours(&context, cells, OUTLINE_ERROR, 0, *outlines));
    Owned<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
    // Without outlines the mesh stays as allocated, with no polygons, and Bake returns nothing.
    Require(outlines->nconts == 0 || rcBuildPolyMesh(&context, *outlines, DT_VERTS_PER_POLYGON, *polygons));
    return polygons;
}

static std::unique_ptr<WalkableMesh> MakeTile(rcPolyMesh& polygons, rcPolyMeshDetail& heights) {
    // The ground lies in the middle of a cell. Recast takes the cell's top, and lifts the finer heights by another.
    for (int i = 0; i < heights.nverts; i++)
        heights.verts[3 * i + 1] -= 1.5f * CELL_HEIGHT;
    // Any flag will do, but with none the search's filter would refuse the polygon.
    std::fill_n(polygons.flags, polygons.npolys, 1);
    // Ground 1.5 cells above the grid's bottom gets 2 as its cell's top. Lowering bmin by half a
    // cell brings the polygons back to 1.5; the finer heights stand at 3 and have lost 1.5 above.
    // bmin is used for both, but the finer heights are already in world space.
    dtNavMeshCreateParams params{.verts = polygons.verts,
                                 .vertCount = polygons.nverts,
                                 .polys = polygons.polys,
                                 .polyFlags = polygons.flags,
                                 .polyAreas = polygons.areas,
                                 .polyCount = polygons.npolys,
                                 .nvp = polygons.nvp,
                                 .detailMeshes = heights.meshes,
                                 .detailVerts = heights.verts,
                                 .detailVertsCount = heights.nverts,
                                 .detailTris = heights.tris,
                                 .detailTriCount = heights.ntris,
                                 .bmin = {polygons.bmin[0], polygons.bmin[1] - CELL_HEIGHT / 2, polygons.bmin[2]},
                                 .bmax = {polygons.bmax[0], polygons.bmax[1], polygons.bmax[2]},
                                 .walkableHeight = HEADROOM,
                                 .walkableClimb = CLIMB,
                                 .cs = CELL,
                                 .ch = CELL_HEIGHT};
    unsigned char* tile = nullptr;
    int size = 0;
    Require(dtCreateNavMeshData(&params, &tile, &size));
    // The tile now belongs to the mesh, which frees it.
    return std::make_unique<WalkableMesh>(tile, size);
}

std::unique_ptr<WalkableMesh> WalkableMesh::Bake(const WalkableGround& ground) {
    constexpr float HEIGHT_SPACING = 2, HEIGHT_ERROR = 0.05f;
    if (ground.Triangles.empty())
        return nullptr;
    const Bounds grid = GridOf(ground);
    // Also catches the negative size that a limit without ground in it leaves.
    if (grid.Size().x < CELL || grid.Size().z < CELL)
        return nullptr;
    // 1000 m are already about 6667 cells a side. Larger ground throws instead of quietly coming
    // out empty.
    Require(grid.Size().x < MAX_SPAN && grid.Size().z < MAX_SPAN);

    rcContext context(false);
    Owned<rcCompactHeightfield> cells = FindWalkableCells(context, ground, grid);
    Owned<rcPolyMesh> polygons = TracePolygons(context, *cells);
    if (polygons->npolys == 0)
        return nullptr;
    Owned<rcPolyMeshDetail> heights(rcAllocPolyMeshDetail(), rcFreePolyMeshDetail);
    // Samples the ground's height every 2 m and adds points where the polygons are more than 5 cm
    // off. getPolyHeight reads these heights later.
    Require(rcBuildPolyMeshDetail(&context, *polygons, *cells, HEIGHT_SPACING, HEIGHT_ERROR, *heights));
    return MakeTile(*polygons, *heights);
}
