#pragma once
#include <vector>

struct CostData;

/// A list of prices, be it a part of one record or a record of its own.
struct ICostCollection {
    virtual const std::vector<CostData>& Costs() const = 0;

protected:
    ~ICostCollection() = default;
};
