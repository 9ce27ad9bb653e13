#pragma once
#include <algorithm>
#include <vector>

/// The page that lies so many further on. After the last comes the first.
template <class Pages, class Page> auto PageFrom(const Pages& pages, const Page* current, int direction) {
    const int count = int(std::ranges::distance(pages)), at = int(std::ranges::find(pages, current) - std::ranges::begin(pages));
    return *(std::ranges::begin(pages) + ((at == count ? 0 : at) + direction + count) % count);
}
