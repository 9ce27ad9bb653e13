#pragma once
#include <string>
#include <string_view>

namespace Gzip {

std::string Pack(std::string_view bytes);
/// Throws std::runtime_error when it is no whole gzip, or unpacks to more than `most` bytes.
std::string Unpack(std::string_view packed, size_t most = 64 << 20);

}  // namespace Gzip
