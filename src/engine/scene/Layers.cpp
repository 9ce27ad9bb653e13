/*
 * Gives layer names their numbers, counting from 0 for Default, and packs such numbers into the
 * bits of a mask.
 */
#include "engine/scene/Layers.h"
#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

int Layers::NumberOf(std::string_view name) {
    static std::vector<std::string> names{"Default"};
    auto known = std::find(names.begin(), names.end(), name);
    if (known != names.end())
        return int(known - names.begin());
    // A mask has 32 bits, so 31 is the last number that MaskOf can shift by.
    if (names.size() == 32)
        throw std::length_error("there is no room for another layer: " + std::string(name));
    names.emplace_back(name);
    return int(names.size()) - 1;
}

uint32_t Layers::MaskOf(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (std::string_view name : names)
        mask |= 1u << NumberOf(name);
    return mask;
}
