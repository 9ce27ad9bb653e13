#pragma once
#include <string>
#include <vector>

/// Somebody patient who wants to get home: agrees to everything, skips what can be skipped, and tries again when he is asked to.
class Player {
public:
    /// Taps the most pressing button on the screen, if there is one that can be tapped just now.
    void Act();
    /// The controls at which a tutorial points and which can be tapped, in the order of the screen.
    static std::vector<std::string> PointedAt();
    /// A tutorial's story is shown, or waits out its delay.
    static bool IsBeingTold();
    /// The home screen is there, and nothing lies over it or is about to.
    static bool IsAtHome();
    /// The panels on the screen, for a complaint.
    static std::string Sees();

    /// The panels that he has answered, in order, each once in a row; message boxes by their headers.
    std::vector<std::string> Answered;
};
