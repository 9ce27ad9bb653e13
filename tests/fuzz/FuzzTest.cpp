/*
 * Feeds each target in FUZZ_TARGETS with changed inputs until its time is up. The target's seeds
 * run unchanged first and must make sense; then a Mutator alters inputs from its pool, and
 * whatever the target accepts goes back into the pool. A run fails if the target throws, or if it
 * crashes. The input at work is kept in `current`, so that it can be printed in either case.
 */
#include "tests/fuzz/Fuzz.h"
#include "tests/Test.h"
#include <chrono>
#include <cstdlib>
#include <random>
#if __has_feature(address_sanitizer)
#include <sanitizer/common_interface_defs.h>
#endif

// At file level because the sanitizer's callback takes no arguments. It has to be set before the
// target runs.
static std::string current;

// Printing with %s ends at the first zero byte, so the size tells whether the text shown is the
// whole input.
static void ShowInput() { fprintf(stderr, "The input was (%zu bytes):\n%s\n", current.size(), current.c_str()); }

static double Setting(const char* name, double usual) {
    const char* text = std::getenv(name);
    return text ? std::atof(text) : usual;
}

namespace {

// Makes new inputs out of a pool of old ones. All its choices come from one generator, so a seed
// gives the same inputs again as long as the target accepts the same ones; the clock only decides
// how far the run gets.
class Mutator {
public:
    Mutator(uint32_t seed, std::vector<std::string> inputs)
        : _random(seed)
        , _inputs(std::move(inputs)) {}

    std::string Next() {
        std::string text = Input();
        for (int changes = 1 + Below(4); changes; changes--)
            Change(text);
        return text;
    }
    /// What made sense leads further.
    void Keep(const std::string& input) {
        // Inserting makes texts grow from round to round, so long ones stay out of the pool. Once
        // it holds 500, a new input takes the place of a random one, which may be a seed.
        if (input.size() > 100'000)
            return;
        if (_inputs.size() < 500)
            _inputs.push_back(input);
        else
            _inputs[Below(_inputs.size())] = input;
    }

private:
    // A number from 0 to end - 1, and 0 for an end of 0, so that an empty text doesn't lead to a
    // division by zero.
    size_t Below(size_t end) { return end ? _random() % end : 0; }
    const std::string& Input() { return _inputs[Below(_inputs.size())]; }

    void Change(std::string& text) {
        static const char* const PIECES[] = {
            "{",    "}",    "[",     "]",           ",",    ":",       "\"",      "null",          "{}",
            "[]",   "-1",   "1e308", "99999999999", "0.5",  "\\u0000", "\"NaN\"", "\"$type\":\"",  "\"$values\":[",
            "\xff", "\n",   "<",     "/>",          "</b>", "<b>",     "=\"",     "<size=99999%>", "100%",
            "fill", "{x|}", "&#0;"};
        // `at` may be the very end, which makes an insertion an append. `length` is at most 40 and
        // stays within the text: with 10 bytes and `at` 7 it is 0 to 3.
        size_t at = Below(text.size() + 1), length = Below(std::min<size_t>(text.size() - at, 40) + 1);
        // Cases 0 to 5 have one chance in eight each; 6 and 7 both fall to the default, so a
        // quarter of the changes go to numbers.
        switch (Below(8)) {
        case 0: text.erase(at, length); break;
        case 1: text.insert(at, text.substr(at, length)); break;
        case 2: text.insert(at, PIECES[Below(std::size(PIECES))]); break;
        case 3: text.replace(at, length, PIECES[Below(std::size(PIECES))]); break;
        case 4:
            if (at < text.size())
                text[at] = char(_random());
            break;
        case 5: {
            const std::string& other = Input();
            size_t from = Below(other.size());
            text.insert(at, other.substr(from, Below(200)));
            break;
        }
        default: ChangeNumber(text, at);
        }
    }

    /// The text stays well-formed, so that the number gets to where it is used.
    void ChangeNumber(std::string& text, size_t from) {
        static const char* const NUMBERS[] = {"0",     "-1",     "0.00001",    "1e-30", "999",
                                              "99999", "-99999", "2147483648", "1e13",  "3e38"};
        const char* DIGITS = "0123456789";
        // Replaces the digits from the first one found up to the next other character. If they run
        // to the end of the text, the length comes out too large and replace cuts it to what is
        // there.
        if (size_t begin = text.find_first_of(DIGITS, from); begin != std::string::npos)
            text.replace(begin, text.find_first_not_of(DIGITS, begin) - begin, NUMBERS[Below(std::size(NUMBERS))]);
    }

    std::mt19937 _random;
    std::vector<std::string> _inputs;
};

}  // namespace

class Fuzz : public testing::TestWithParam<FuzzTarget> {};

TEST_P(Fuzz, SurvivesAnything) {
#if __has_feature(address_sanitizer)
    __sanitizer_set_death_callback(ShowInput);
#endif
    const FuzzTarget& target = GetParam();
    for (const std::string& seed : target.Seeds())
        EXPECT_TRUE(target.Run(seed)) << "a seed that makes no sense:\n" << seed;
    Mutator mutator(uint32_t(Setting("FUZZ_SEED", 1)), target.Seeds());
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(Setting("FUZZ_SECONDS", FUZZ_SECONDS));
    size_t runs = 0, sensible = 0;
    // The clock is read between runs only, so one slow input can carry the test past its time.
    for (; std::chrono::steady_clock::now() < end; runs++) {
        current = mutator.Next();
        try {
            if (target.Run(current)) {
                sensible++;
                mutator.Keep(current);
            }
        } catch (const std::exception& error) {
            ShowInput();
            FAIL() << error.what();
        }
    }
#if __has_feature(address_sanitizer)
    __sanitizer_set_death_callback(nullptr);
#endif
    RecordProperty("runs", std::to_string(runs) + ", of them sensible: " + std::to_string(sensible));
}

// The target's name ends the test's name, as in SurvivesAnything/SharedJson, so one target can be
// run by itself.
INSTANTIATE_TEST_SUITE_P(, Fuzz, testing::ValuesIn(FUZZ_TARGETS), [](auto& info) { return std::string(info.param.Name); });
