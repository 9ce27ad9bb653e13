#pragma once
#include "engine/base/Random.h"
#include <algorithm>
#include <functional>
#include <limits>
#include <vector>

/// What is done to lists everywhere. Choices without a generator are drawn by `Random::Default()`.
struct ListUtility {
    template <class T> static T TakeAt(std::vector<T>& list, size_t index) {
        T taken = std::move(list.at(index));
        list.erase(list.begin() + ptrdiff_t(index));
        return taken;
    }
    template <class T> static T TakeFirst(std::vector<T>& list) { return TakeAt(list, 0); }
    template <class T> static T TakeLast(std::vector<T>& list) { return TakeAt(list, list.size() - 1); }

    /// `element` is an empty one if there is none.
    template <class T> static bool TryPeekLast(const std::vector<T>& list, T& element) {
        element = list.empty() ? T() : list.back();
        return !list.empty();
    }
    template <class T> static bool TryTakeLast(std::vector<T>& list, T& element) {
        bool isThere = !list.empty();
        element = isThere ? TakeLast(list) : T();
        return isThere;
    }

    /// One of them, which stays in the list; an empty one if there is none.
    template <class T> static T TakeRandom(const std::vector<T>& list, Random& random = Random::Default()) {
        return list.empty() ? T() : list[size_t(random.Next(0, int(list.size())))];
    }
    template <class T> static T GetRandom(const std::vector<T>& list) { return TakeRandom(list); }
    /// As many as asked for, if there are so many. All stay in the list, in another order.
    template <class T> static std::vector<T> TakeRandom(std::vector<T>& list, int count) {
        Shuffle(list);
        return {list.begin(), list.begin() + std::clamp<ptrdiff_t>(count, 0, ptrdiff_t(list.size()))};
    }
    /// The index of an entry, drawn by whole weights; the list's size if none has a weight. Draws once in any case.
    template <class T, class WeightOf>
    static size_t DrawByWeight(const std::vector<T>& list, WeightOf weightOf, Random& random = Random::Default()) {
        int64_t total = 0;
        for (const T& entry : list)
            total += std::invoke(weightOf, entry);
        int64_t left = random.Next(0, int(std::clamp<int64_t>(total, 0, std::numeric_limits<int>::max())));
        auto drawn = std::ranges::find_if(list, [&](const T& entry) { return (left -= std::invoke(weightOf, entry)) < 0; });
        return size_t(drawn - list.begin());
    }
    template <class T> static void Shuffle(std::vector<T>& list) {
        for (size_t n = list.size(); n > 1; n--)
            std::swap(list[size_t(Random::Default().Next(0, int(n)))], list[n - 1]);
    }
};
