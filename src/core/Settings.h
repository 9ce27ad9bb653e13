#pragma once
#include <string>

/// What whoever publishes the game decides: addresses and ids, from `settings.xml` in the content.
namespace Settings {

std::string CommunityLink();
std::string AppleAppId();
std::string AndroidPackageId();

}
