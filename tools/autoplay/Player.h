#pragma once
#include <span>
#include <string>
#include <vector>

/// Somebody patient who wants to get home: agrees to everything, skips what can be skipped, does what he is shown, and tries
/// again when he is asked to.
class Player {
public:
    /// Taps the most pressing button on the screen, if there is one that can be tapped just now, or drags as a lesson shows it.
    /// Answers whether there was anything to do.
    bool Act();
    /// The second half of that. Answers whether there was a lesson to follow.
    bool FollowLesson();
    /// The controls at which a tutorial points and which can be tapped, in the order of the screen.
    static std::vector<std::string> PointedAt();
    /// A tutorial's story is shown, or waits out its delay.
    static bool IsBeingTold();
    /// For as long as the game runs, whoever signs in has the two first battles behind him. Does nothing before the records are
    /// read.
    static void SkipFirstBattles();
    /// The home screen is there, and nothing lies over it or is about to.
    static bool IsAtHome();
    /// The panels on the screen, for a complaint.
    static std::string Sees();

    /// The panels that he has answered, in order, each once in a row; message boxes by their headers.
    std::vector<std::string> Answered;
    /// Reads the chat and watches the films to their end instead.
    bool IsCurious = false;
    /// Stays in the screens that he could close.
    bool IsVisiting = false;

private:
    bool TapFirstOf(std::span<const std::string_view> buttons);

    float _handRestsUntil = 0;  // seconds of the game
};
