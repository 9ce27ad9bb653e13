#include "engine/canvas/StyleSheet.h"
#include <algorithm>
#include <pugixml.hpp>

static const char* const STATES[] = {"highlighted", "pressed", "selected", "disabled"};
static const char* const FRAME_PARTS[] = {"shape", "fill", "edge", "line", "shade", "gloss", "studs", "shadow", "glow", "grain"};

static void SetAll(Attributes& attributes, const Attributes& others) {
    for (auto& [name, value] : others)
        SetIn(attributes, name, value);
}

const Attributes* StyleSheet::Rule(const std::string& key) const {
    auto found = _rules.find(key);
    return found == _rules.end() ? nullptr : &found->second;
}

static std::vector<std::string_view> WordsOf(const Attributes& attributes, std::string_view name) {
    const std::string* value = FindIn(attributes, name);
    return value ? Words(*value) : std::vector<std::string_view>();
}

static TextType ReadType(const Attributes& attributes, const StyleSheet& styles, const Element& place) {
    TextType type;
    if (auto value = FindIn(attributes, "font"))
        type.Font = *value;
    if (auto value = FindIn(attributes, "size"))
        type.Size = NumberOf(*value, place);
    if (auto value = FindIn(attributes, "line"))
        type.Line = NumberOf(*value, place);
    if (auto value = FindIn(attributes, "color"))
        type.Color = styles.InkOf(*value, place);
    if (auto value = FindIn(attributes, "tinted"))
        type.IsTinted = *value != "no";
    if (auto value = FindIn(attributes, "unseen"))
        type.Unseen = *value;
    if (auto outline = WordsOf(attributes, "outline"); outline.size() == 2) {
        type.OutlineWidth = NumberOf(outline[0], place);
        type.Outline = styles.ColorOf(outline[1], place);
    }
    if (auto shadow = WordsOf(attributes, "shadow"); shadow.size() == 2) {
        type.ShadowDrop = NumberOf(shadow[0], place);
        type.Shadow = styles.ColorOf(shadow[1], place);
    }
    return type;
}

static MotionStyle ReadMotion(const Attributes& attributes, const Element& place) {
    static const std::map<std::string_view, Ease> EASES{
        {"linear", Ease::Linear}, {"in", Ease::In}, {"out", Ease::Out}, {"back", Ease::Back}};
    MotionStyle motion;
    const auto from = WordsOf(attributes, "from");
    for (size_t i = 0; i < from.size(); i++) {
        auto next = [&] { return ++i < from.size() ? NumberOf(from[i], place) : 0; };
        if (from[i] == "alpha")
            motion.Alpha = next();
        else if (from[i] == "scale")
            motion.Scale = next();
        else if (from[i] == "move") {
            motion.MoveX = next();
            motion.MoveY = next();
        } else
            place.Fail("a motion has no " + std::string(from[i]));
    }
    if (auto value = FindIn(attributes, "time"))
        motion.Time = NumberOf(*value, place);
    if (auto value = FindIn(attributes, "ease")) {
        auto ease = EASES.find(*value);
        if (ease == EASES.end())
            place.Fail("there is no ease " + *value);
        motion.Curve = ease->second;
    }
    return motion;
}

static Clip ReadClip(const Attributes& attributes, Element place) {
    place.Attributes = attributes;
    return Clip::Read(place);
}

std::shared_ptr<const StyleSheet> StyleSheet::Read(std::string_view path, std::string_view text) {
    auto sheet = std::make_shared<StyleSheet>();
    pugi::xml_document document;
    Element place;
    place.File = path;
    auto lineOf = [&](ptrdiff_t offset) {
        return 1 + int(std::count(text.begin(), text.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(text.size())), '\n'));
    };
    if (auto result = document.load_buffer(text.data(), text.size()); !result) {
        place.Line = lineOf(result.offset);
        place.Fail(result.description());
    }
    auto attributesOf = [](pugi::xml_node node) {
        Attributes attributes;
        for (pugi::xml_attribute attribute : node.attributes())
            attributes.emplace_back(attribute.name(), attribute.value());
        return attributes;
    };
    std::map<std::string, Attributes, std::less<>> types;
    auto likeOf = [&](std::map<std::string, Attributes, std::less<>>& known, const Attributes& own) {
        Attributes all;
        if (const std::string* like = FindIn(own, "like")) {
            auto found = known.find(*like);
            if (found == known.end())
                place.Fail("there is no " + *like + " above");
            all = found->second;
        }
        SetAll(all, own);
        std::erase_if(all, [](auto& attribute) { return attribute.first == "like" || attribute.first == "name"; });
        return all;
    };
    for (pugi::xml_node node : document.document_element().children()) {
        if (node.type() != pugi::node_element)
            continue;
        place.Line = lineOf(node.offset_debug());
        std::string_view tag = node.name();
        Attributes own = attributesOf(node);
        std::string name = node.attribute("name").value();
        if (tag == "colors")
            for (auto& [color, value] : own) {
                Color read;
                if (!Color::Parse(value, read))
                    place.Fail(color + ": \"" + value + "\" is not a colour");
                sheet->_colors[color] = value;
            }
        else if (tag == "type")
            sheet->_types[name] = ReadType(types[name] = likeOf(types, own), *sheet, place);
        else if (tag == "frame")
            sheet->_frames[name] = likeOf(sheet->_frames, own);
        else if (tag == "motion")
            sheet->_motions[name] = ReadMotion(own, place);
        else if (tag == "clip")
            sheet->_clips[name] = ReadClip(own, place);
        else {
            std::string key(tag);
            if (const std::string* style = FindIn(own, "style"))
                key += "." + *style;
            std::erase_if(own, [](auto& attribute) { return attribute.first == "style"; });
            SetAll(sheet->_rules[key], own);
            for (pugi::xml_node state : node.children()) {
                if (std::find(std::begin(STATES), std::end(STATES), std::string_view(state.name())) == std::end(STATES))
                    place.Fail("there is no state " + std::string(state.name()));
                SetAll(sheet->_rules[key + ":" + state.name()], attributesOf(state));
            }
        }
    }
    return sheet;
}

