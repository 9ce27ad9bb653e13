#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Pointer.h"

/// Lets the links in the text on its object be tapped. What a link means is up to the listener.
class TextLinks : public Component, public PointerTarget {
    OBJECT(TextLinks, Component)
public:
    Event<std::string> OnLinkClicked;

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnCreated() override;
};
