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

/// Taps, drags, writes, presses the back key and turns the device at random, on an advanced account, with servers of its own that
/// are sometimes slow, refuse or lose their replies.
class Monkey {
public:
    /// A newcomer begins with the first minutes, and goes on with the story.
    explicit Monkey(int seed, bool isNewcomer = false);
    ~Monkey();

    /// What went wrong, each with the deeds that led to it: an error that no refusal explains, a screen without a way home, an
    /// account that differs from the server's.
    std::vector<std::string> Play(int deeds);

    std::function<void(int deed)> AfterDeed = [](int) {};
    /// For complaints of what nobody caught.
    std::function<std::string()> StackOfLastThrow = [] { return ""; };
    /// How often each panel was touched.
    std::map<std::string, int> Visits;

private:
    void Launch();
    void DoSomething();
    void TapWithTwoFingers(const Widget& one, const Widget& other);
    void Write();
    void DoSomethingWhile(Fault::Kind fault);
    void WaitForMidnight();
    void LeaveForAWhile();
    void TurnDevice();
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
    void GoOnWithStory();
    void FightHere();
    void SeeBattleThrough(bool isEasy);
    bool FindHome();
    void CompareAccounts();
    void Complain(std::string_view what);
    void Note(std::string deed);
    Vec2 AnyPixel();

    AdvancedGame _game;
    const bool _isNewcomer;
    Random _random;
    Log::Sink _sinkBefore;
    std::map<std::string, int> _touches;  // by control
    std::mutex _logging;                  // the servers log on their own thread
    std::deque<std::string> _lastDeeds;
    std::vector<std::string> _complaints;
    std::atomic<bool> _expectsErrors = false;
    double _midnight = 0;  // the latest that he waited for
};