Color StyleSheet::ColorOf(std::string_view text, const Element& where) const {
    float share = 1;
    std::string_view name = text;
    if (size_t slash = text.find('/'); slash != std::string_view::npos) {
        share = NumberOf(text.substr(slash + 1), where) / 100;
        name = text.substr(0, slash);
    }
    auto known = _colors.find(name);
    Color color;
    if (!Color::Parse(known == _colors.end() ? name : std::string_view(known->second), color))
        where.Fail("there is no colour " + std::string(text));
    color.a *= share;
    return color;
}

bool StyleSheet::FindColor(std::string_view name, Color& color) const {
    auto known = _colors.find(name);
    return known != _colors.end() && Color::Parse(known->second, color);
}

Ink StyleSheet::InkOf(std::string_view text, const Element& where) const {
    auto words = Words(text);
    if (words.empty() || words.size() > 2)
        where.Fail("\"" + std::string(text) + "\" should be one colour, or two");
    return {ColorOf(words.front(), where), ColorOf(words.back(), where)};
}

template <class Map> static const auto& Named(const Map& known, const char* kind, std::string_view name, const Element& where) {
    auto found = known.find(name);
    if (found == known.end())
        where.Fail(std::string("there is no ") + kind + " " + std::string(name));
    return found->second;
}

const TextType& StyleSheet::TypeOf(std::string_view name, const Element& where) const {
    return Named(_types, "type", name, where);
}
const TextType* StyleSheet::FindType(std::string_view name) const {
    auto found = _types.find(name);
    return found == _types.end() ? nullptr : &found->second;
}
const MotionStyle& StyleSheet::MotionOf(std::string_view name, const Element& where) const {
    return Named(_motions, "motion", name, where);
}
const Clip& StyleSheet::ClipOf(std::string_view name, const Element& where) const { return Named(_clips, "clip", name, where); }

static std::vector<float>& Table() {
    static std::vector<float> table;
    return table;
}
const std::vector<float>& StyleSheet::FrameTable() { return Table(); }

FrameLook StyleSheet::FrameOf(const Attributes& attributes, const Element& where) const {
    const std::string* name = FindIn(attributes, "frame");
    if (!name)
        return {};
    if (std::ranges::none_of(FRAME_PARTS, [&](const char* part) { return FindIn(attributes, part); }))
        return FrameNamed(*name, where);
    if (*name == "none")
        return {};
    Attributes frame = Named(_frames, "frame", *name, where);
    for (const char* part : FRAME_PARTS)
        if (const std::string* value = FindIn(attributes, part))
            SetIn(frame, part, *value);
    return ReadFrame(frame, where);
}

const FrameLook& StyleSheet::FrameNamed(std::string_view name, const Element& where) const {
    auto found = _namedLooks.find(name);
    if (found == _namedLooks.end()) {
        const FrameLook look = name == "none" ? FrameLook() : ReadFrame(Named(_frames, "frame", name, where), where);
        found = _namedLooks.emplace(name, look).first;
    }
    return found->second;
}

