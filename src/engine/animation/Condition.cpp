/*
 * Splits a `when` into words and these at each "+" into terms, which are parsed anew for every
 * question. One word has to hold, and for that all of its terms must. Read checks the form once;
 * the other functions don't look at IsWellFormed, so they expect text that passed it.
 */
#include "engine/animation/Condition.h"
#include <algorithm>
#include <charconv>

namespace {

struct Term {
    std::string_view Name;
    char Sign = 0;
    double Number = 0;
    bool Opposite = false, IsWellFormed = true;

    // "!Stars>1" gives Opposite, the name "Stars", the sign '>' and the number 1. Without a sign
    // the name is all that is left, and HoldsFor compares with 0.
    explicit Term(std::string_view text) {
        Opposite = text.starts_with('!');
        text.remove_prefix(Opposite);
        Name = text.substr(0, text.find_first_of("=>"));
        // Catches "Stars<2" and "!!Open", where the odd character would otherwise end up in the
        // name.
        IsWellFormed = !Name.empty() && Name.find_first_of("!<") == std::string_view::npos;
        if (Name.size() == text.size())
            return;
        Sign = text[Name.size()];
        auto [end, error] = std::from_chars(text.data() + Name.size() + 1, text.data() + text.size(), Number);
        // The number has to reach to the end of the term: "Stars=2x" is refused, and so is
        // "Stars>=2", whose number would begin with "=".
        IsWellFormed &= error == std::errc() && end == text.data() + text.size();
    }
    bool HoldsFor(double value) const {
        return (Sign == '=' ? value == Number : Sign == '>' ? value > Number : value != 0) != Opposite;
    }
};

// Stops at the first term that fails the test. What follows the last "+" is tested too, so "Won+"
// has an empty second term, which Read refuses.
template <class Test> bool AllTerms(std::string_view word, Test test) {
    for (size_t plus; (plus = word.find('+')) != std::string_view::npos; word.remove_prefix(plus + 1))
        if (!test(Term(word.substr(0, plus))))
            return false;
    return test(Term(word));
}

}  // namespace

bool Condition::Holds(std::string_view when, const std::function<double(std::string_view)>& valueOf) {
    return std::ranges::any_of(Words(when), [&](std::string_view word) {
        return AllTerms(word, [&](const Term& term) { return term.HoldsFor(valueOf(term.Name)); });
    });
}

// The test answers true so that no term is passed over. A name that occurs twice is listed twice.
std::vector<std::string> Condition::Names(std::string_view when) {
    std::vector<std::string> names;
    for (std::string_view word : Words(when))
        AllTerms(word, [&](const Term& term) {
            names.emplace_back(term.Name);
            return true;
        });
    return names;
}

bool Condition::Mentions(std::string_view when, std::string_view name) {
    return std::ranges::any_of(
        Words(when), [&](std::string_view word) { return !AllTerms(word, [&](const Term& term) { return term.Name != name; }); });
}

std::string Condition::Read(const Element& element) {
    std::string_view when = element.Get("when");
    for (std::string_view word : Words(when))
        if (!AllTerms(word, [](const Term& term) { return term.IsWellFormed; }))
            element.Fail("\"" + std::string(word) + "\" is no condition such as Open, !Open, Stars=2 or Won+Stars>1");
    return std::string(when);
}
