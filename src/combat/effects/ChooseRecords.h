#pragma once
#include "engine/base/ObjectPool.h"
#include "model/battle/RandomManager.h"
#include "model/data/ListBehaviour.h"
#include "services/ServiceLocator.h"

/// What an effect uses of a list of references: all records that there are, or the one that is drawn.
template <class List> auto ChooseRecords(const List& references) {
    auto chosen = ListPool<const std::remove_pointer_t<decltype(references.list[0].Data())>*>::Retrieve();
    std::span entries(references.list);
    if (references.ListBehavior == ListBehaviour::RandomSelect && !entries.empty())
        entries =
            entries.subspan(size_t(ServiceLocator::Get<RandomManager>()->Next(RandomType::Combat, 0, int(entries.size()))), 1);
    for (const auto& reference : entries)
        if (auto* record = reference.Data())
            chosen->push_back(record);
    return chosen;
}
