/*
 * Turns the elements of templates into widgets. RegisterWidgets ties each tag to a maker, which
 * adds the widget to its object and passes it through Begin for all that widgets share: layout,
 * looks by state, motion and clip. The maker then reads what belongs to its own kind, and some let
 * the widget take over its parent's state at the end. Names are looked up in the canvas's style
 * sheet, so that must be there first, and mistakes are reported through the element's Fail.
 */
#include "engine/canvas/WidgetMaker.h"
#include "engine/animation/Condition.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Glitter.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/VideoPlayer.h"
#include "engine/canvas/WidgetMotion.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include <set>

using Align = LayoutRule::Align;
using LengthKind = LayoutRule::Length::Kind;

/// Makes widgets of a template's elements.
struct WidgetMaker {
    static void CheckAttributes(const Element& element) {
        // An attribute read anywhere in the makers must be listed here too, or templates that use
        // it fail outside the preview.
        static const std::set<std::string_view> KNOWN{
            "id",    "class",   "at",      "offset", "size",    "min",    "max",     "ratio", "grow",  "layout", "gap",    "pad",
            "align", "justify", "columns", "style",  "frame",   "color",  "ink",     "icon",  "image", "text",   "sample", "type",
            "wrap",  "value",   "bar",     "scale",  "alpha",   "hidden", "motion",  "when",  "state", "shape",  "fill",   "edge",
            "line",  "shade",   "gloss",   "studs",  "shadow",  "glow",   "grain",   "rows",  "mask",  "clip",   "handle", "safe",
            "tag",   "blend",   "turn",    "grey",   "stretch", "delay",  "stagger", "fills"};
        for (auto& [name, value] : element.Attributes)
            if (std::islower(uint8_t(name[0])) && !KNOWN.count(name) && !Templates::IsPreview())
                element.Fail("there is no attribute " + name);
    }

    static LayoutRule::Length LengthOf(std::string_view text, const Element& element) {
        if (text == "fit")
            return {};
        if (text == "fill")
            return {LengthKind::Fill, 0};
        // The number stays as written, so "50%" is kept as 50, and the layout divides by 100 when
        // it uses it.
        if (text.ends_with('%'))
            return {LengthKind::Percent, NumberOf(text.substr(0, text.size() - 1), element)};
        return {LengthKind::Fixed, NumberOf(text, element)};
    }

    static Align AlignOf(std::string_view text, const Element& element) {
        static const std::pair<std::string_view, Align> NAMES[] = {{"start", Align::Start},
                                                                   {"center", Align::Center},
                                                                   {"end", Align::End},
                                                                   {"stretch", Align::Stretch},
                                                                   {"spread", Align::Spread}};
        for (auto& [name, align] : NAMES)
            if (name == text)
                return align;
        // Nothing is returned after this, so Fail must not come back. RuleOf and Begin count on
        // that as well.
        element.Fail("there is no alignment " + std::string(text));
    }

