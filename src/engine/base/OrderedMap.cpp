/*
 * Open-addressing table behind the larger maps: Put probes forward to a free slot, while Reserve
 * and Remove refill a new table from the old one.
 */
#include "engine/base/OrderedMap.h"
#include <bit>

void HashIndex::Put(Slot slot) {
    size_t i = slot.hash & (_slots.size() - 1);
    while (_slots[i].place != NONE)
        i = (i + 1) & (_slots.size() - 1);
    _slots[i] = slot;
}

void HashIndex::Reserve(size_t count) {
    if (_slots.size() >= count * 2)
        return;
    for (Slot slot : std::exchange(_slots, std::vector<Slot>(std::bit_ceil(count * 2))))
        if (slot.place != NONE)
            Put(slot);
}

void HashIndex::Add(size_t hash, size_t place) {
    Reserve(place + 1);
    Put({Spread(hash), uint32_t(place)});
}

void HashIndex::Remove(uint32_t place) {
    // Refilling leaves no gap that would cut a probe short. Removing place 3 turns 5 into 4.
    for (Slot slot : std::exchange(_slots, std::vector<Slot>(_slots.size())))
        if (slot.place != NONE && slot.place != place)
            Put({slot.hash, slot.place > place ? slot.place - 1 : slot.place});
}
