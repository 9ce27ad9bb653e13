/*
 * Keeps one record for each key and notes its first release; each further release is logged and
 * stored beside that record.
 */
#include "debug/ScopeDebugger.h"
#include "engine/device/Debugger.h"

std::string ScopeDebugger::StackTrace() const { return CollectStackTraces ? Debugger::StackTrace() : ""; }

void ScopeDebugger::RegisterReference(std::weak_ptr<const void> list, uint32_t key) {
    _references.try_emplace(key, DebugData{std::move(list), key, StackTrace()});
}

void ScopeDebugger::DeregisterReference(uint32_t key) {
    // A key that was not registered gets a record here, so its second release is reported too.
    DebugData& stored = _references.try_emplace(key, DebugData{.ID = key}).first->second;
    if (_allReleasedIDs.insert(key).second) {
        stored.DisposeStackTrace = StackTrace();
        return;
    }
    Log::Error("FilterableScope with ID {0} was Disposed more than once!", int64_t(key));
    _duplicateScopes.push_back({.ID = key, .DisposeStackTrace = StackTrace()});
    _duplicateScopes.push_back(stored);
}

std::vector<ScopeDebugger::DebugData> ScopeDebugger::Errors() const {
    std::vector<DebugData> errors = _duplicateScopes;
    // Must be stable: equal ids keep their order, so each surplus release stays ahead of its first
    // one.
    std::ranges::stable_sort(errors, std::greater(), &DebugData::ID);
    return errors;
}
