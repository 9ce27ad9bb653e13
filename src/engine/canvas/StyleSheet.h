#pragma once
#include "engine/animation/Clip.h"
#include "engine/animation/Ease.h"
#include "engine/base/Color.h"
#include "engine/scene/Element.h"
#include <map>
#include <memory>

/// A colour, or two from top to bottom.
struct Ink {
    Color Top, Low;
    bool operator==(const Ink&) const = default;
};

/// How a kind of text looks. Lengths in canvas units.
struct TextType {
    std::string Font;
    float Size = 34, Line = 1.24f;
    Ink Color;
    float OutlineWidth = 0, ShadowDrop = 0;
    ::Color Outline, Shadow;
    bool IsTinted = false;  // as a material: its colours are multiplied by the text's own
    std::string Unseen;     // signs that it leaves out
};

/// How a frame looks; the shaders draw them all from these numbers, which lie in a table on the graphics card.
struct FrameLook {
    static constexpr int TEXELS = 12;

    int Row = -1;     // in the table; none for no frame
    float Reach = 0;  // how far shadow and glow go beyond the frame
    float Rim = 0;    // from so far inside there is only its fill
    float Studs = 0;  // size of the diamonds at the corners
    float StudInset = 0;
    float Corner = 0;       // how far a corner is rounded; below 0, cut
    bool IsOpaque = false;  // its fill
    explicit operator bool() const { return Row >= 0; }
};

/// What an element does when it is switched on, and backwards when it goes.
struct MotionStyle {
    float Alpha = 1, Scale = 1, Time = 0.2f;
    float MoveX = 0, MoveY = 0;
    Ease Curve = Ease::Out;
};

/// styles.xml: colours, kinds of text, frames, motions, clips, and how each element looks when nobody says otherwise.
class StyleSheet {
public:
    /// Throws a TemplateError that names the place.
    static std::shared_ptr<const StyleSheet> Read(std::string_view path, std::string_view text);

    /// "#RRGGBB", "brass", "night/70". `where` is for the error.
    Color ColorOf(std::string_view text, const Element& where) const;
    /// False, and `color` untouched, when the sheet has no colour of that name.
    bool FindColor(std::string_view name, Color& color) const;
    Ink InkOf(std::string_view text, const Element& where) const;
    const TextType& TypeOf(std::string_view name, const Element& where) const;
    const TextType* FindType(std::string_view name) const;
    const MotionStyle& MotionOf(std::string_view name, const Element& where) const;
    const Clip& ClipOf(std::string_view name, const Element& where) const;
    /// The named frame with what the element's own attributes change in it.
    FrameLook FrameOf(const Attributes& attributes, const Element& where) const;
    /// As the sheet has it; quick enough for every card of a list.
    const FrameLook& FrameNamed(std::string_view name, const Element& where = {}) const;

    /// Gives an element what the sheet says of it: its attributes, and those of every state that it knows.
    void Dress(Element& element, const Element* parent) const;

    /// The looks asked for so far, TEXELS times four numbers each; more come as more are asked for.
    static const std::vector<float>& FrameTable();

private:
    /// What the rules give an element of certain names and styles.
    struct Dresses {
        Attributes Plain;
        std::array<std::optional<Attributes>, 4> ByState;  // where it differs
    };
    const Dresses& DressesOf(const Element& element) const;
    const Attributes* Rule(const std::string& key) const;
    FrameLook ReadFrame(const Attributes& frame, const Element& where) const;

    std::map<std::string, std::string, std::less<>> _colors;
    std::map<std::string, TextType, std::less<>> _types;
    std::map<std::string, Attributes, std::less<>> _frames;
    mutable std::map<std::string, FrameLook, std::less<>> _namedLooks;
    std::map<std::string, MotionStyle, std::less<>> _motions;
    std::map<std::string, Clip, std::less<>> _clips;
    std::map<std::string, Attributes, std::less<>> _rules;  // "Text", "Text.small", "QLVButton:pressed"
    mutable std::unordered_map<std::string, Dresses> _dresses;
};
