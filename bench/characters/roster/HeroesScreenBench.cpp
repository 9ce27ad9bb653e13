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

/// Up to its first layout and quads. The figure is loaded afterwards. Only the very first opening makes the cards.
static void OpenHeroesScreenWith150(benchmark::State& state) {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(false);
    LoadLookFiles(Content::FolderBesideProgram());
    GameRecords catalogue;
    JoinUpTo150(*SignInAdvancedPlayer());
    Canvas::Screen().SetPixels(1280, 720);
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"ManageCharactersPanel"};
    auto* uiManager = ServiceLocator::Get<UIManager>();
    uiManager->InstantiatePanels();
    const Log::Sink sink = Log::SetSink([](Log::Level, std::string_view) {});  // each opening misses the home scene
    for (auto _ : state) {
        uiManager->Open<ManageCharactersPanel>();
        Frame::Run(0.01);
        Canvas::Screen().Update();
        state.PauseTiming();
        uiManager->Close<ManageCharactersPanel>(false);
        Frame::Run(0.01);
        state.ResumeTiming();
    }
    Log::SetSink(sink);
}
BENCHMARK(OpenHeroesScreenWith150)->Unit(benchmark::kMillisecond);
