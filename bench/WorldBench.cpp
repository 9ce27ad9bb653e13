#include "engine/content/Content.h"
#include "engine/render/Figure.h"
#include "engine/render/World.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <benchmark/benchmark.h>

static const char* const WHO[] = {"Brannoc", "Durgan",  "Kestra",  "Corvin",     "Ravenna",
                                  "Isolde",  "Gnasher", "Gnasher", "Bonewalker", "Hexer"};

/// The arena with so many who walk about.
static void Fill(int figures) {
    Templates::SetPreview(true);
    LoadWorldFiles(Content::FolderBesideProgram());
    Templates::Instantiate("CryptArena", nullptr);
    for (int i = 0; i < figures; i++)
        Templates::Instantiate(WHO[size_t(i) % std::size(WHO)], nullptr)->SetPosition({float(i % 10) - 5, 0, float(i / 10) - 2});
}
static void Clear() {
    Frame::RequestReset({});
    Frame::Run(0.01);
}

/// Poses, feet and bones of fifty figures: what a battle pays with or without a screen.
static void FiguresMove(benchmark::State& state) {
    Fill(50);
    float way = 0;
    for (auto _ : state) {
        way += 0.03f;
        for (Renderer* renderer : Renderer::All())
            if (renderer->Owner().Get<Figure>())
                renderer->Owner().SetLocalPosition(renderer->Owner().LocalPosition() + Vec3(0, 0, std::sin(way) * 0.03f));
        Frame::Run(1 / 30.0);
    }
    Clear();
}
BENCHMARK(FiguresMove)->Unit(benchmark::kMicrosecond);

/// Our own part of a picture of fifty figures; the driver's isn't counted.
static void PictureIsMade(benchmark::State& state) {
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    Fill(50);
    GlTarget target(64, 36, 1);
    target.Bind();
    World::Draw();  // loads the meshes
    for (auto _ : state) {
        target.Bind();
        auto start = std::chrono::steady_clock::now();
        WorldPicture picture = World::Look(*Camera::Live(), 16 / 9.f);
        double looked = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        World::Draw();
        target.Read();  // or the driver's threads would still be at work in the next round
        state.SetIterationTime(looked + World::LastCount().Milliseconds / 1000);
    }
    state.counters["calls"] = World::LastCount().Calls;
    state.counters["triangles"] = World::LastCount().Triangles;
    Clear();
}
BENCHMARK(PictureIsMade)->UseManualTime()->Unit(benchmark::kMicrosecond)->Iterations(50);

/// Without the shade that is baked when the content is built.
static void FigureIsBuilt(benchmark::State& state) {
    LoadWorldFiles(Content::FolderBesideProgram());
    for (auto _ : state) {
        Element element = Templates::Expand("Ravenna");
        benchmark::DoNotOptimize(WorldModel::Take(element)->BuildMesh(false));
    }
}
BENCHMARK(FigureIsBuilt)->Unit(benchmark::kMillisecond);
