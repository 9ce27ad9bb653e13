#pragma once

/// The records that a walk is inside of. Records may lead back to one another, and a walk must not follow them round.
struct WalkedPath {
    const void* Record = nullptr;
    const WalkedPath* Before = nullptr;

    bool Contains(const void* record) const { return Record == record || (Before && Before->Contains(record)); }
    /// Good as long as this one is.
    WalkedPath Then(const void* record) const { return {record, this}; }
};
