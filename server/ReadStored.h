#pragma once
#include "engine/base/Json.h"
#include "engine/base/Log.h"

/// A record as the server keeps it. Nothing for a damaged one, which is logged: it must keep nobody out but whoever it belongs
/// to.
template <class T> std::shared_ptr<T> ReadStored(const std::string& name, std::string_view text) {
    auto record = std::make_shared<T>();
    try {
        ReadOwnJson(*typeOf<T>, record.get(), text);
        return record;
    } catch (const JsonError& error) {
        Log::Error("{0} is damaged: {1}", name, error.what());
        return nullptr;
    }
}