FrameLook StyleSheet::ReadFrame(const Attributes& frame, const Element& where) const {
    auto words = [&](const char* part) { return WordsOf(frame, part); };
    auto number = [&](const std::vector<std::string_view>& list, size_t i) {
        return i < list.size() ? NumberOf(list[i], where) : 0.f;
    };
    std::vector<float> row;
    auto add = [&](float a, float b, float c, float d) { row.insert(row.end(), {a, b, c, d}); };
    auto addColor = [&](const std::vector<std::string_view>& list, size_t i) {
        if (list.size() <= i)
            return add(0, 0, 0, 0);
        Color color = ColorOf(list[i], where);
        add(color.r, color.g, color.b, color.a);
    };
    auto shape = words("shape"), fill = words("fill"), edge = words("edge"), line = words("line"), shade = words("shade"),
         shadow = words("shadow"), glow = words("glow"), studs = words("studs"), gloss = words("gloss"), grain = words("grain");
    float kind = shape.empty() || shape[0] == "round" ? 0 : shape[0] == "cut" ? 1 : shape[0] == "scoop" ? 2 : -1;
    if (kind < 0)
        where.Fail("there is no shape " + std::string(shape[0]));
    float corner = number(shape, 1);
    add(kind, corner, number(edge, 0), number(studs, 0));
    addColor(fill, 0);
    addColor(fill, fill.empty() ? 0 : fill.size() - 1);
    addColor(edge, 1);
    addColor(edge, edge.empty() ? 0 : edge.size() - 1);
    addColor(line, 2);
    addColor(shade, 1);
    addColor(shadow, 2);
    addColor(glow, 1);
    add(number(line, 0), number(line, 1), number(shade, 0), number(gloss, 0));
    add(number(shadow, 0), number(shadow, 1), number(glow, 0), number(grain, 0));
    addColor(studs, 1);

    std::vector<float>& table = Table();
    size_t size = size_t(FrameLook::TEXELS) * 4, rows = table.size() / size, at = 0;
    while (at < rows && !std::equal(row.begin(), row.end(), table.begin() + ptrdiff_t(at * size)))
        at++;
    if (at == rows)
        table.insert(table.end(), row.begin(), row.end());
    FrameLook look;
    look.Row = int(at);
    float shadowEnd = number(shadow, 1) / 2 + std::abs(number(shadow, 0));
    float deepest = std::max({shadowEnd, number(edge, 0), number(line, 0) + number(line, 1), number(shade, 0)});
    look.Reach = std::max(shadowEnd, number(glow, 0)) + 3;
    look.Rim = std::max(deepest, (deepest + corner) * 0.71f);
    look.Corner = kind == 0 ? corner : -corner;
    look.IsOpaque = !fill.empty() && ColorOf(fill.front(), where).a >= 1 && ColorOf(fill.back(), where).a >= 1;
    look.Studs = number(studs, 0);
    look.StudInset = corner * (kind == 2 ? 0.72f : 0.5f);
    return look;
}

const StyleSheet::Dresses& StyleSheet::DressesOf(const Element& element) const {
    const std::string_view style = element.Get("style");
    std::string key;
    for (const std::string& name : element.Names)
        key += name + " ";
    key += ".";
    key += style;
    if (auto known = _dresses.find(key); known != _dresses.end())
        return known->second;

    const std::vector<std::string_view> styles = Words(style);
    for (std::string_view one : styles)
        if (std::none_of(element.Names.begin(), element.Names.end(),
                         [&](const std::string& name) { return Rule(name + "." + std::string(one)); }))
            element.Fail(element.Names.back() + " has no style " + std::string(one));
    auto add = [&](Attributes& all, const std::string& suffix) {
        bool found = false;
        auto take = [&](const std::string& rule) {
            if (const Attributes* attributes = Rule(rule + suffix)) {
                SetAll(all, *attributes);
                found = true;
            }
        };
        for (const std::string& name : element.Names)
            take(name);
        for (std::string_view one : styles)
            for (const std::string& name : element.Names)
                take(name + "." + std::string(one));
        return found;
    };
    Dresses dresses;
    add(dresses.Plain, "");
    for (size_t i = 0; i < std::size(STATES); i++)
        if (Attributes all = dresses.Plain; add(all, std::string(":") + STATES[i]))
            dresses.ByState[i] = std::move(all);
    return _dresses.emplace(std::move(key), std::move(dresses)).first->second;
}

void StyleSheet::Dress(Element& element, const Element* parent) const {
    const Dresses& dresses = DressesOf(element);
    // What a parent says of the texts and icons inside it, by state.
    auto inkOf = [&](const Element& of, std::string_view state) -> const std::string* {
        for (auto& [name, attributes] : of.States)
            if (name == state)
                return FindIn(attributes, "ink");
        return of.Find("ink");
    };
    bool takesInk = parent && (element.Tag == "Text" || element.Tag == "Icon") && !element.Find("color");
    const Attributes own = std::move(element.Attributes);
    const std::string* plainInk = takesInk ? inkOf(*parent, {}) : nullptr;
    auto finish = [&](Attributes all, const std::string* ink) {
        SetAll(all, own);
        if (ink)
            SetIn(all, "color", *ink);
        return all;
    };
    element.Attributes = finish(dresses.Plain, plainInk);
    for (size_t i = 0; i < std::size(STATES); i++) {
        const std::string* ink = takesInk ? inkOf(*parent, STATES[i]) : nullptr;
        if (!dresses.ByState[i] && ink == plainInk)
            continue;
        Attributes all = finish(dresses.ByState[i].value_or(dresses.Plain), ink);
        if (all != element.Attributes)
            element.States.emplace_back(STATES[i], std::move(all));
    }
}