    static LayoutRule RuleOf(const Element& element) {
        LayoutRule rule;
        // Writes the words in order to the given places and answers how many there were. Places
        // without a word keep their defaults, which lets callers fill in the rest by count.
        auto numbers = [&](const char* name, std::initializer_list<float*> into) {
            auto words = Words(element.Get(name));
            // Checked before writing, as the loop would otherwise run past the end of `into`.
            if (words.size() > into.size())
                element.Fail("too many numbers in " + std::string(name));
            for (size_t i = 0; i < words.size(); i++)
                *into.begin()[i] = NumberOf(words[i], element);
            return words.size();
        };
        // One word serves for both sides, being front and back at once: "fill" fills both ways,
        // "fill 40" is as wide as it can be and 40 high.
        if (auto size = Words(element.Get("size")); !size.empty()) {
            rule.Size[0] = LengthOf(size.front(), element);
            rule.Size[1] = LengthOf(size.back(), element);
        }
        // Any word here takes the widget out of its parent's row, column or grid, even "center",
        // which changes nothing else. An axis that isn't named keeps its default.
        if (auto at = Words(element.Get("at")); !at.empty()) {
            rule.Placed = true;
            for (std::string_view word : at)
                if (word == "left" || word == "right")
                    rule.At.x = word == "right";
                else if (word == "top" || word == "bottom")
                    rule.At.y = word == "bottom";
                else if (word != "center")
                    element.Fail("there is no place " + std::string(word));
        }
        rule.Safe = element.Get("safe", "yes") != "no";
        numbers("offset", {&rule.Offset.x, &rule.Offset.y});
        // One number stands for both sides, here and for `max`.
        if (numbers("min", {&rule.Min.x, &rule.Min.y}) == 1)
            rule.Min.y = rule.Min.x;
        if (numbers("max", {&rule.Max.x, &rule.Max.y}) == 1)
            rule.Max.y = rule.Max.x;
        numbers("ratio", {&rule.Ratio});
        numbers("grow", {&rule.Grow});
        numbers("gap", {&rule.Gap});
        // Read clockwise from the top. With "8 12" the top is 8 and the right 12, then the bottom
        // copies the top and the left copies the right. The right must be filled in before the
        // left, or a single number wouldn't reach the left.
        size_t pads = numbers("pad", {&rule.Top, &rule.Right, &rule.Bottom, &rule.Left});
        if (pads == 1)
            rule.Right = rule.Top;
        if (pads > 0 && pads < 3)
            rule.Bottom = rule.Top;
        if (pads > 0 && pads < 4)
            rule.Left = rule.Right;
        static const std::pair<std::string_view, LayoutRule::Flow> FLOWS[] = {{"", LayoutRule::Flow::Free},
                                                                              {"row", LayoutRule::Flow::Row},
                                                                              {"column", LayoutRule::Flow::Column},
                                                                              {"grid", LayoutRule::Flow::Grid}};
        auto flow =
            std::find_if(std::begin(FLOWS), std::end(FLOWS), [&](auto& known) { return known.first == element.Get("layout"); });
        if (flow == std::end(FLOWS))
            element.Fail("there is no layout " + std::string(element.Get("layout")));
        rule.Children = flow->second;
        rule.Across = AlignOf(element.Get("align", "center"), element);
        rule.Along = AlignOf(element.Get("justify", "center"), element);
        // Held between 1 and 100 and cut to a whole number: "0" gives 1 and "2.9" gives 2. So no
        // count written in a template can become the 0 that means something else to GridColumns.
        auto count = [&](std::string_view text) { return int(std::clamp(NumberOf(text, element), 1.f, 100.f)); };
        // 0 lets GridColumns fit as many columns as the width allows; without the attribute there
        // is one.
        rule.Columns = element.Get("columns") == "fit" ? 0 : count(element.Get("columns", "1"));
        // 0 leaves the choice to the columns. Any other number overrides them.
        rule.Rows = element.Find("rows") ? count(element.Get("rows")) : 0;
        return rule;
    }

    // The attributes may be the element's own or those of one of its states, while the element
    // gives the tag and is where mistakes are reported.
    static WidgetLook LookOf(const Attributes& attributes, const Element& element) {
        WidgetLook look;
        const StyleSheet& styles = *Canvas::Styles();
        look.Frame = styles.FrameOf(attributes, element);
        if (element.Tag == "Text" || element.Tag == "Input") {
            const std::string* type = FindIn(attributes, "type");
            // Kept as a pointer to what the sheet holds, not as a copy, so that entry must stay in
            // place as long as the look is used.
            look.Type = &styles.TypeOf(type ? std::string_view(*type) : "body", element);
            look.Color = look.Type->Color;
        } else if (element.Tag == "Icon")
            look.Color = styles.InkOf("ivory", element);
        // Comes after the colour of the type or icon, so that a colour written out wins.
        if (const std::string* color = FindIn(attributes, "color"))
            look.Color = styles.InkOf(*color, element);
        if (const std::string* scale = FindIn(attributes, "scale"))
            look.Scale = NumberOf(*scale, element);
        if (const std::string* alpha = FindIn(attributes, "alpha"))
            look.Alpha = NumberOf(*alpha, element);
        return look;
    }

    // Registered as the styler of templates. Without a sheet, or for a tag that makes no widget,
    // the element stays as it is. The sheet is given the last of the elements above, or null at
    // the top.
    static void Dress(Element& element, const std::vector<Element*>& above) {
        if (Canvas::Styles() && IsWidget(element.Tag))
            Canvas::Styles()->Dress(element, above.empty() ? nullptr : above.back());
    }

    static bool IsWidget(std::string_view tag) {
        // Must match the tags in RegisterWidgets: one missing here would still make a widget, but
        // never be dressed.
        static const std::set<std::string_view> TAGS{"Box",   "Row",  "Column", "Grid",   "Scroll", "Text",
                                                     "Input", "Icon", "Image",  "Slider", "Glitter"};
        return TAGS.count(tag) > 0;
    }

