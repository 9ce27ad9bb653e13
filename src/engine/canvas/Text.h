#pragma once
#include "engine/canvas/RichText.h"
#include "engine/canvas/Widget.h"

/// Shows a text, with its tags or literally. It shrinks so that its widest word fits a line, or all of it where it is one line.
/// What couldn't be read then is broken, or ends in dots.
class Text : public Widget {
    OBJECT(Text, Widget)
public:
    const std::string& Value() const { return _text; }
    /// Tags in it are followed.
    void SetText(std::string text) { Set(std::move(text), true); }
    /// For what players wrote: every sign is shown as it is.
    void SetPlainText(std::string text) { Set(std::move(text), false); }
    /// The letters' size, as a share of the style's.
    void SetSizeShare(float share);
    void SetBold(bool bold);
    /// Takes the place of its colour, letter by letter from left to right. Or nothing.
    void SetGradient(const std::optional<CornerInks>& gradient);
    CornerInks Inks() const { return _gradient.value_or(CornerInks{CurrentInk(), CurrentInk()}); }

    /// The value of the link under a point of the screen, or nothing.
    std::string LinkAt(Vec2 pixel);
    std::string Description() const override;

protected:
    Vec2 MeasureContent(float width) override;
    void PaintContent(Painter& painter) override;
    bool Draws() const override { return !_text.empty(); }
    void OnCloned(const Component& original) override;

    virtual bool Shrinks() const { return true; }
    bool GivesWay() const override { return true; }
    const TextLayout& Broken(float width);

    std::string _text;
    std::vector<TextStretch> _stretches;
    TextType _type;
    float _brokenFor = -1, _align = 0.5f;
    bool _rich = true, _wraps = true;

private:
    friend struct WidgetMaker;
    void Set(std::string text, bool rich);
    void ReadStretches();
    void Squeeze(float width, float share);
    void EndInDots(float width);

    TextLayout _broken;
    std::vector<TextStretch> _kept;  // of a line that ends in dots
    std::optional<CornerInks> _gradient;
    float _share = 1;
    bool _bold = false;
};
