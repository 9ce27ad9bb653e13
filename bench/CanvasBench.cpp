#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"
#include <benchmark/benchmark.h>

static int Count(const Widget& widget) {
    int count = 1;
    for (Widget* child : widget.Widgets())
        count += Count(*child);
    return count;
}

static constexpr int TALL = 40000;  // or the list would hide most of its rows, and those aren't painted

static void LoadLook() {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(true);
    LoadLookFiles(Content::FolderBesideProgram());
}

/// The quests with so many rows that two thousand widgets are visible.
static Canvas& FullScreen() {
    LoadLook();
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(1920, TALL);
    Object* screen = Templates::Instantiate("AchievementPanel", &canvas.Owner());
    for (int frame = 0; frame < 20; frame++)  // it fades in
        Frame::Run(0.1);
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

/// From the change to the quads on the graphics card.
static void OneLabelChanged(benchmark::State& state) {
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    Canvas& canvas = FullScreen();
    std::vector<Text*> labels = canvas.Owner().GetAllInChildren<Text>();
    std::erase_if(labels, [](Text* label) { return label->Value() != "35/60"; });
    canvas.Send();
    int step = 0;
    for (auto _ : state) {
        labels.at(0)->SetText(Format("{0}/60", step++ % 61));
        canvas.Send();
    }
    state.counters["quads"] = double(canvas.Painted().Quads().size());
    Clear();
}
BENCHMARK(OneLabelChanged)->Unit(benchmark::kMicrosecond);

/// As in a battle: so many bars with a number follow their figures in every frame, over a panel that stands still.
static void MovingBars(benchmark::State& state) {
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    LoadLook();
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(1344, 756);
    Templates::Instantiate("HomePanel", &canvas.Owner());
    std::string bars = "<Box>";
    for (int i = 0; i < state.range(0); i++)
        bars += R"(<Column at="top left"><Text text="1200"/><Slider size="140 16"/></Column>)";
    Templates::Add("Bars.xml", bars + "</Box>");
    Object* panel = Templates::Instantiate("Bars", &canvas.Owner());
    Frame::Run(5);
    int step = 0;
    for (auto _ : state) {
        int i = 0;
        for (Object* bar : panel->Children()) {
            bar->Get<Widget>()->SetOffset(Vec2(i % 10 * 170 + step % 50, i / 10 * 120 + step % 30));
            if (++i % 10 == step % 10)
                bar->GetInChildren<Text>()->SetText(std::to_string(1200 - step % 900));
        }
        step++;
        canvas.Send();
    }
    Clear();
}
BENCHMARK(MovingBars)->Arg(10)->Arg(60)->Unit(benchmark::kMicrosecond);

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
    Widget& window = *canvas.Widgets()[0]->Widgets()[0];
    int step = 0;
    for (auto _ : state) {
        window.Layout().Size[0].Value = float(1400 + step++ % 100);  // every row gets a width that it hasn't had lately
        canvas.LayoutNow();
    }
    Clear();
}
BENCHMARK(ScreenLaidOutAnew)->Unit(benchmark::kMillisecond);

static void Instantiate100Objects(benchmark::State& state) {
    LoadLook();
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
