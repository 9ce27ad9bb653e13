#include "engine/scene/Element.h"
#include "engine/scene/Pattern.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <set>

const std::string* FindIn(const Attributes& attributes, std::string_view name) {
    for (auto& [known, value] : attributes)
        if (known == name)
            return &value;
    return nullptr;
}

void SetIn(Attributes& attributes, std::string_view name, std::string value) {
    for (auto& [known, old] : attributes)
        if (known == name) {
            old = std::move(value);
            return;
        }
    attributes.emplace_back(name, std::move(value));
}

std::string_view Element::Get(std::string_view attribute, std::string_view otherwise) const {
    const std::string* found = Find(attribute);
    return found ? std::string_view(*found) : otherwise;
}

void Element::Fail(const std::string& message) const { throw TemplateError(File + ":" + std::to_string(Line) + ": " + message); }

float NumberOf(std::string_view text, const Element& where) {
    float number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !IsTemplateNumber(number))
        where.Fail("\"" + std::string(text) + "\" is not a number up to a million");
    return number;
}

namespace Templates {

struct Source {
    std::string path;
    pugi::xml_document document;
    std::set<std::string, std::less<>> places;
    std::vector<ptrdiff_t> lineEnds;

    int LineOf(ptrdiff_t offset) const { return 1 + int(std::ranges::lower_bound(lineEnds, offset) - lineEnds.begin()); }
    [[noreturn]] void Fail(ptrdiff_t offset, const std::string& message) const {
        throw TemplateError(path + ":" + std::to_string(LineOf(offset)) + ": " + message);
    }
};

static std::map<std::string, std::unique_ptr<Source>, std::less<>> Known;

static std::string_view NameOf(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    return path.substr(0, path.find('.'));
}

void Add(std::string_view path, std::string text) {
    auto source = std::make_unique<Source>();
    source->path = path;
    for (size_t at = 0; (at = text.find('\n', at)) != std::string::npos; at++)
        source->lineEnds.push_back(ptrdiff_t(at));
    auto result = source->document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata_single);
    if (!result)
        source->Fail(result.offset, result.description());
    for (size_t at = 0; (at = text.find('{', at)) != std::string::npos; at++)
        source->places.insert(text.substr(at + 1, text.find_first_of("}|", at) - at - 1));
    if (!Known.insert_or_assign(std::string(NameOf(path)), std::move(source)).second)
        ForgetPatterns();  // it may be part of any
}

bool Contains(std::string_view name) { return Known.find(name) != Known.end(); }

std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (auto& [name, source] : Known)
        names.push_back(name);
    return names;
}

void Clear() {
    Known.clear();
    ForgetPatterns();
}

class Expansion {
public:
    /// `given`: the attributes where the template is used; `slot`: the children there. Nothing, where a place stays empty.
    bool Expand(const Source& source, std::string_view ownName, pugi::xml_node node, const Attributes& given,
                const std::vector<Element>* slot, Element& out) {
        const int DEEPEST = 100, MOST = 100000;
        if (++_depth > DEEPEST || ++_count > MOST)
            source.Fail(node.offset_debug(), "<" + std::string(node.name()) + "> uses itself without end");
        bool complete = Fill(source, ownName, node, given, slot, out);
        _depth--;
        return complete;
    }

private:
    bool Fill(const Source& source, std::string_view ownName, pugi::xml_node node, const Attributes& given,
              const std::vector<Element>* slot, Element& out) {
        Attributes own;
        for (pugi::xml_attribute attribute : node.attributes()) {
            if (node.attribute(attribute.name()) != attribute)
                source.Fail(node.offset_debug(), std::string(attribute.name()) + " is written twice");
            std::string value = attribute.value();
            if (!FillPlaces(source, node, value, given))
                return false;
            const bool clearsField = *attribute.value() == 0 && *attribute.name() == '_';
            if (!value.empty() || clearsField)
                own.emplace_back(attribute.name(), std::move(value));
        }
        std::vector<Element> children;
        for (pugi::xml_node child : node.children()) {
            if (child.type() == pugi::node_pcdata &&
                std::string_view(child.value()).find_first_not_of(" \n\t\r") != std::string_view::npos)
                source.Fail(child.offset_debug(), "text belongs into an attribute");
            if (child.type() != pugi::node_element)
                continue;
            if (std::string_view(child.name()) == "slot") {
                if (slot)
                    children.insert(children.end(), slot->begin(), slot->end());
                continue;
            }
            if (Element made; Expand(source, ownName, child, given, slot, made))
                children.push_back(std::move(made));
        }

        std::string_view tag = node.name();
        auto used = Known.find(tag);
        if (used != Known.end() && tag != ownName) {
            const Source& other = *used->second;
            if (!Expand(other, tag, other.document.document_element(), own, &children, out))
                return false;
            for (auto& [name, value] : own)
                if (!other.places.count(name))
                    out.Set(name, value);
            out.Names.emplace_back(tag);
            out.File = source.path;
            out.Line = source.LineOf(node.offset_debug());
            return true;
        }
        out.Tag = tag;
        out.Names = {out.Tag};
        out.Attributes = std::move(own);
        out.Children = std::move(children);
        out.File = source.path;
        out.Line = source.LineOf(node.offset_debug());
        return true;
    }

    static bool FillPlaces(const Source& source, pugi::xml_node node, std::string& value, const Attributes& given) {
        for (size_t open = 0; (open = value.find('{', open)) != std::string::npos;) {
            size_t close = value.find('}', open);
            if (close == std::string::npos)
                source.Fail(node.offset_debug(), "a place in \"" + value + "\" has no end");
            std::string place = value.substr(open + 1, close - open - 1);
            size_t bar = place.find('|');
            std::string_view name = std::string_view(place).substr(0, bar);
            auto filled = std::find_if(given.begin(), given.end(), [&](auto& attribute) { return attribute.first == name; });
            if (filled == given.end() && bar == std::string::npos)
                return false;
            std::string with = filled != given.end() ? filled->second : place.substr(bar + 1);
            value.replace(open, close - open + 1, with);
            open += with.size();
        }
        return true;
    }

    int _depth = 0, _count = 0;
};

Element Expand(std::string_view name, const Attributes& attributes) {
    auto found = Known.find(name);
    if (found == Known.end())
        throw TemplateError("there is no template " + std::string(name));
    const Source& source = *found->second;
    Element out;
    if (!Expansion().Expand(source, name, source.document.document_element(), attributes, nullptr, out))
        source.Fail(0, "the template needs more attributes");
    for (auto& [attribute, value] : attributes)
        if (!source.places.count(attribute))
            out.Set(attribute, value);
    out.Names.emplace_back(name);
    return out;
}

}  // namespace Templates
