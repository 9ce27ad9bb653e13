#pragma once
#include <cstdint>
#include <string>

/// Random numbers that come out the same from the same seed, on every device and on the server.
class Random {
public:
    explicit Random(int seed);

    /// From `min` up to but not including `max`; `min` if they are equal. Throws std::invalid_argument if `min` is greater.
    int Next(int min, int max);
    /// From 0 up to but not including 1.
    double NextDouble();

    /// For whoever is given no other. A battle puts one with its seed in this place, and so what is only seen must not draw from
    /// it. Each thread has its own, since a server may run beside a client.
    static Random& Default();
    /// For what is only seen or heard, so that a battle comes out the same whether it is watched or not.
    static Random& Cosmetic();

private:
    int Sample();

    int32_t _words[56] = {};  // the first is never used
    int _first = 0;
    int _second = 21;
};

/// 36 characters, never the same and not to be guessed.
std::string NewGuid();
