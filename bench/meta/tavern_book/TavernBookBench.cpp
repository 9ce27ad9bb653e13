#include "engine/base/MemberName.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "meta/tavern_book/LeftSideTabData.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "model/achievements/AchievementCache.h"
#include "services/GameStateManager.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>
#include <ctime>

/// The open book, without the hall and its figure. "first" is the processor's milliseconds for the first time.
struct OpenBook {
    OpenBook() {
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(false);
        LoadLookFiles(Content::FolderBesideProgram());
        Canvas::Screen().SetPixels(1280, 720);
        for (int i = 0; i < 200; i++) {
            auto quest = std::make_shared<AchievementData>(Cloned(*Catalogue.Get<AchievementData>("patched-up")));
            quest->_guid += NumberText(i);
            quest->_category = AchievementCategory::Economy;
            Catalogue->Populate({quest});
        }
        AchievementCache::UpdateAchievementCache();
        SignInAdvancedPlayer();
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        ServiceLocator::Bind<GameStateManager>(std::make_shared<HierarchyProvider<GameStateManager>>());
        Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"TavernBookPanel"};
        Object::Create("States")->Add<GameStateManager>();
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        const Log::Sink sink = Log::SetSink([](Log::Level, std::string_view) {});  // it misses the hall
        Book = ServiceLocator::Get<UIManager>()->Open<TavernBookPanel>();
        Log::SetSink(sink);
    }

    Toggle& Find(std::string_view name) const {
        for (Toggle* toggle : Book->Owner().GetAllInChildren<Toggle>())
            if (const auto* tab = toggle->Owner().Get<LeftSideTabData>();
                toggle->Owner().Name() == name || (tab && MemberName(tab->Category) == name))
                return *toggle;
        throw std::runtime_error(std::string(name) + " isn't in the book");
    }
    /// Up to the first layout and its quads.
    void Turn(std::string_view to) const {
        Find(to).SetIsOn(true);
        Frame::Run(0.016);
        Canvas::Screen().Update();
    }
    void Measure(benchmark::State& state, std::string_view from, std::string_view to) const {
        Turn(from);
        const std::clock_t start = std::clock();
        Turn(to);
        state.counters["first"] = 1e3 * double(std::clock() - start) / CLOCKS_PER_SEC;
        for (auto _ : state) {
            state.PauseTiming();
            Turn(from);
            state.ResumeTiming();
            Turn(to);
        }
    }

    GameRecords Catalogue;
    TavernBookPanel* Book;
};

static void TurnToBestiary(benchmark::State& state) { OpenBook().Measure(state, "_guildMembersToggle", "_bestiaryToggle"); }
BENCHMARK(TurnToBestiary)->Unit(benchmark::kMillisecond);

static void TurnTo200Quests(benchmark::State& state) {
    OpenBook book;
    book.Turn("_progressionToggle");
    book.Measure(state, "Campaign", "Economy");
}
BENCHMARK(TurnTo200Quests)->Unit(benchmark::kMillisecond);
