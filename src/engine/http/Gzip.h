#pragma once
#include <string>
#include <string_view>

namespace Gzip {

/// The comment stands in the header, where no reader of the content sees it.
std::string Pack(std::string_view bytes, std::string comment = {});
/// Throws std::runtime_error when it is no whole gzip, or unpacks to more than `most` bytes.
std::string Unpack(std::string_view packed, size_t most = 64 << 20);
/// Empty when there is none, or a longer one than anybody packs.
std::string CommentOf(std::string_view packed);

}  // namespace Gzip
