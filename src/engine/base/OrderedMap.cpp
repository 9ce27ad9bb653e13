#include "engine/base/OrderedMap.h"
#include <algorithm>

void HashIndex::Fill() {
    for (uint32_t place = 0; place < _hashes.size(); place++) {
        size_t i = Spread(_hashes[place]) & (_slots.size() - 1);
        while (_slots[i] != NONE)
            i = (i + 1) & (_slots.size() - 1);
        _slots[i] = place;
    }
}

void HashIndex::Add(size_t hash) {
    _hashes.push_back(hash);
    if (_slots.size() < _hashes.size() * 2) {
        _slots.assign(std::max<size_t>(8, _slots.size() * 2), NONE);
        return Fill();
    }
    size_t i = Spread(hash) & (_slots.size() - 1);
    while (_slots[i] != NONE)
        i = (i + 1) & (_slots.size() - 1);
    _slots[i] = uint32_t(_hashes.size() - 1);
}

void HashIndex::Remove(uint32_t at) {
    _hashes.erase(_hashes.begin() + at);
    std::fill(_slots.begin(), _slots.end(), NONE);
    Fill();
}

void HashIndex::Clear() {
    _slots.clear();
    _hashes.clear();
}
