#pragma once
#include "engine/render/Picture.h"

/// Several pictures in one.
namespace Sheet {

inline constexpr int GAP = 6;  // between them

Picture Blank(int width, int height);
void Paste(Picture& sheet, const Picture& part, int left, int top);

}  // namespace Sheet
