#pragma once
#include <string>

/// What whoever publishes the game decides: addresses and ids, from `settings.xml` in the content. What a file of the same form
/// says that GAME_SETTINGS names comes first: keys, which belong into no content, and servers to try things out on.
namespace Settings {

std::string Get(const char* name);

std::string CommunityLink();
std::string AppleAppId();
std::string AndroidPackageId();

}  // namespace Settings
