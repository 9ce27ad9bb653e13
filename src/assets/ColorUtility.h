#pragma once
#include "engine/base/Color.h"

/// Colours as shaders take them.
namespace ColorUtility {

/// Every channel within 0 and 1.
Color ClampLDR(const Color& color);
inline Vec4 ToVector4(const Color& color) { return ClampLDR(color).ToVec4(); }
/// In one number: 6 bits a channel.
float EncodeRGBAToSingle(const Color& color);
/// 8 bits a channel.
float EncodeRGBToSingle(const Color& color);

}  // namespace ColorUtility
