#pragma once
#include "engine/canvas/Widget.h"

/// Fills a picture, or a bar, between two shares of it: round bars begin where their frame ends.
class ImageFillHelper : public Component {
    OBJECT(ImageFillHelper, Component)
public:
    float Fill() const { return _fill; }
    void SetFill(float fill);
    Vec2 RemapRange() const { return _remapRange; }
    void SetRemapRange(Vec2 range) { _remapRange = range; }

private:
    Optional<Widget> _image;  // its own object's when there is none
    float _fill = 0;
    Vec2 _remapRange{0, 1};
};
