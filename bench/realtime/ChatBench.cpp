#include "bench/realtime/HeardMessages.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "realtime/ChatHUD.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include <benchmark/benchmark.h>

static void OpenChat(int64_t lines) {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(false);
    LoadLookFiles(Content::FolderBesideProgram());
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(1280, 720);
    SignInAdvancedPlayer();
    ServiceLocator::Bind<SessionManager>(std::make_shared<SingletonProvider<SessionManager>>());
    Templates::Add("ChatOfSoMany.xml", Format(R"(<Box size="fill"><ChatHUD _maximizedListCount="{0}"/></Box>)", lines));
    Templates::Instantiate("ChatOfSoMany", &canvas.Owner())->GetInChildren<ChatHUD>()->Init();
    Frame::Run(0.016);
    Robot::Tap("_maximizeChatButton");
    Robot::Run(1);
}

/// The large chat after 5,000 messages in one frame: until their last fifty lines are filled, and until they are laid out and
/// painted too.
static void ChatAfterABurst(benchmark::State& state) {
    GameRecords catalogue;
    OpenChat(50);
    for (auto _ : state) {
        state.PauseTiming();
        HearMessages(5000);
        state.ResumeTiming();
        Frame::Run(0.016);
        if (state.range(0))
            Canvas::Screen().Update();
    }
    Frame::RequestReset({});
    Frame::Run(0.01);
}
BENCHMARK(ChatAfterABurst)->ArgName("painted")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// A frame of a chat that keeps so many lines, while a finger moves them.
static void ScrollingChat(benchmark::State& state) {
    GameRecords catalogue;
    OpenChat(state.range(0));
    HearMessages(int(state.range(0)));
    Robot::Run(1);
    int frame = 0;
    for (auto _ : state) {
        Robot::At<Scroll>("_maximizeScrollRect").OnWheel(frame++ % 200 < 100 ? 1 : -1);
        Frame::Run(0.016);
        Canvas::Screen().Update();
    }
    Frame::RequestReset({});
    Frame::Run(0.01);
}
BENCHMARK(ScrollingChat)->Arg(50)->Arg(2000)->Unit(benchmark::kMillisecond);
