#pragma once
#include "engine/base/Fields.h"

/// What the shop shows as a tab.
struct IStoreData {
    virtual ~IStoreData() = default;
    virtual const std::string& DisplayName() const = 0;
    virtual const std::string& DescriptionText() const = 0;
    virtual const Color& BackgroundColor() const = 0;
    virtual int SortOrder() const = 0;
};