    // Hands back the very widget it was given, which is why the makers can cast the result to the
    // kind they have just added.
    static Widget& Begin(Element& element, Widget& widget) {
        if (!Canvas::Styles())
            element.Fail("there is no style sheet");
        CheckAttributes(element);
        widget._layout = RuleOf(element);
        auto looks = std::make_shared<std::array<WidgetLook, size_t(WidgetState::Count)>>();
        // Every state starts with the normal look, so one that the template doesn't describe looks
        // the same as normal.
        looks->fill(LookOf(element.Attributes, element));
        // The order must be that of WidgetState, as the position of a name is used as its value.
        static const std::string_view STATES[] = {"normal", "highlighted", "pressed", "selected", "disabled"};
        for (auto& [state, attributes] : element.States)
            (*looks)[size_t(std::find(std::begin(STATES), std::end(STATES), state) - std::begin(STATES))] =
                LookOf(attributes, element);
        widget._looks = std::move(looks);
        if (const std::string* state = element.Find("state"))
            widget._state = WidgetState(std::find(std::begin(STATES), std::end(STATES), *state) - std::begin(STATES));
        // A name that isn't found gives the position after the last, 5, which is no state.
        if (widget._state >= WidgetState::Count)
            element.Fail("there is no state " + *element.Find("state"));
        // `when` alone also needs the motion component, because the condition is kept there. Its
        // motion name is then whatever Get answers for a missing attribute.
        if (element.Find("motion") || element.Find("when")) {
            // The result is dropped: this only puts the name to the style sheet while the element
            // is at hand to report on. The component keeps the name itself.
            if (element.Find("motion"))
                Canvas::Styles()->MotionOf(*element.Find("motion"), element);
            auto* motion = widget.Owner().Add<WidgetMotion>();
            motion->_motion = element.Get("motion");
            motion->_delay = NumberOf(element.Get("delay", "0"), element);
            motion->_stagger = NumberOf(element.Get("stagger", "0"), element);
            motion->_when = Condition::Read(element);
        }
        if (const std::string* clip = element.Find("clip")) {
            // Only `motion` rules out a clip. An element with `when` and a clip gets both
            // components.
            if (element.Find("motion"))
                element.Fail("an element has a clip or a motion, not both");
            Canvas::Styles()->ClipOf(*clip, element);
            widget.Owner().Add<WidgetClipPlayer>()->_clip = *clip;
        }
        // Any word other than "no" turns the mask on, whereas `blend` below accepts just "add".
        widget._masks = element.Get("mask", "no") != "no";
        widget._adds = Says(element, "blend", "add");
        widget._turn = NumberOf(element.Get("turn", "0"), element);
        widget._grey = NumberOf(element.Get("grey", "0"), element);
        // One number stretches both ways alike.
        if (auto stretch = Words(element.Get("stretch")); !stretch.empty())
            widget._stretch = {NumberOf(stretch.front(), element), NumberOf(stretch.back(), element)};
        return widget;
    }

    /// Of an attribute that knows only this one word.
    static bool Says(const Element& element, const std::string& attribute, std::string_view word) {
        // Nothing said answers false, the known word answers true, and any other word fails
        // instead of being ignored.
        std::string_view said = element.Get(attribute);
        if (!said.empty() && said != word)
            element.Fail("there is no " + attribute + "=\"" + std::string(said) + "\"");
        return !said.empty();
    }

    static FrameLook FrameNamedBy(const Element& element, std::string_view attribute) {
        // Passes the attribute off as a `frame`, so that parts such as a bar or a handle are
        // looked up by the same rules as a widget's own frame. Without it the name is "none".
        return Canvas::Styles()->FrameOf({{"frame", std::string(element.Get(attribute, "none"))}}, element);
    }

