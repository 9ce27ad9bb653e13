#include "combat/movement/NavMeshUtility.h"
#include "engine/content/Content.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <benchmark/benchmark.h>

namespace {

/// As many as a generated dungeon shows at a time.
struct ThreeRooms {
    NavMeshSurface* Surface;

    ThreeRooms() {
        LoadWorldFiles(Content::FolderBesideProgram());
        Object* dungeon = Object::Create("dungeon");
        for (float x : {0.f, 16.9f, 33.8f})
            Templates::Instantiate("CryptHall", dungeon)->SetPosition({x, 0, 0});
        Surface = dungeon->Add<NavMeshSurface>();
        Surface->BuildNavMesh();
    }
    ~ThreeRooms() {
        Frame::RequestReset({});
        Frame::Run(0);
    }
};

}  // namespace

static void BakeThreeRooms(benchmark::State& state) {
    ThreeRooms rooms;
    for (auto _ : state)
        rooms.Surface->BuildNavMesh();
}
BENCHMARK(BakeThreeRooms)->Unit(benchmark::kMillisecond);

/// What a unit asks when it looks for a place to attack from; here walls cut half of the ring.
static void RingOfSixteenPoints(benchmark::State& state) {
    ThreeRooms rooms;
    for (auto _ : state)
        for (int i = 0; i < 16; i++)
            benchmark::DoNotOptimize(NavMeshUtility::GetClampedPointOnCircle({19, 0, 1}, 5, float(i) * 22.5f, 0.4f));
}
BENCHMARK(RingOfSixteenPoints)->Unit(benchmark::kMicrosecond);

static void PathThroughThreeRooms(benchmark::State& state) {
    ThreeRooms rooms;
    NavMeshPath path;
    for (auto _ : state)
        NavMesh::CalculatePath({-6, 0, -3.5f}, {40, 0, 2.5f}, path);
}
BENCHMARK(PathThroughThreeRooms)->Unit(benchmark::kMicrosecond);
