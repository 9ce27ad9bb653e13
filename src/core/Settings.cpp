#include "core/Settings.h"
#include "engine/content/Content.h"
#include <pugixml.hpp>

namespace Settings {

static std::string Get(const char* name) {
    std::string text = Content::Read("settings.xml");
    pugi::xml_document document;
    if (auto result = document.load_buffer(text.data(), text.size()); !result)
        throw ContentError(std::string("settings.xml: ") + result.description());
    return document.document_element().attribute(name).value();
}

std::string CommunityLink() { return Get("communityLink"); }
std::string AppleAppId() { return Get("appleAppId"); }
std::string AndroidPackageId() { return Get("androidPackageId"); }

}
