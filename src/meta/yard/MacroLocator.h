#pragma once
#include "engine/render/Locator.h"
#include "model/data/Dictionaries.h"

/// A spot of the home where there is something to do.
class MacroLocator : public Locator {
    OBJECT(MacroLocator, Locator)
public:
    StringIntDictionary LocationEmotes;  // by weight
    bool AllowOtherEmotes = true;        // those that a character brings along
};
