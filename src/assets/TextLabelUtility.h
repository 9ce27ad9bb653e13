#pragma once
#include "engine/canvas/Text.h"

namespace TextLabelUtility {

/// Its whole text. One so short takes no memory from the heap.
inline void SetChar(Text& text, char c) { text.SetPlainText(std::string(1, c)); }

}  // namespace TextLabelUtility
