#pragma once
#include "engine/base/OrderedMap.h"
#include "engine/render/Locator.h"

/// The locators of a figure or a scene, by their tags.
class LocatorSet : public Component {
    OBJECT(LocatorSet, Component)
public:
    /// Forgets what it knew, and takes the active locators on and below its own object, or those of all loaded scenes.
    void Init(bool childrenOnly);
    /// One without a tag is passed over.
    void RegisterLocator(Locator* locator);

    /// In the order in which they came. Throws a std::out_of_range for a tag that none has.
    const std::vector<Ref<Locator>>& operator[](const std::string& tag) const;
    bool TryGetLocator(const std::string& tag, Locator*& locator) const;
    /// The same one for the same seed.
    bool TryGetRandomLocator(const std::string& tag, int seed, Locator*& locator) const;

private:
    OrderedMap<std::string, std::vector<Ref<Locator>>> _locatorLookup;
};
