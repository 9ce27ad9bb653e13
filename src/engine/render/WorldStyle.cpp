#include "engine/render/WorldStyle.h"
#include "engine/render/Numbers.h"
#include <algorithm>
#include <pugixml.hpp>

uint64_t HashOf(std::string_view text, uint64_t seed) {
    uint64_t hash = seed ^ 0xCBF29CE484222325ull;
    for (char c : text)
        hash = (hash ^ uint8_t(c)) * 0x100000001B3ull;
    return (hash ^ 0xFF) * 0x100000001B3ull;  // so that two texts differ from one that holds both
}

uint64_t HashOf(const Element& element, uint64_t seed) {
    seed = HashOf(element.Tag, seed);
    for (auto& [name, value] : element.Attributes)
        seed = HashOf(value, HashOf(name, seed));
    for (const Element& child : element.Children)
        seed = HashOf(child, seed);
    return HashOf("", seed);
}

WorldStyle& WorldStyle::Current() {
    static WorldStyle style;
    return style;
}

/// As it stands, without templates.
static Element ReadElement(pugi::xml_node node, std::string_view path, std::string_view text) {
    Element element;
    element.Tag = node.name();
    element.File = path;
    element.Line = 1 + int(std::count(text.begin(), text.begin() + node.offset_debug(), '\n'));
    for (pugi::xml_attribute attribute : node.attributes())
        element.Attributes.emplace_back(attribute.name(), attribute.value());
    for (pugi::xml_node child : node.children())
        if (child.type() == pugi::node_element)
            element.Children.push_back(ReadElement(child, path, text));
    return element;
}

Element ReadPlainXml(std::string_view path, std::string_view text) {
    pugi::xml_document document;
    if (auto result = document.load_buffer(text.data(), text.size()); !result) {
        Element place;
        place.File = path;
        place.Line = 1 + int(std::count(text.begin(),
                                        text.begin() + std::clamp<ptrdiff_t>(result.offset, 0, ptrdiff_t(text.size())), '\n'));
        place.Fail(result.description());
    }
    return ReadElement(document.document_element(), path, text);
}

void WorldStyle::Read(std::string_view path, std::string_view text) {
    Element root = ReadPlainXml(path, text);
    for (const Element& child : root.Children)
        if (child.Tag == "clip")
            _clips[std::string(child.Get("name"))] = Clip::Read(child);
    if (root.Tag == "styles")
        std::erase_if(root.Children, [](const Element& child) { return child.Tag != "colors"; });
    if (root.Tag == "styles" || root.Tag == "forms") {
        ReadForms(root);
        NoteVersions(root);
    } else if (root.Tag == "rig") {
        _rig.Read(root);
        _rigVersion = HashOf(root, 0);
    } else
        root.Fail("<" + root.Tag + "> says nothing about the world");
}

void WorldStyle::NoteVersions(const Element& forms) {
    for (const Element& child : forms.Children)
        if (child.Tag != "colors")
            _formVersions[std::string(child.Get("name"))] = HashOf(child, 0);
        else
            for (auto& [name, color] : child.Attributes)
                _colorVersions[name] = HashOf(color, 0);
}

uint64_t WorldStyle::VersionFor(const Element& element) const {
    uint64_t version = element.Find("rig") ? _rigVersion : 0;
    auto add = [&](uint64_t part) { version = (version ^ part) * 0x100000001B3ull; };
    for (auto& [name, value] : element.Attributes) {
        if (std::ranges::none_of(value, [](char sign) { return sign >= 'A'; }))  // numbers alone
            continue;
        const auto& known = name == "form" ? _formVersions : _colorVersions;
        for (std::string_view word : Words(value))
            if (auto found = known.find(word.substr(0, word.find('/'))); found != known.end())
                add(found->second);
    }
    for (const Element& child : element.Children)
        add(VersionFor(child));
    return version;
}

void WorldStyle::ReadColors(const Element& colors) {
    for (auto& [name, value] : colors.Attributes) {
        Color color;
        if (!Color::Parse(value, color))
            colors.Fail(name + "=\"" + value + "\" should be a colour such as #F0A030");
        _colors[name] = color;
    }
}

void WorldStyle::ReadForms(const Element& forms) {
    for (const Element& child : forms.Children) {
        if (child.Tag == "colors")
            ReadColors(child);
        else if (child.Tag == "Form") {
            Form form = Form::Read(child);
            _forms[form.Name] = std::move(form);
        } else
            child.Fail("there are only colours and forms here, no <" + child.Tag + ">");
    }
}

const Form* WorldStyle::FindForm(std::string_view name) const {
    auto found = _forms.find(name);
    return found == _forms.end() ? nullptr : &found->second;
}

const Clip& WorldStyle::ClipOf(std::string_view name, const Element& where) const {
    auto found = _clips.find(name);
    if (found == _clips.end())
        where.Fail("there is no clip \"" + std::string(name) + "\"");
    return found->second;
}

bool WorldStyle::FindColor(std::string_view text, Color& color) const {
    float alpha = 1;
    if (size_t slash = text.find('/'); slash != std::string_view::npos) {
        Numbers percent;
        if (!Numbers::Parse(text.substr(slash + 1), percent) || percent.Count != 1)
            return false;
        alpha = std::clamp(percent[0] / 100, 0.f, 1.f);
        text = text.substr(0, slash);
    }
    if (auto found = _colors.find(text); found != _colors.end())
        color = found->second;
    else if (!Color::Parse(text, color))
        return false;
    color.a *= alpha;
    return true;
}
