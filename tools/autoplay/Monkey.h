#pragma once
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/base/Random.h"
#include "tools/autoplay/AdvancedGame.h"
#include <atomic>
#include <deque>
#include <map>
#include <mutex>

class Widget;
struct BattleData;

/// Taps, drags and presses the back key at random, on an advanced account, with servers of its own that are sometimes slow,
/// refuse or lose their replies.
class Monkey {
public:
    explicit Monkey(int seed);
    ~Monkey();

    /// What went wrong, each with the deeds that led to it: an error that no refusal explains, a screen without a way home, an
    /// account that differs from the server's.
    std::vector<std::string> Play(int deeds);

    std::function<void(int deed)> AfterDeed = [](int) {};
    /// How often each panel was touched.
    std::map<std::string, int> Visits;

private:
    void Launch();
    void DoSomething();
    void DoSomethingWhile(Fault::Kind fault);
    void WaitForMidnight();
    void LeaveForAWhile();
    bool IsMidnight() const;
    const Widget& Choose(const std::vector<const Widget*>& controls);
    void Wait(float seconds);
    const BattleData* AnyBattleOfTheStory();
    void TapInTurn(std::initializer_list<std::string_view> buttons);
    void March();
    void FindAlliance();
    void RideToRaid();
    void EarnBoon();
    void FuseStone();
    void SetOut();
    void SeeBattleThrough(bool isEasy);
    bool FindHome();
    void CompareAccounts();
    void Complain(std::string_view what);
    void Note(std::string deed);
    Vec2 AnyPixel();

    AdvancedGame _game;
    Random _random;
    Log::Sink _sinkBefore;
    std::map<std::string, int> _touches;  // by control
    std::mutex _logging;                  // the servers log on their own thread
    std::deque<std::string> _lastDeeds;
    std::vector<std::string> _complaints;
    std::atomic<bool> _expectsErrors = false;
    double _midnight = 0;  // the latest that he waited for
};
