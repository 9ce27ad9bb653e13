#include "account/PlayerAccount.h"
#include "engine/base/Clone.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "model/characters/Character.h"
#include "model/units/UnitData.h"
#include "modes/expeditions/ExpeditionListItem.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/content/GameRecords.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// The real screen, closed, for a player with 150 heroes who has been at home for some seconds.
struct Expeditions150 {
    Expeditions150() {
        ServiceLocator::AllowUnbound(true);
        Templates::SetPreview(false);
        LoadLookFiles(Content::FolderBesideProgram());
        Recruit(*SignInAdvancedPlayer());
        Canvas::Screen().SetPixels(1280, 720);
        MakeScreen();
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
    /// One that was never open. Pictures and letters stay ready.
    static void MakeScreen() {
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = {"ExpeditionPanel"};
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        ServiceLocator::Get<UIManager>()->Get<ExpeditionPanel>()->MakeCardsAhead();
        for (int frame = 0; frame < 180; frame++)
            Frame::Run(1. / 60);
    }
    static void Renew() {
        Open()->Close(false);
        ServiceLocator::Get<UIManager>()->Owner().Destroy();
        Frame::Run(0.01);
        MakeScreen();
    }
    /// With the layout and the quads of its first frame.
    static Panel* Open() {
        Panel* panel = ServiceLocator::Get<UIManager>()->Open<ExpeditionPanel>();
        Canvas::Screen().Update();
        return panel;
    }

    GameRecords Catalogue;
};

static void OpenExpeditionsWith150(benchmark::State& state) {
    Expeditions150 expeditions;
    Panel* panel = expeditions.Open();
    for (auto _ : state) {
        state.PauseTiming();
        panel->Close(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        expeditions.Open();
    }
}
BENCHMARK(OpenExpeditionsWith150)->Unit(benchmark::kMillisecond);

static void OpenExpeditionsWith150TheFirstTime(benchmark::State& state) {
    Expeditions150 expeditions;
    for (auto _ : state) {
        state.PauseTiming();
        expeditions.Renew();
        state.ResumeTiming();
        expeditions.Open();
    }
}
BENCHMARK(OpenExpeditionsWith150TheFirstTime)->Unit(benchmark::kMillisecond)->Iterations(5);

/// The roster with all of them comes in beside the rows.
static void ChooseAmong150(benchmark::State& state) {
    Expeditions150 expeditions;
    Panel* panel = expeditions.Open();
    auto* row = panel->Owner().GetInChildren<ExpeditionListItem>();
    for (auto _ : state) {
        static_cast<ExpeditionPanel*>(panel)->OnExpeditionChicletPressed(row);
        Canvas::Screen().Update();
        state.PauseTiming();
        static_cast<ExpeditionPanel*>(panel)->OnExpeditionChicletPressed(row);
        state.ResumeTiming();
    }
}
BENCHMARK(ChooseAmong150)->Unit(benchmark::kMillisecond);
