#pragma once
#include <string>
#include <string_view>

namespace Base64 {

std::string Encode(std::string_view bytes);
/// The form for addresses and tokens: "-" and "_", and no padding.
std::string EncodeForUrl(std::string_view bytes);
/// Of either form. Throws std::runtime_error when it is neither.
std::string Decode(std::string text);

}  // namespace Base64
