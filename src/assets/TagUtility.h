#pragma once
#include <algorithm>
#include <string>
#include <string_view>

/// Tags are the same whatever the case of their letters.
namespace TagUtility {

bool MatchTag(std::string_view tag1, std::string_view tag2);
/// The one spelling under which it is kept.
std::string Lowered(std::string_view tag);

template <class Tags> bool ContainsTag(const Tags& tags, std::string_view tag) {
    return std::any_of(tags.begin(), tags.end(), [&](const std::string& one) { return MatchTag(one, tag); });
}
/// Whether some tag is in both lists.
template <class Tags, class OtherTags> bool ContainsAnyTag(const Tags& tags, const OtherTags& otherTags) {
    return std::any_of(otherTags.begin(), otherTags.end(), [&](const std::string& tag) { return ContainsTag(tags, tag); });
}

}  // namespace TagUtility
