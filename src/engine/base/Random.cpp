/*
 * Draws repeatable numbers from a seed, and unrepeatable identifiers from the system. Sample
 * advances the 55 words of state by one step, and NextDouble and Next scale what it returns, so
 * the number and order of calls decide all later results. Default and Cosmetic are separate
 * sources for each thread, so drawing from one leaves the other's sequence alone.
 */
#include "engine/base/Random.h"
#include <stdexcept>
#include <unistd.h>

static constexpr int LARGEST = 2147483647;

// Subtracts unsigned, where overflow wraps, because signed overflow is undefined.
static int32_t Minus(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }

static void FillRandomly(void* bytes, size_t size) {
    if (getentropy(bytes, size) != 0)
        throw std::runtime_error("the system has no random numbers");
}

// Knuth's subtractive generator. Battles that the server checks depend on every step of it.
Random::Random(int seed) {
    // The smallest int has no positive counterpart, so LARGEST replaces it. Seeds 5 and -5 give
    // the same sequence.
    int32_t value = Minus(161803398, seed == -LARGEST - 1 ? LARGEST : seed < 0 ? -seed : seed);
    _words[55] = value;
    int32_t next = 1;
    for (int i = 1; i <= 54; i++) {
        // Visits 21, 42, 8 and so on: 21 and 55 share no factor, so the 54 steps fill places 1 to
        // 54 once each.
        int at = 21 * i % 55;
        _words[at] = next;
        next = Minus(value, next);
        if (next < 0)
            next += LARGEST;
        value = _words[at];
    }
    for (int pass = 0; pass < 4; pass++)
        for (int i = 1; i <= 55; i++) {
            _words[i] = Minus(_words[i], _words[1 + (i + 30) % 55]);
            if (_words[i] < 0)
                _words[i] += LARGEST;
        }
}

int Random::Sample() {
    _first = _first == 55 ? 1 : _first + 1;
    _second = _second == 55 ? 1 : _second + 1;
    int32_t sample = Minus(_words[_first], _words[_second]);
    // Keeps NextDouble below 1.
    if (sample == LARGEST)
        sample--;
    if (sample < 0)
        sample += LARGEST;
    return _words[_first] = sample;
}

double Random::NextDouble() { return Sample() * (1.0 / LARGEST); }

int Random::Next(int min, int max) {
    if (min > max)
        throw std::invalid_argument("A random number from " + std::to_string(min) + " to " + std::to_string(max));
    int64_t range = int64_t(max) - min;
    if (range <= LARGEST)
        return int(min + int64_t(NextDouble() * double(range)));
    // One sample has too few bits for a range as wide as this.
    int64_t sample = Sample();
    // The second draw gives the sign. Shifted by LARGEST - 1, the sum runs from 0 to 4294967292,
    // so the quotient stays below 1.
    if (Sample() % 2 == 0)
        sample = -sample;
    return int(min + int64_t(double(sample + LARGEST - 1) / 4294967293.0 * double(range)));
}

static Random WithAnySeed() {
    int seed;
    FillRandomly(&seed, sizeof seed);
    return Random(seed);
}

Random& Random::Default() {
    thread_local Random source = WithAnySeed();
    return source;
}

Random& Random::Cosmetic() {
    thread_local Random source = WithAnySeed();
    return source;
}

std::string NewGuid() {
    thread_local uint8_t store[256];  // one call of the system serves 16
    // Starts as used up, so that the first call fills the store.
    thread_local size_t used = sizeof store;
    if (used == sizeof store) {
        FillRandomly(store, sizeof store);
        used = 0;
    }
    uint8_t* bytes = store + used;
    used += 16;
    // Marks a version 4 UUID of the standard variant; the other 122 bits stay random.
    bytes[6] = uint8_t((bytes[6] & 0x0F) | 0x40);
    bytes[8] = uint8_t((bytes[8] & 0x3F) | 0x80);
    std::string text;
    text.reserve(36);
    for (size_t i = 0; i < 16; i++) {
        static constexpr char DIGITS[] = "0123456789abcdef";
        if (i == 4 || i == 6 || i == 8 || i == 10)
            text += '-';
        text += DIGITS[bytes[i] >> 4];
        text += DIGITS[bytes[i] & 15];
    }
    return text;
}
