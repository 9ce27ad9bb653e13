/*
 * Lays pictures of four bytes a pixel onto a larger, opaque black one.
 */
#include "Sheet.h"
#include <algorithm>

Picture Sheet::Blank(int width, int height) {
    Picture sheet{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    for (size_t alpha = 3; alpha < sheet.Pixels.size(); alpha += 4)
        sheet.Pixels[alpha] = 255;
    return sheet;
}

// Copies row by row without clipping, so the part must lie wholly inside the sheet.
void Sheet::Paste(Picture& sheet, const Picture& part, int left, int top) {
    for (int y = 0; y < part.Height; y++)
        std::copy_n(part.At(0, y), part.Width * 4, &sheet.Pixels[size_t((top + y) * sheet.Width + left) * 4]);
}
