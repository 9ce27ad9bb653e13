#include "account/PlayerAccount.h"
#include "battle_setup/arena/PvpSetupPanel.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "engine/base/Clone.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// The real screen, for a player with 150 heroes: the catalogue's under new ids and at all levels.
struct SquadSetup {
    SquadSetup() {
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(false);
        LoadLookFiles(Content::FolderBesideProgram());
        Recruit(*SignInAdvancedPlayer());
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"RaidConfigPanel", "PvpSetupPanel"};
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        ServiceLocator::Get<UIManager>()->Get<RaidConfigPanel>()->MakeCardsAhead();  // as the way home does
        ServiceLocator::Get<UIManager>()->Get<PvpSetupPanel>()->MakeCardsAhead();
        for (int frame = 0; frame < 180; frame++)
            Frame::Run(1. / 60);
        Canvas::Screen().SetPixels(1280, 720);
    }
    void Recruit(AccountManager& accountManager) {
        std::shared_ptr<UserAccount> account = AdvancedAccount();
        const std::vector<Shared<Character>> joined = account->UnlockedCharacters();
        std::vector<std::shared_ptr<StaticData>> units;
        for (size_t i = joined.size(); i < 150; i++) {
            auto hero = std::make_shared<Character>(Cloned(*joined[i % joined.size()]));
            auto unit = std::make_shared<UnitData>(Cloned(*Catalogue.Get<UnitData>(hero->UnitDataID)));
            unit->_guid = hero->UnitDataID += std::to_string(i);
            hero->CurrentLevel = 1 + int(i % 20);
            units.push_back(unit);
            account->Characters.Edit().push_back(hero);
        }
        Catalogue->Populate(units);
        accountManager.UpdateUserAccount(account, true);
    }
    /// With the layout and the quads of its first frame.
    RaidConfigPanel* Open() {
        auto* panel = ServiceLocator::Get<UIManager>()->Open<RaidConfigPanel>();
        panel->Setup({.BattleData = Catalogue.Get<BattleData>("mother-mires-kitchen")});
        Canvas::Screen().Update();
        return panel;
    }
    PvpSetupPanel* OpenArena() {
        auto rival = std::make_shared<BattleResult>();
        for (size_t i = 0; i < 4; i++) {
            rival->CharacterResults.emplace_back().Character = PlayerAccount().Characters->at(i);
            rival->CharacterResults.back().EquippedMods.emplace();
        }
        auto match = std::make_shared<PvPArenaMatch>();
        match->BattleResult = rival;
        auto* panel = ServiceLocator::Get<UIManager>()->Open<PvpSetupPanel>();
        panel->Setup({.BattleData = Catalogue.Get<BattleData>("arena-bout"), .PvPMatchInfo = match});
        Canvas::Screen().Update();
        return panel;
    }

    GameRecords Catalogue;
};

static void OpenSquadSetupWith150(benchmark::State& state) {
    SquadSetup setup;
    RaidConfigPanel* panel = setup.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        setup.Open();
    }
}
BENCHMARK(OpenSquadSetupWith150)->Unit(benchmark::kMillisecond);

static void OpenArenaSetupWith150(benchmark::State& state) {
    SquadSetup setup;
    PvpSetupPanel* panel = setup.OpenArena();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        setup.OpenArena();
    }
}
BENCHMARK(OpenArenaSetupWith150)->Unit(benchmark::kMillisecond);

/// The cards are still blank, and have never been laid out.
static void OpenSquadSetupWith150TheFirstTime(benchmark::State& state) {
    std::optional<SquadSetup> setup;
    for (auto _ : state) {
        state.PauseTiming();
        setup.emplace();
        state.ResumeTiming();
        setup->Open();
    }
}
BENCHMARK(OpenSquadSetupWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);
