/*
 * Keeps entries in a vector in the order their keys came, and looks them up by comparing keys one
 * by one while there are at most eight. From the ninth on, a HashIndex maps each key's hash to its
 * place in the vector. The index holds places and no keys, so it asks the map to compare, and an
 * insertion or removal must change both together.
 */
#pragma once
#include "engine/base/ShortText.h"
#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <utility>
#include <vector>

/// Finds places by hash; one class serves all maps, so that each costs little to compile.
class HashIndex {
public:
    static constexpr uint32_t NONE = ~0u;

    template <class Same> uint32_t Find(size_t hash, Same same) const {
        if (_slots.empty())
            return NONE;
        // Ends because at least half of the slots are free. Keys are compared only when the whole
        // 32-bit hash agrees, so most passing slots cost no comparison.
        for (size_t i = Spread(hash) & (_slots.size() - 1);; i = (i + 1) & (_slots.size() - 1)) {
            Slot slot = _slots[i];
            if (slot.place == NONE || (slot.hash == Spread(hash) && same(slot.place)))
                return slot.place;
        }
    }
    void Reserve(size_t count);
    void Add(size_t hash, size_t place);  // the place after the last
    void Remove(uint32_t place);          // later places move down by one
    void Clear() { _slots.clear(); }

private:
    struct Slot {
        uint32_t hash = 0, place = NONE;
    };

    // Keeps the upper half of the product, so that neighbouring numbers land apart: in a table of
    // 32 slots, 1 starts at slot 25 and 2 at slot 18.
    static uint32_t Spread(size_t hash) { return uint32_t(hash * 0x9E3779B97F4A7C15ull >> 32); }
    void Put(Slot slot);

    std::vector<Slot> _slots;  // a power of two, at most half of them taken
};

/// A map that keeps the order in which its keys came.
template <class K, class V> class OrderedMap {
public:
    using Entry = std::pair<K, V>;
    using key_type = K;
    using mapped_type = V;

    OrderedMap() = default;
    // A repeated key keeps its first place and takes its last value.
    OrderedMap(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries)
            (*this)[entry.first] = entry.second;
    }

    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }
    void reserve(size_t count) {
        _entries.reserve(count);
        if (count > FEW)
            _index.Reserve(count);
    }
    void clear() {
        _entries.clear();
        _index.Clear();
    }

    // The pointer holds until an entry is added or removed, since either may move the vector's
    // contents.
    V* Find(const K& key) {
        uint32_t at = Place(key);
        return at == HashIndex::NONE ? nullptr : &_entries[at].second;
    }
    const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const K& key) const { return Place(key) != HashIndex::NONE; }
    /// The value of `key`, or `otherwise`.
    V Get(const K& key, V otherwise = V()) const {
        const V* found = Find(key);
        return found ? *found : otherwise;
    }
    V& operator[](const K& key) {
        if (V* found = Find(key))
            return *found;
        V& value = _entries.emplace_back(key, V{}).second;
        // The ninth entry brings the first eight into the index too, as they were never put there.
        // Later entries add just themselves.
        if (size() == FEW + 1)
            for (size_t place = 0; place < size(); place++)
                _index.Add(Hash(_entries[place].first), place);
        else if (size() > FEW)
            _index.Add(Hash(key), size() - 1);
        return value;
    }
    bool Remove(const K& key) {
        uint32_t at = Place(key);
        if (at == HashIndex::NONE)
            return false;
        // Back at eight entries the index goes unused. It must be emptied, because a return to
        // nine adds every place again.
        if (_entries.size() == FEW + 1)
            _index.Clear();
        else if (_entries.size() > FEW)
            _index.Remove(at);
        _entries.erase(_entries.begin() + at);
        return true;
    }

private:
    static constexpr size_t FEW = 8;  // are looked through faster than an index is made
    static constexpr bool BY_TEXT = std::is_convertible_v<const K&, std::string_view>;

    static size_t Hash(const K& key) {
        if constexpr (BY_TEXT)
            return ShortText::Hash(key);
        else
            return std::hash<K>{}(key);
    }
    static bool Same(const K& a, const K& b) {
        if constexpr (BY_TEXT)
            return ShortText::Same(a, b);
        else
            return a == b;
    }
    uint32_t Place(const K& key) const {
        if (_entries.size() <= FEW) {
            for (uint32_t i = 0; i < _entries.size(); i++)
                if (Same(_entries[i].first, key))
                    return i;
            return HashIndex::NONE;
        }
        return _index.Find(Hash(key), [&](uint32_t i) { return Same(_entries[i].first, key); });
    }

    std::vector<Entry> _entries;
    HashIndex _index;
};
