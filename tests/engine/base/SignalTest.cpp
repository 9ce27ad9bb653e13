#include "tests/Test.h"

struct Hearer : Referable {
    void Hear() { Count++; }
    void Fail() { throw std::runtime_error("deaf"); }
    int Count = 0;
};

TEST(Signal, ListenerIsAnObjectAndItsMethod) {
    Signal<> signal;
    Hearer one;
    signal.AddListener(&one, &Hearer::Fail);
    signal.AddListener(&one, &Hearer::Hear);
    signal.AddListener(&one, &Hearer::Hear);
    signal.AddListenerOneShot(&one, &Hearer::Hear);
    signal.Invoke();
    EXPECT_EQ(one.Count, 2);  // once always, once by the one-shot
    signal.Invoke();
    EXPECT_EQ(one.Count, 3);
    signal.RemoveListener(&one, &Hearer::Hear);
    signal.Invoke();
    EXPECT_EQ(one.Count, 3);
    EXPECT_TRUE(TookError("Exception in signal listener: std::runtime_error: deaf"));
}

TEST(Signal, EndsWithItsObjectAndSurvivesItsListeners) {
    auto signal = std::make_unique<Signal<int>>();
    auto gone = std::make_unique<Hearer>();
    Hearer stays;
    signal->AddListener([&](int) { gone.reset(); });
    signal->AddListener(gone.get(), &Hearer::Hear);
    signal->AddListener([&](int) { signal.reset(); });
    signal->AddListener(&stays, &Hearer::Hear);
    signal->Invoke(1);
    EXPECT_EQ(stays.Count, 1);
}

TEST(Signal, OneShotsAddedDuringTheOneShotPass) {
    Signal<> plain;
    Signal<int> typed;
    int plainCalls = 0, typedCalls = 0;
    plain.AddListenerOneShot([&] { plain.AddListenerOneShot([&] { plainCalls++; }); });
    typed.AddListenerOneShot([&](int) { typed.AddListenerOneShot([&](int) { typedCalls++; }); });
    for (int i = 0; i < 2; i++) {
        plain.Invoke();
        typed.Invoke(i);
    }
    EXPECT_EQ(plainCalls, 1);  // kept for the next invocation
    EXPECT_EQ(typedCalls, 0);  // dropped
}

TEST(Event, CallsAsOftenAsAddedAndCanBeEmptied) {
    Event<> event;
    Hearer one;
    event.AddListener(&one, &Hearer::Hear);
    event.AddListener(&one, &Hearer::Hear);
    event.Invoke();
    EXPECT_EQ(one.Count, 2);
    event.RemoveAllListeners();
    event.Invoke();
    EXPECT_EQ(one.Count, 2);
}

TEST(Signal, ANewObjectAtTheAddressOfAnEndedOneIsHeard) {
    Signal<> signal;
    std::optional<Hearer> place;
    signal.AddListener(&place.emplace(), &Hearer::Hear);
    signal.AddListener(&place.emplace(), &Hearer::Hear);
    signal.Invoke();
    EXPECT_EQ(place->Count, 1);
}
