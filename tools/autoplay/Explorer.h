#pragma once
#include "engine/base/Log.h"
#include "tools/autoplay/Traveller.h"
#include <mutex>

/// Opens every door of home and every button behind it, by touches, with an account that has won the campaign and servers where
/// neighbours live. In each mode he wins a battle, loses one and leaves one.
class Explorer : public Traveller {
public:
    Explorer();
    ~Explorer();

    /// What went wrong, each with where he was and what he saw: a door that doesn't open, a screen that the back key doesn't
    /// leave, an error in the log, something that stays over home. A name leaves out all screens but that one.
    std::vector<std::string> Play(std::string_view only = {});

private:
    enum Outcome { Win, Lose, Leave };
    struct Visit;
    static const Visit VISITS[];

    void GoTo(const Visit& visit, Outcome outcome);
    void Do(std::string_view deed, Outcome outcome);
    void TapEach(std::string_view place);
    void Fight(Outcome outcome);
    void GoBackTo(std::string_view what, const std::function<bool()>& isThere);
    void GoHome();

    Log::Sink _sinkBefore;
    std::mutex _logging;  // the servers log on their own thread
    std::vector<std::string> _errors;
};
