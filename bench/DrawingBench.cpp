#include "bench/Screen.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/render/Figure.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <epoxy/gl.h>

// Whole frames with the driver's work, which is the processor's where there is no graphics card. In milliseconds a frame: "all"
// is the time of all threads, "caller" that of the one that draws, "fastest" the best by the clock, for machines that others use
// too. The number in a name is the quality level. With DRAWING_PICTURES=FOLDER the last frame of each is kept there.

static const char* const YARD = R"(<HomeYard>
    <Ravenna at="0.2 0 -2.9" turn="176"/><Brannoc at="-1.5 0 -2.1" turn="165"/><Durgan at="2 0 -2.4" turn="196"/>
    <Corvin at="3.2 0 -0.2" turn="212"/><Isolde at="-4.6 0 -1.2" turn="128"/><Odo at="1 0 3.3" turn="170"/>
    <Particles at="-3.5 0.5 -0.6" rate="7" life="1.8" speed="0.8" size="0.09 0.03" color="gold fire-low/0"/></HomeYard>)";

/// Two sides that face each other, among sparks and spells.
static std::string Fight(const std::string& arena, int figures) {
    const char* const SIDES[2][6] = {{"Brannoc", "Durgan", "Kestra", "Corvin", "Ravenna", "Isolde"},
                                     {"Gnasher", "Bonewalker", "Hexer", "Mudslinger", "Mourner", "BogTroll"}};
    std::string xml = "<Node><" + arena + " id='arena'/>";
    for (int i = 0; i < figures; i++) {
        int side = i % 2, place = i / 2;
        float x = (0.9f + float(place / 3) * 1.25f) * (side ? 1.f : -1.f), z = float(place % 3) * 2 - 2 + float(place / 3 % 2);
        xml += Format("<{0} at='{1} 0 {2}' turn='{3}'/>", SIDES[side][place % 6], x, z, side ? -110 : 110);
    }
    return xml + R"(<Fireball id="spell" at="0 1.2 1.5" turn="90"/><HallowedCircle id="area" at="2 0 -1"/>
        <Particles at="0 0.8 -1" repeat="4" step="2 0 0.6" rate="60" life="1" speed="2" spread="60" size="0.3 0.05" glow="1"
                   color="cream fire fire-low/0"/></Node>)";
}

static double Milliseconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

static double Median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

/// In a fight nothing may be still: the camera sways.
static void Drawing(benchmark::State& state, const std::string& name, const std::string& world,
                    const std::vector<std::string>& screens) {
    if (!Gl::Start())
        return state.SkipWithError("no graphics");
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(true);
    LoadLookFiles(Content::FolderBesideProgram());
    Device::SetScreen({.Width = WIDTH, .Height = HEIGHT});
    World::SetQualityLevel(int(state.range(0)));
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(WIDTH, HEIGHT);
    Templates::Add("Measured.xml", world);
    Object* scene = Templates::Instantiate("Measured", nullptr);
    for (const std::string& screen : screens)
        Templates::Instantiate(screen, &canvas.Owner());
    const bool isFight = world != YARD;
    Object& camera = Camera::Live()->Owner();
    const Vec3 cameraAt = camera.Position();

    GlTarget window(WIDTH, HEIGHT, 1);
    int frame = 0;
    auto play = [&] {
        frame++;
        if (isFight) {
            camera.SetPosition(cameraAt + Vec3(std::sin(float(frame) * 0.1f) * 0.3f, 0, 0));
            for (Figure* figure : scene->GetAllInChildren<Figure>())
                if (!figure->Playing())
                    figure->Play("BasicWeaponAttack");
        }
        Frame::Run(1 / 30.0);
        window.Bind();
        canvas.HidesWorld() ? World::SkipOnScreen() : World::DrawOnScreen();
        canvas.Draw();
        glFinish();
    };
    while (frame < 20)  // shaders are compiled, panels open
        play();
    std::vector<double> all, caller, wall;
    for (auto _ : state) {
        all.push_back(-Milliseconds(CLOCK_PROCESS_CPUTIME_ID));
        caller.push_back(-Milliseconds(CLOCK_THREAD_CPUTIME_ID));
        wall.push_back(-Milliseconds(CLOCK_MONOTONIC));
        play();
        all.back() += Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
        caller.back() += Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        wall.back() += Milliseconds(CLOCK_MONOTONIC);
    }
    state.counters["all"] = Median(all);
    state.counters["caller"] = Median(caller);
    state.counters["fastest"] = std::ranges::min(wall);
    state.counters["calls"] = World::LastCount().Calls + canvas.DrawCalls();
    state.counters["triangles"] = World::LastCount().Triangles;
    if (const char* folder = std::getenv("DRAWING_PICTURES"))
        window.Read().Save(Format("{0}/{1}-{2}.png", folder, name, state.range(0)));
    Frame::RequestReset({});
    Frame::Run(0.01);
    Device::Reset();
}

static const bool Registered = [] {
    const std::tuple<std::string, std::string, std::vector<std::string>> CASES[] = {
        {"Home", YARD, {"HomePanel"}},
        {"Fens12", Fight("FenArena", 12), {}},
        {"Fens30", Fight("FenArena", 30), {}},
        {"Crypt12", Fight("CryptArena", 12), {}},
        {"Crypt30", Fight("CryptArena", 30), {}},
        {"Quests", YARD, {"AchievementPanel"}},
        {"Message", YARD, {"HomePanel", "MessageBoxPanel"}}};
    for (auto& [name, world, screens] : CASES)
        benchmark::RegisterBenchmark(("Drawing/" + name).c_str(), Drawing, name, world, screens)
            ->DenseRange(0, 2)
            ->Iterations(30)
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    return true;
}();
