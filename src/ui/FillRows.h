#pragma once
#include "engine/scene/Object.h"

/// One more copy of the list's first row.
template <class Row> Ref<Row> AddRow(std::vector<Ref<Row>>& rows) {
    const Object& first = rows.at(0)->Owner();
    return rows.emplace_back(first.Clone(first.Parent())->template Get<Row>());
}

/// Shows each item in a row of its own. `rows` holds the template's first row, which is copied as often as needed; those left
/// over are switched off. `show(row, item)` runs again at each filling, so let it use signals, which take a listener once, or the
/// row's own.
template <class Row, class Items, class Show> void FillRows(std::vector<Ref<Row>>& rows, const Items& items, Show show) {
    size_t count = 0;
    for (const auto& item : items) {
        if (count == rows.size())
            AddRow(rows);
        Ref<Row> row = rows[count++];
        row->SetActive(true);
        show(*row, item);
    }
    for (; count < rows.size(); count++)
        rows[count]->SetActive(false);
}
