/*
 * Builds a tree of groups from XML and answers for their volumes. The groups lie in one flat list
 * and know their parents by pointer, so a lookup runs through the list and Gain climbs from a
 * group to the root. Once parsed, nothing but the decibels changes; they are atomic, so setting
 * them needs no lock against the device's thread.
 */
#include "engine/audio/AudioMixer.h"
#include "engine/content/Content.h"
#include <pugixml.hpp>

static constexpr float SILENCE = -80, LOUDEST = 20;

// Adding decibels multiplies the factors: -6 inside -14 gives -20, which is 0.1. One group at
// SILENCE makes it exactly 0, where the power would leave a faint rest. The limits are those of a
// single group, not of the sum.
float AudioGroup::Gain() const {
    float decibels = 0;
    for (const AudioGroup* group = this; group; group = group->_parent) {
        if (group->_decibels <= SILENCE)
            return 0;
        decibels += group->_decibels;
    }
    return std::pow(10.0f, decibels / 20);
}

std::shared_ptr<AudioMixer> AudioMixer::Parse(AssetFile file) {
    const std::string& text = file.Bytes;
    auto fail = [&](const std::string& message, ptrdiff_t place) {
        auto line = 1 + std::count(text.begin(), text.begin() + std::clamp<ptrdiff_t>(place, 0, std::ssize(text)), '\n');
        throw std::runtime_error(file.Path + ":" + std::to_string(line) + ": " + message);
    };
    pugi::xml_document document;
    if (pugi::xml_parse_result result = document.load_buffer(text.data(), text.size()); !result)
        fail(result.description(), result.offset);

    auto mixer = std::make_shared<AudioMixer>();
    // Nodes whose children are still to be read, each with its group. The document itself has
    // none, so the outermost groups get no parent.
    std::vector<std::pair<pugi::xml_node, AudioGroup*>> open = {{document, nullptr}};
    while (!open.empty()) {
        // Copied out before it is popped, since the loop below adds to the same vector.
        auto [node, parent] = open.back();
        open.pop_back();
        for (pugi::xml_node element : node.children()) {
            if (std::string_view(element.name()) != "Group")
                fail("only groups stand in a mixer, no " + std::string(element.name()), element.offset_debug());
            // A deque doesn't move its elements as it grows, which the pointers to parents depend
            // on.
            AudioGroup& group = mixer->_groups.emplace_back();
            group._mixer = mixer.get();
            group._parent = parent;
            for (pugi::xml_attribute attribute : element.attributes()) {
                std::string_view key = attribute.name();
                if (key == "name")
                    group._name = attribute.value();
                else if (key == "volume")
                    group._parameter = attribute.value();
                else if (key == "decibels")
                    group._decibels = std::clamp(attribute.as_float(), SILENCE, LOUDEST);
                else
                    fail("a group has no " + std::string(key), element.offset_debug());
            }
            // Names are compared across the whole mixer, not just among siblings, because the
            // lookups below take the first match. Groups without a "volume" don't clash with each
            // other.
            auto isSame = [&](const AudioGroup& other) {
                return &other != &group &&
                       (other._name == group._name || (other._parameter == group._parameter && !group._parameter.empty()));
            };
            if (group._name.empty() || std::any_of(mixer->_groups.begin(), mixer->_groups.end(), isSame))
                fail("a group needs a name and a volume of its own", element.offset_debug());
            open.emplace_back(element, &group);
        }
    }
    return mixer;
}

// The pointer shares ownership of the mixer but points to the group, so holding a group keeps its
// parents too.
std::shared_ptr<AudioGroup> AudioMixer::Group(const std::shared_ptr<AudioMixer>& mixer, const std::string& name) {
    for (AudioGroup& group : mixer->_groups)
        if (group._name == name)
            return {mixer, &group};
    return nullptr;
}

// An empty parameter finds nothing, or it would hit the first group that has no "volume". Values
// are clamped: after -100, Volume answers -80.
bool AudioMixer::SetVolume(std::string_view parameter, float decibels) {
    for (AudioGroup& group : _groups)
        if (group._parameter == parameter && !parameter.empty()) {
            group._decibels = std::clamp(decibels, SILENCE, LOUDEST);
            return true;
        }
    return false;
}

std::optional<float> AudioMixer::Volume(std::string_view parameter) const {
    for (const AudioGroup& group : _groups)
        if (group._parameter == parameter && !parameter.empty())
            return group._decibels;
    return std::nullopt;
}
