#include "account/AccountManager.h"
#include "assets/TemplatePoolManager.h"
#include "bench/RealScreen.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include "server/Caller.h"
#include "server/Stores.h"
#include "services/GameStateManager.h"
#include "store/shop/RotatingStorePanel.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>

/// The catalogue's offers again and again under new ids, until there are 60.
static void FillUpTo60() {
    StoreCatalogData& offers = *Records().Get<StoreGlobalsData>()->_specialsStoreTabs.at(0);
    for (int i = int(offers._storeEntryGroups.size()); i < 60; i++) {
        auto bundle = std::make_shared<StoreEntryData>(Cloned(*Records().Get<StoreEntryData>("buy-gold-purse")));
        bundle->_guid += NumberText(i);
        Records().Populate({bundle});
        offers._storeEntryGroups.emplace_back()._storeEntries.emplace_back(bundle.get());
    }
}

/// The real screen, closed, for a player who has seen it before.
struct FullShop : RealScreen {
    FullShop() {
        FillUpTo60();
        auto account = std::make_shared<UserAccount>(Cloned(*Accounts->UserAccount()));
        account->FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_itemShop._guid] = true;
        Caller player(*account);
        FillDueStores(player);
        Accounts->UpdateUserAccount(account, true);
        ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
        ServiceLocator::Bind<TemplatePoolManager>(std::make_shared<HierarchyProvider<TemplatePoolManager>>());
        ServiceLocator::Bind<GameStateManager>(std::make_shared<HierarchyProvider<GameStateManager>>());
        Object::Create("Managers")->Add<UIManager>()->_panelTemplates = {"RotatingStorePanel"};
        Object::Create("Pools")->Add<TemplatePoolManager>();
        Object::Create("States")->Add<GameStateManager>();
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        Show([](RotatingStorePanel&) {});
    }
    /// Up to its first layout and quads.
    static void Show(const std::function<void(RotatingStorePanel&)>& choose) {
        const Log::Sink sink = Log::SetSink([](Log::Level, std::string_view) {});  // it misses the platform's store
        choose(*ServiceLocator::Get<UIManager>()->Open<RotatingStorePanel>());
        Log::SetSink(sink);
        Frame::Run(0.01);
        Canvas::Screen().Update();
    }
};

static void OpenShopWith60Bundles(benchmark::State& state) {
    FullShop shop;
    for (auto _ : state) {
        state.PauseTiming();
        ServiceLocator::Get<UIManager>()->Close<RotatingStorePanel>(false);
        Frame::Run(0.01);
        state.ResumeTiming();
        shop.Show([](RotatingStorePanel&) {});
    }
}
BENCHMARK(OpenShopWith60Bundles)->Unit(benchmark::kMillisecond)->Iterations(30);

/// Once through all four.
static void ChangeShopTabs(benchmark::State& state) {
    FullShop shop;
    for (auto _ : state) {
        shop.Show([](RotatingStorePanel& panel) { panel.OpenItemTab(nullptr); });
        shop.Show([](RotatingStorePanel& panel) { panel.OpenCurrencyTab(nullptr); });
        shop.Show([](RotatingStorePanel& panel) { panel.OpenEventsTab(nullptr); });
        shop.Show([](RotatingStorePanel& panel) { panel.OpenSpecialTab(nullptr); });
    }
}
BENCHMARK(ChangeShopTabs)->Unit(benchmark::kMillisecond)->Iterations(30);
