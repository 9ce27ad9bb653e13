#pragma once
#include "engine/base/Common.h"
#include <unordered_set>

/// Finds a borrowed list that is given back twice, for whoever registers his lists while he hunts such a fault.
class ScopeDebugger {
public:
    struct DebugData {
        std::weak_ptr<const void> Reference;
        uint32_t ID = 0;
        std::string CtorStackTrace, DisposeStackTrace;
    };

    bool CollectStackTraces = false;

    static uint32_t GetID() { return _nextId++; }
    /// Of two with one key, the first stays.
    void RegisterReference(std::weak_ptr<const void> list, uint32_t key);
    void DeregisterReference(uint32_t key);
    /// Each giving back too many, followed by the first one; the highest id first.
    std::vector<DebugData> Errors() const;

private:
    std::string StackTrace() const;

    static inline uint32_t _nextId = 0;
    std::unordered_map<uint32_t, DebugData> _references;
    std::vector<DebugData> _duplicateScopes;
    std::unordered_set<uint32_t> _allReleasedIDs;
};
