#include "account/AccountManager.h"
#include "bench/RealScreen.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"
#include "ui/FillRows.h"
#include <benchmark/benchmark.h>

/// A screen full of the real cards: the catalogue's heroes again and again, until there are 150.
struct Roster : RealScreen {
    Roster() {
        const std::vector<Shared<Character>> joined = Accounts->UserAccount()->UnlockedCharacters();
        for (size_t i = 0; i < 150; i++)
            Heroes.push_back(joined[i % joined.size()]);
        Templates::Add("Roster.xml", R"(<Scroll layout="column" justify="start" pad="20">
            <Grid columns="10" gap="20" size="fill fit"><CharacterSlotButton/></Grid></Scroll>)");
        Open();
    }
    void Open() {
        List = Templates::Instantiate("Roster", &Canvas::Screen().Owner())->Get<Scroll>();
        Slots = {List->Owner().GetInChildren<CharacterSlotButton>()};
    }
    void Fill() {
        std::ranges::rotate(Heroes, Heroes.begin() + 1);
        FillRows(Slots, Heroes,
                 [](CharacterSlotButton& slot, const Shared<Character>& hero) { slot.SlotUnit(hero, false, {}, {}, true); });
    }

    std::vector<Shared<Character>> Heroes;
    Ref<Scroll> List;
    std::vector<Ref<CharacterSlotButton>> Slots;
};

/// As after sorting: every card shows another hero.
static void FillRosterOf150(benchmark::State& state) {
    Roster roster;
    roster.Fill();
    for (auto _ : state)
        roster.Fill();
}
BENCHMARK(FillRosterOf150)->Unit(benchmark::kMillisecond);

/// As when the screen is first opened: the cards are made too.
static void MakeRosterOf150(benchmark::State& state) {
    Roster roster;
    for (auto _ : state) {
        roster.Fill();
        state.PauseTiming();
        roster.List->Destroy();
        Frame::Run(0.01);
        roster.Open();
        state.ResumeTiming();
    }
}
BENCHMARK(MakeRosterOf150)->Unit(benchmark::kMillisecond);

/// One frame's layout and quads.
static void ScrollRosterOf150(benchmark::State& state) {
    Roster roster;
    roster.Fill();
    Canvas::Screen().Update();
    int frame = 0;
    for (auto _ : state) {
        roster.List->SetPosition(float(++frame % 200) / 200);
        Canvas::Screen().Update();
    }
}
BENCHMARK(ScrollRosterOf150)->Unit(benchmark::kMillisecond);
