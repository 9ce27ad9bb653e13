#pragma once
#include "model/data/Records.h"

/// What `Make` works out from the static data: when first asked for, and anew once that is replaced.
/// Each thread has its own, since a server beside a client has other records.
template <auto Make> const auto& StaticDataIndex() {
    thread_local decltype(Make()) index;
    thread_local uint64_t madeFrom = 0;
    if (uint64_t version = Records().Version(); version != madeFrom) {
        index = Make();
        madeFrom = version;
    }
    return index;
}
