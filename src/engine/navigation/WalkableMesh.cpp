/*
 * Answers questions about one baked Detour tile. Every question first snaps its points to the mesh
 * with Nearest, which gives a Spot: a point and the polygon that it's on. Raycast and FindPath
 * share FindStop, which walks straight on until the ground really ends, and FindPath searches the
 * polygons only when that walk is blocked.
 */
#include "engine/navigation/WalkableMesh.h"
#include "engine/base/Ground.h"
#include <recastnavigation/DetourNavMeshQuery.h>
#include <span>

static constexpr float SNAP_DISTANCE = 5;  // how far above or beside the mesh a ray or a path may start
static constexpr int MAX_POLYGONS = 512;   // on one way
// Detour's default filter, which refuses polygons without any flag; the baking therefore gives
// each of them one.
static const dtQueryFilter Everywhere;

static const dtMeshTile& TileOf(const dtNavMesh& mesh) { return *mesh.getTile(0); }

static Vec3 VertexOf(const dtMeshTile& tile, int index) {
    return {tile.verts[3 * index], tile.verts[3 * index + 1], tile.verts[3 * index + 2]};
}

WalkableMesh::WalkableMesh(unsigned char* data, int size)
    : _mesh(dtAllocNavMesh(), dtFreeNavMesh)
    , _query(dtAllocNavMeshQuery(), dtFreeNavMeshQuery) {
    // With DT_TILE_FREE_DATA the mesh owns the data and frees it. The search gets 4 * 512 = 2048
    // nodes.
    if (dtStatusFailed(_mesh->init(data, size, DT_TILE_FREE_DATA)) || dtStatusFailed(_query->init(_mesh.get(), 4 * MAX_POLYGONS)))
        throw std::runtime_error("the walkable mesh can't be read");
    const dtMeshTile& tile = TileOf(*_mesh);
    for (int i = 0; i < tile.header->polyCount; i++) {
        const dtPoly& source = tile.polys[i];
        const Vec3 first = VertexOf(tile, source.verts[0]);
        // The box starts at the first corner, as one starting at zero would take in the world's
        // origin. Detour's id is the tile's base with the polygon's index in its low bits.
        Polygon polygon{{first, first}, Vec3(0), _mesh->getPolyRefBase(&tile) | unsigned(i)};
        for (int corner = 0; corner < source.vertCount; corner++) {
            const Vec3 vertex = VertexOf(tile, source.verts[corner]);
            polygon.Box.Add({vertex, vertex});
            polygon.Middle += vertex / float(source.vertCount);
        }
        _polygons.push_back(polygon);
    }
}

Vec3 WalkableMesh::ClosestOn(unsigned polygon, Vec3 point) const {
    Vec3 closest = point;
    _query->closestPointOnPoly(polygon, &point.x, &closest.x, nullptr);
    return closest;
}

/// Detour's own search knows only boxes, and is slower on meshes as small as ours.
std::optional<WalkableMesh::Spot> WalkableMesh::Nearest(Vec3 point, float maxDistance) const {
    constexpr float SAME_FLOOR = 1;
    // Catches NaN and infinity, and also numbers whose square overflows: 1e20 gives 1e40, which no
    // float holds.
    if (!std::isfinite(glm::dot(point, point)))
        return std::nullopt;
    // Ground straight above or below, at most a metre away, goes before anything nearer to the
    // side. getPolyHeight fails for a point that is in the box but outside the polygon.
    for (const Polygon& polygon : _polygons) {
        const Bounds& box = polygon.Box;
        Vec3 below = point;
        if ((point.x >= box.Low.x) & (point.x <= box.High.x) & (point.z >= box.Low.z) & (point.z <= box.High.z) &&
            dtStatusSucceed(_query->getPolyHeight(polygon.Id, &point.x, &below.y)) &&
            std::abs(below.y - point.y) <= std::min(maxDistance, SAME_FLOOR))
            return Spot{below, &polygon};
    }
    std::optional<Spot> best;
    // An infinite maxDistance stays infinite when squared, so then the first polygon always gets
    // its turn.
    float bestSquared = maxDistance * maxDistance;
    for (const Polygon& polygon : _polygons) {
        // No polygon is nearer than its box, so one whose box is already too far needs no exact
        // test.
        if (const Vec3 toBox = glm::clamp(point, polygon.Box.Low, polygon.Box.High) - point; glm::dot(toBox, toBox) > bestSquared)
            continue;
        const Vec3 closest = ClosestOn(polygon.Id, point);
        if (const float squared = glm::dot(closest - point, closest - point); squared <= bestSquared) {
            bestSquared = squared;
            best = {closest, &polygon};
        }
    }
    return best;
}

std::optional<Vec3> WalkableMesh::Sample(Vec3 point, float maxDistance) const {
    const std::optional<Spot> spot = Nearest(point, maxDistance);
    return spot ? std::optional(spot->Point) : std::nullopt;
}

