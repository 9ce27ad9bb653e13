#pragma once
#include "engine/canvas/TextLinks.h"

/// Opens the links in the text on its object: the game's own pages by their names, and any other address.
class OpenHyperlinks : public TextLinks {
    OBJECT(OpenHyperlinks, TextLinks)
protected:
    void OnCreated() override;

private:
    static void Follow(const std::string& link);
};
