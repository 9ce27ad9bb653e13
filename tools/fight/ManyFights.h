#pragma once
#include "battle/session/BattleStartParameters.h"
#include "tools/fight/Fight.h"
#include <atomic>
#include <deque>

/// Plays battles from many seeds, to see how often they are won. A battle's services are global, so each core has a process.
class ManyFights {
public:
    struct Tally {
        int Wins = 0, Stars = 0;
        std::vector<float> Seconds;  // of the wins, shortest first

        float MeanStars() const { return Wins == 0 ? 0 : float(Stars) / float(Wins); }
        float MeanSeconds() const;
    };

    /// One that hasn't fought yet: all processes begin with what it has loaded.
    explicit ManyFights(Fight& fight)
        : _fight(fight) {}

    /// To be played from so many seeds. The tally is complete after the next Play, and stays where it is.
    const Tally& Plan(const BattleStartParameters& battle, Fight::Hand playedBy, int seeds);
    void Play();

private:
    struct Outcome {
        bool IsPlayed;
        int Stars;
        float Seconds;
    };

    struct Planned {
        BattleStartParameters Battle;
        Fight::Hand PlayedBy;
        ::ManyFights::Tally* Tally;
    };

    void PlayNext(std::atomic<size_t>& next, Outcome* outcomes) const;

    Fight& _fight;
    std::vector<Planned> _planned;
    std::deque<Tally> _tallies;
};
