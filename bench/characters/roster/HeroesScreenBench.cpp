#include "account/AccountManager.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// The catalogue's heroes again and again under new ids, until there are 150.
static void JoinUpTo150(AccountManager& accountManager) {
    auto account = std::make_shared<UserAccount>(Cloned(*accountManager.UserAccount()));
    const std::vector<Shared<Character>> joined = account->UnlockedCharacters();
    for (size_t i = joined.size(); i < 150; i++) {
        auto hero = std::make_shared<Character>(Cloned(*joined[i % joined.size()]));
        auto unit = std::make_shared<UnitData>(Cloned(*Records().Get<UnitData>(hero->UnitDataID)));
        unit->_guid = hero->UnitDataID += NumberText(i);
        Records().Populate({unit});
        account->Characters.Edit().push_back(hero);
    }
    accountManager.UpdateUserAccount(account, true);
}

/// The real screen, closed, for a player with 150 heroes who has been at home for some seconds.
struct FullRoster {
    FullRoster() {
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(false);
        LoadLookFiles(Content::FolderBesideProgram());
        JoinUpTo150(*SignInAdvancedPlayer());
        Canvas::Screen().SetPixels(1280, 720);
        MakeScreen();
    }
    /// A screen that was never open. Pictures and letters stay ready, as the game has them before a player gets here.
    static void Renew() {
        Open()->Close(false);
        ServiceLocator::Get<UIManager>()->Owner().Destroy();
        Frame::Run(0.01);
        MakeScreen();
    }
    static void MakeScreen() {
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"ManageCharactersPanel"};
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        ServiceLocator::Get<UIManager>()->Get<ManageCharactersPanel>()->MakeCardsAhead();
        for (int frame = 0; frame < 180; frame++)
            Frame::Run(1. / 60);
    }
    /// Up to its first layout and quads. The figure is loaded afterwards.
    static Panel* Open() {
        const Log::Sink sink = Log::SetSink([](Log::Level, std::string_view) {});  // it misses the home scene
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ManageCharactersPanel>();
        Log::SetSink(sink);
        Frame::Run(0.01);
        Canvas::Screen().Update();
        return panel;
    }

    GameRecords Catalogue;
};

static void OpenHeroesScreenWith150(benchmark::State& state) {
    FullRoster roster;
    Panel* panel = roster.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        roster.Open();
    }
}
BENCHMARK(OpenHeroesScreenWith150)->Unit(benchmark::kMillisecond)->Iterations(30);

static void OpenHeroesScreenWith150TheFirstTime(benchmark::State& state) {
    FullRoster roster;
    for (auto _ : state) {
        state.PauseTiming();
        roster.Renew();
        state.ResumeTiming();
        roster.Open();
    }
}
BENCHMARK(OpenHeroesScreenWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);
