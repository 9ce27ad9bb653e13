#pragma once
#include "engine/base/ObjectPool.h"
#include "model/data/ListUtility.h"

/// A question to a list, asked many times a frame: works on a borrowed copy, which goes back at the end of the chain. What
/// filters, orders or takes uses its scope up. A comparison answers below 0 when its first item goes first.
template <class T> class FilterableScope {
public:
    FilterableScope()
        : _values(ListPool<T>::Retrieve()) {}
    FilterableScope(const std::vector<T>& values)
        : _values(ListPool<T>::Retrieve(values)) {}
    explicit FilterableScope(ListPool<T>::List prePooled)
        : _values(std::move(prePooled)) {}
    FilterableScope Clone() const { return FilterableScope(*_values); }

    const std::vector<T>& Values() const { return *_values; }
    auto begin() const { return _values->cbegin(); }
    auto end() const { return _values->cend(); }
    const T& operator[](int index) const { return _values->at(size_t(index)); }
    int Count() const { return int(_values->size()); }
    bool Any() const { return !_values->empty(); }
    bool Contains(const T& item) const { return std::find(begin(), end(), item) != end(); }

    template <class Predicate> [[nodiscard]] FilterableScope Filter(Predicate keeps) && {
        std::erase_if(*_values, [&](const T& item) { return !std::invoke(keeps, item); });
        return std::move(*this);
    }
    /// Equal items keep their order. The lists are short, and inserting bears a comparison that contradicts itself.
    template <class Comparison> [[nodiscard]] FilterableScope OrderBy(Comparison compare) && {
        std::vector<T>& values = *_values;
        for (size_t next = 1; next < values.size(); next++)
            for (size_t at = next; at > 0 && compare(values[at - 1], values[at]) > 0; at--)
                std::swap(values[at - 1], values[at]);
        return std::move(*this);
    }
    template <class Comparison> [[nodiscard]] FilterableScope OrderByDescending(Comparison compare) && {
        FilterableScope ordered = std::move(*this).OrderBy(compare);
        std::ranges::reverse(*ordered._values);
        return ordered;
    }
    /// With `fillWithDupes` too few are repeated from the start; none stay none.
    [[nodiscard]] FilterableScope Take(int n, bool fillWithDupes = false) && {
        const int count = Count();
        for (int i = count; fillWithDupes && count > 0 && i < n; i++)
            _values->push_back(T((*this)[i % count]));
        return std::move(*this).CutTo(n);
    }
    /// By `Random::Default()`.
    [[nodiscard]] FilterableScope TakeRandom(int n, bool fillWithDupes = false) && {
        const int count = Count();
        if (count <= n && !fillWithDupes)
            return std::move(*this);
        ListUtility::Shuffle(*_values);
        while (count > 0 && Count() < n)
            _values->push_back(T((*this)[Random::Default().Next(0, count)]));
        return std::move(*this).CutTo(n);
    }
    void Remove(const T& item) {
        if (auto found = std::find(begin(), end(), item); found != end())
            _values->erase(found);
    }

    T First() const { return (*this)[0]; }
    T FirstOrDefault() const { return Any() ? First() : T(); }
    template <class Condition> T FirstOrDefault(Condition holds) const {
        auto found = std::ranges::find_if(*_values, holds);
        return found == _values->end() ? T() : *found;
    }
    /// The one that ordering would put first.
    template <class Comparison> T Best(Comparison compare) const {
        T best = FirstOrDefault();
        for (int i = 1; i < Count(); i++)
            if (compare(best, (*this)[i]) > 0)
                best = (*this)[i];
        return best;
    }

private:
    FilterableScope CutTo(int n) && {
        _values->resize(size_t(std::clamp(n, 0, Count())));
        return std::move(*this);
    }

    ListPool<T>::List _values;
};

/// -1, 0 or 1, for the comparisons of scopes.
template <class T> int Compare(T a, T b) { return (a > b) - (a < b); }
