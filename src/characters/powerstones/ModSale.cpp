/*
 * Keeps a list of all living ModSale objects. The constructor adds the object and the destructor
 * removes it, so the static questions cover every sale still running.
 */
#include "characters/powerstones/ModSale.h"
#include "model/characters/Mod.h"

static std::vector<const ModSale*> Sales;

ModSale::ModSale(std::vector<Shared<Mod>> mods)
    : _mods(std::move(mods)) {
    Sales.push_back(this);
}

ModSale::~ModSale() { std::erase(Sales, this); }

bool ModSale::Holds(const Mod& mod) {
    return std::ranges::any_of(Sales,
                               [&](const ModSale* sale) { return std::ranges::count(sale->_mods, mod.ModId, &Mod::ModId); });
}

bool ModSale::IsUnderWay() { return !Sales.empty(); }
