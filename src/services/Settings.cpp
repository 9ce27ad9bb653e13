/*
 * Reads one attribute of the root element at each call and keeps nothing between calls. The file
 * that GAME_SETTINGS names is asked first, the content's settings.xml after it.
 */
#include "services/Settings.h"
#include "engine/content/Content.h"
#include <cstdlib>
#include <pugixml.hpp>

namespace Settings {

// A file that can't be read or parsed throws, the one from the environment too, instead of giving
// way to the content. A missing attribute gives an empty text.
static std::string Find(const pugi::xml_document& document, const pugi::xml_parse_result& result, const char* name,
                        const std::string& file) {
    if (!result)
        throw ContentError(file + ": " + result.description());
    return document.document_element().attribute(name).value();
}

std::string Get(const char* name) {
    pugi::xml_document document;
    // An empty value counts as not set, so this file needs to hold only what differs.
    if (const char* file = std::getenv("GAME_SETTINGS"))
        if (std::string own = Find(document, document.load_file(file), name, file); !own.empty())
            return own;
    std::string text = Content::Read("settings.xml");
    return Find(document, document.load_buffer(text.data(), text.size()), name, "settings.xml");
}

std::string CommunityLink() { return Get("communityLink"); }
std::string AppleAppId() { return Get("appleAppId"); }
std::string AndroidPackageId() { return Get("androidPackageId"); }

}  // namespace Settings
