#pragma once
#include "engine/canvas/Text.h"

/// One line, which ends in dots where it has no room.
class DottedText : public Text {
    OBJECT(DottedText, Text)
protected:
    void PaintContent(Painter& painter) override;

private:
    std::vector<TextStretch> Kept(size_t signs) const;
};