/// Where Detour's ray first touches the mesh's edge. It starts a hair inside its polygon, for rounding not to put it outside.
std::optional<Vec3> WalkableMesh::FindEdge(const Spot& from, Vec3 to) const {
    constexpr float HAIR = 0.001f;
    const Vec3 start = from.Point + FlatDirection(from.Point, from.On->Middle) * HAIR;
    dtPolyRef crossed[MAX_POLYGONS];
    int count = 0;
    float share = 0;
    _query->raycast(from.On->Id, &start.x, &to.x, &Everywhere, &share, nullptr, crossed, &count, MAX_POLYGONS);
    // Detour leaves a huge number here when the ray gets to its target, and otherwise the part of
    // the way up to the edge.
    if (share >= 1)
        return std::nullopt;
    // The point is interpolated flat, then moved onto the last polygon crossed to get that
    // ground's height. With a share of 0.25, a ray from x 0 to x 8 stops at x 2.
    return count == 0 ? from.Point : ClosestOn(crossed[count - 1], AtHeight(glm::mix(from.Point, to, share), from.Point.y));
}

/// Paths run along edges and turn on corners, so touching one isn't leaving the mesh: where there is ground a little further on,
/// the ray goes on from there.
std::optional<Vec3> WalkableMesh::FindStop(Spot from, Vec3 to) const {
    constexpr float STRIDE = 0.03f, TOLERANCE = 0.002f;
    // The ray may go on after eight touches; the ninth edge counts as the stop. This bounds the
    // loop where a ray runs along an edge.
    for (int touchesLeft = 8;; touchesLeft--) {
        const std::optional<Vec3> edge = FindEdge(from, to);
        if (!edge || touchesLeft == 0)
            return edge;
        const float left = FlatDistance(*edge, to);
        // Tries a point 3 cm past the edge, or the target if that is nearer. Ground counts only if
        // it's within 2 mm of that point seen from above; otherwise there's a real gap.
        const Vec3 further = *edge + FlatDirection(*edge, to) * std::min(left, STRIDE);
        const std::optional<Spot> ground = Nearest(further, 2 * STRIDE);
        if (!ground || FlatDistance(ground->Point, further) > TOLERANCE)
            return edge;
        if (left <= STRIDE)
            return std::nullopt;
        from = *ground;
    }
}

NavMesh::RayHit WalkableMesh::Raycast(Vec3 from, Vec3 to) const {
    const std::optional<Spot> start = Nearest(from, SNAP_DISTANCE);
    if (!start || !std::isfinite(glm::dot(to, to)))
        return {from, true};
    const std::optional<Vec3> stop = FindStop(*start, to);
    // A free ray returns the target as given, with its own height, not the ground's.
    return {stop.value_or(to), stop.has_value()};
}

void WalkableMesh::FindPath(Vec3 from, Vec3 to, NavMeshPath& path) const {
    const std::optional<Spot> start = Nearest(from, SNAP_DISTANCE), goal = Nearest(to, SNAP_DISTANCE);
    if (!start || !goal)
        return;
    // When the straight way is free, two corners are enough, and no search is needed.
    if (!FindStop(*start, goal->Point)) {
        path.Status = NavMeshPath::PathStatus::Complete;
        path.Corners = {start->Point, goal->Point};
        return;
    }
    dtPolyRef crossed[MAX_POLYGONS];
    int count = 0, cornerCount = 0;
    _query->findPath(start->On->Id, goal->On->Id, &start->Point.x, &goal->Point.x, &Everywhere, crossed, &count, MAX_POLYGONS);
    if (count == 0)
        return;
    // If the goal can't be reached, Detour's way ends in the polygon that came nearest. The path
    // then ends at the point of it closest to the goal.
    const bool arrives = crossed[count - 1] == goal->On->Id;
    const Vec3 end = arrives ? goal->Point : ClosestOn(crossed[count - 1], goal->Point);
    Vec3 corners[MAX_POLYGONS];
    _query->findStraightPath(&start->Point.x, &end.x, crossed, count, &corners[0].x, nullptr, nullptr, &cornerCount,
                             MAX_POLYGONS);
    path.Status = arrives ? NavMeshPath::PathStatus::Complete : NavMeshPath::PathStatus::Partial;
    path.Corners = {start->Point};
    // Detour's corners include both ends, which are replaced by the exact start and end. Of four
    // corners only 1 and 2 are taken from it; of two, none.
    for (int i = 1; i < cornerCount - 1; i++)
        path.Corners.push_back(corners[i]);
    path.Corners.push_back(end);
}

NavMesh::Triangulation WalkableMesh::Triangulate() const {
    const dtMeshTile& tile = TileOf(*_mesh);
    NavMesh::Triangulation triangles;
    for (int i = 0; i < tile.header->vertCount; i++)
        triangles.Vertices.push_back(VertexOf(tile, i));
    // Cuts each convex polygon into a fan around its first corner: five corners give (0, 1, 2),
    // (0, 2, 3) and (0, 3, 4).
    for (const dtPoly& polygon : std::span(tile.polys, size_t(tile.header->polyCount)))
        for (int corner = 2; corner < polygon.vertCount; corner++)
            triangles.Indices.insert(triangles.Indices.end(),
                                     {polygon.verts[0], polygon.verts[corner - 1], polygon.verts[corner]});
    return triangles;
}
