#pragma once
#include "engine/base/Fields.h"

struct Mod;

/// Stones that are being sold, as long as it lives. Until the server has answered they aren't listed, and nothing else is done
/// with them.
class ModSale {
public:
    explicit ModSale(std::vector<Shared<Mod>> mods);
    ~ModSale();
    ModSale(const ModSale&) = delete;
    ModSale& operator=(const ModSale&) = delete;

    static bool Holds(const Mod& mod);
    static bool IsUnderWay();

private:
    std::vector<Shared<Mod>> _mods;
};
