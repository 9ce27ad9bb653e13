#include "core/services/ServiceLocator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include <benchmark/benchmark.h>

static int Count(const Widget& widget) {
    int count = 1;
    for (Widget* child : widget.Widgets())
        count += Count(*child);
    return count;
}

static constexpr int TALL = 40000;  // or the list would hide most of its rows, and those aren't painted

/// The quests with so many rows that two thousand widgets are visible.
static Canvas& FullScreen() {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(true);
    LoadLookFiles(Content::FolderBesideProgram());
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(1920, TALL);
    Object* screen = Templates::Instantiate("AchievementPanel", &canvas.Owner());
    Object* row = nullptr;
    for (Widget* widget : screen->GetAllInChildren<Widget>())
        if (widget->Owner().Name() == "AchievementItem")
            row = &widget->Owner();
    canvas.Update();
    while (Count(canvas) < 2000) {
        row->Clone(row->Parent());
        canvas.Update();
    }
    return canvas;
}

static void Clear() {
    Frame::RequestReset({});
    Frame::Run(0.01);
}

static void StillScreen(benchmark::State& state) {
    Canvas& canvas = FullScreen();
    for (auto _ : state)
        canvas.Update();
    Clear();
}
BENCHMARK(StillScreen)->Unit(benchmark::kMillisecond);

static void RepaintedScreen(benchmark::State& state) {
    Canvas& canvas = FullScreen();
    float alpha = 1;
    for (auto _ : state) {
        canvas.SetAlpha(alpha = alpha == 1 ? 0.99f : 1);
        canvas.Update();
    }
    state.counters["quads"] = double(canvas.Painted().Quads().size());
    Clear();
}
BENCHMARK(RepaintedScreen)->Unit(benchmark::kMillisecond);

static void ScreenLaidOutAnew(benchmark::State& state) {
    Canvas& canvas = FullScreen();
    for (auto _ : state) {
        canvas.SetPixels(canvas.PixelWidth() == 1920 ? 1921 : 1920, TALL);
        canvas.LayoutNow();
    }
    Clear();
}
BENCHMARK(ScreenLaidOutAnew)->Unit(benchmark::kMillisecond);

static void Instantiate100Objects(benchmark::State& state) {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(true);
    LoadLookFiles(Content::FolderBesideProgram());
    std::string rows = "<Column>";
    for (int i = 0; i < 9; i++)
        rows += "<AchievementItem claim=\"Claim\"/>";
    Templates::Add("Hundred.xml", rows + "</Column>");
    Object* parent = Object::Create("parent");
    parent->SetActive(false);
    auto count = [](auto& self, const Object& object) -> int {
        int sum = 1;
        for (Object* child : object.Children())
            sum += self(self, *child);
        return sum;
    };
    state.counters["objects"] = count(count, *Templates::Instantiate("Hundred", parent));
    for (auto _ : state) {
        Templates::Instantiate("Hundred", parent);
        state.PauseTiming();
        parent->DestroyChildren();
        Frame::Run(0.01);
        state.ResumeTiming();
    }
    Clear();
}
BENCHMARK(Instantiate100Objects)->Unit(benchmark::kMicrosecond);
