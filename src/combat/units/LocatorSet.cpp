#include "combat/units/LocatorSet.h"
#include "engine/scene/Scene.h"
#include "model/data/ListUtility.h"

FIELDS(LocatorSet)

void LocatorSet::Init(bool childrenOnly) {
    _locatorLookup.clear();
    auto registerBelow = [this](const Object& root) {
        for (Locator* locator : root.GetAllInChildren<Locator>())
            RegisterLocator(locator);
    };
    if (childrenOnly)
        return registerBelow(Owner());
    for (const Scene* scene : Scenes::Loaded())
        for (const Object* root : scene->Roots())
            registerBelow(*root);
}

void LocatorSet::RegisterLocator(Locator* locator) {
    if (!locator->Tag().empty())
        _locatorLookup[locator->Tag()].emplace_back(locator);
}

const std::vector<Ref<Locator>>& LocatorSet::operator[](const std::string& tag) const {
    if (auto* locators = _locatorLookup.Find(tag))
        return *locators;
    throw std::out_of_range("there is no locator \"" + tag + "\" in " + Path());
}

bool LocatorSet::TryGetLocator(const std::string& tag, Locator*& locator) const {
    auto* locators = _locatorLookup.Find(tag);
    locator = locators ? locators->front().Get() : nullptr;
    return locator != nullptr;
}

bool LocatorSet::TryGetRandomLocator(const std::string& tag, int seed, Locator*& locator) const {
    auto* locators = _locatorLookup.Find(tag);
    Random random(seed);
    locator = locators ? ListUtility::TakeRandom(*locators, random).Get() : nullptr;
    return locator != nullptr;
}