    // Serves Box, Row, Column and Grid without looking at the tag. The flow comes from `layout`
    // alone, so a Row is a row only if that attribute says so by the time it is read here.
    static bool MakeBox(Element& element, Object& object, const std::vector<Element*>&) {
        TakeState(Begin(element, *object.Add<Widget>()));
        return true;
    }
    static bool MakeScroll(Element& element, Object& object, const std::vector<Element*>&) {
        auto& scroll = static_cast<Scroll&>(Begin(element, *object.Add<Scroll>()));
        scroll._bar = FrameNamedBy(element, "bar");
        return true;
    }
    static bool MakeText(Element& element, Object& object, const std::vector<Element*>&) {
        auto& text = static_cast<Text&>(Begin(element, *object.Add<Text>()));
        text._takesHits = false;
        text._wraps = element.Get("wrap", "yes") == "yes";
        // The `align` that places children also sets the lines of the text: 0 for start, 1 for end
        // and 0.5 for everything else, stretch and spread included.
        Align align = text._layout.Across;
        text._align = align == Align::Start ? 0 : align == Align::End ? 1 : 0.5f;
        // The sample stands in for a missing text in the preview and is never shown outside it.
        if (const std::string* shown = element.Find("text"))
            text.SetText(*shown);
        else if (Templates::IsPreview() && element.Find("sample"))
            text.SetText(*element.Find("sample"));
        TakeState(text);
        return true;
    }
    static bool MakeInput(Element& element, Object& object, const std::vector<Element*>&) {
        auto& input = static_cast<InputField&>(Begin(element, *object.Add<InputField>()));
        // Unlike Text, an input doesn't read `text`, and it doesn't take over its parent's state.
        if (Templates::IsPreview() && element.Find("sample"))
            input.SetText(*element.Find("sample"));
        return true;
    }
    // ImageKind must be Image or derive from it, as the cast goes to Image. Glitter shares all
    // these attributes that way.
    template <class ImageKind> static bool MakeImage(Element& element, Object& object, const std::vector<Element*>&) {
        auto& image = static_cast<Image&>(Begin(element, *object.Add<ImageKind>()));
        image._fillsRound = Says(element, "fills", "round");
        if (element.Find("value"))
            image.SetFillAmount(NumberOf(element.Get("value"), element));
        image._takesHits = false;
        image.SetIcon(std::string(element.Get("icon")));
        // Takes a number and a colour, in that order. With any other count of words, or on an
        // image that has a frame, no glow is set here.
        if (auto glow = Words(element.Get("glow")); glow.size() == 2 && !image.Look().Frame)
            image.SetGlow(NumberOf(glow[0], element), Canvas::Styles()->ColorOf(glow[1], element));
        if (const std::string* picture = element.Find("image"))
            image.SetSprite({*picture});
        TakeState(image);
        return true;
    }
    static bool MakeSlider(Element& element, Object& object, const std::vector<Element*>&) {
        auto& slider = static_cast<Slider&>(Begin(element, *object.Add<Slider>()));
        slider._bar = FrameNamedBy(element, "bar");
        slider._handle = FrameNamedBy(element, "handle");
        slider.SetValue(NumberOf(element.Get("value", "0"), element));
        return true;
    }

    /// An element written in a state hands it on to what is in it.
    static void TakeState(Widget& widget) {
        // Asks only the object directly above, so one without a widget breaks the chain. Parents
        // must have their state before their children are made; then it passes down level by
        // level.
        Object* above = widget.Owner().Parent();
        Widget* parent = above ? above->Get<Widget>() : nullptr;
        // A state of its own wins over the parent's. Writing "normal" doesn't count as one, since
        // it can't be told from saying nothing.
        if (parent && widget._state == WidgetState::Normal)
            widget._state = parent->_state;
    }
};

void RegisterWidgets() {
    static bool done = false;
    // Marks the work as done and tests it in one step, so later calls do nothing and no loader or
    // tag is added twice.
    if (std::exchange(done, true))
        return;
    for (const char* ending : {".webm", ".mp4"})
        Content::AddLoader<VideoClip>(ending, VideoClip::Decode);
    Templates::SetStyler(WidgetMaker::Dress);
    for (const char* tag : {"Box", "Row", "Column", "Grid"})
        Templates::AddElement(tag, WidgetMaker::MakeBox);
    Templates::AddElement("Scroll", WidgetMaker::MakeScroll);
    Templates::AddElement("Text", WidgetMaker::MakeText);
    Templates::AddElement("Input", WidgetMaker::MakeInput);
    Templates::AddElement("Icon", WidgetMaker::MakeImage<Image>);
    Templates::AddElement("Image", WidgetMaker::MakeImage<Image>);
    Templates::AddElement("Glitter", WidgetMaker::MakeImage<Glitter>);
    Templates::AddElement("Slider", WidgetMaker::MakeSlider);
}
