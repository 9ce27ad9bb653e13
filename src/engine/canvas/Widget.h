#pragma once
#include "engine/canvas/Painter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

/// Where an element stands and how it lays out its children: what a template's attributes of place and layout say.
struct LayoutRule {
    enum class Flow : uint8_t { Free, Row, Column, Grid };
    enum class Align : uint8_t { Start, Center, End, Stretch, Spread };
    struct Length {
        enum class Kind : uint8_t { Fit, Fill, Fixed, Percent };
        Kind Is = Kind::Fit;
        float Value = 0;
    };

    Length Size[2];
    bool Placed = false;        // stands at a corner, an edge or the middle of the parent; else the parent lays it out
    bool Safe = true;           // keeps clear of the screen's borders; what fills its parent only keeps its children clear
    Vec2 At{0.5f, 0.5f};        // 0 left or top, 1 right or bottom
    Vec2 Offset{0, 0};          // inwards
    Vec2 Min{0, 0}, Max{0, 0};  // 0 for no greatest size, below 0 for the parent's room
    float Ratio = 0, Grow = 0, Gap = 0;
    float Top = 0, Right = 0, Bottom = 0, Left = 0;  // padding
    Flow Children = Flow::Free;
    Align Across = Align::Center, Along = Align::Center;
    int Columns = 1;  // 0: as many as there is room for, or as `Rows` needs
    int Rows = 0;

    /// On each axis 1 or -1: which way on the canvas the offset counts.
    Vec2 Inwards() const { return {Placed && At.x > 0.5f ? -1 : 1, Placed && At.y > 0.5f ? -1 : 1}; }
};

enum class WidgetState : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled, Count };

/// What the style sheet says of an element in one state.
struct WidgetLook {
    FrameLook Frame;
    Ink Color;
    const TextType* Type = nullptr;
    float Scale = 1, Alpha = 1;
};

/// An element of the canvas: a place, a layout for its children, a frame. Texts, icons and controls are more than that.
class Widget : public Component {
    OBJECT(Widget, Component)
public:
    /// On the canvas, after the last layout; motions and scales don't count.
    const Rect& Place() const { return _place; }
    LayoutRule& Layout() {
        LayoutChanged();
        return _layout;
    }
    const LayoutRule& Layout() const { return _layout; }
    void SetSize(float width, float height);
    /// From where its corner, edge or middle stands, inwards.
    Vec2 Offset() const { return _layout.Offset; }
    void SetOffset(Vec2 offset);

    /// Off, neither it nor what is in it is drawn or hit, while its object lives on.
    bool Visible() const { return _visible; }
    void SetVisible(bool visible);
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);
    float Scale() const { return _scale; }
    void SetScale(float scale);
    /// A scale for each of the screen's axes, on top of that; below 0 it mirrors. Touches don't follow it.
    Vec2 Stretch() const { return _stretch; }
    void SetStretch(Vec2 stretch);
    float Turn() const { return _turn; }
    void SetTurn(float degrees);
    void SetGrey(float share);
    /// Laid over it as far as the colour's alpha says: white lights it up, black darkens it.
    void SetBoost(const Color& color);
    /// Burns away, from 0, whole, to 1, gone.
    void SetDissolve(float share);
    /// A band of light that passes over it from the left, between 0 and 1.
    void SetShine(float share);
    /// What a motion adds to all of that.
    void SetMotion(float alpha, float scale, Vec2 move);

    WidgetState State() const { return _state; }
    /// Also of what is in it, but for controls with states of their own.
    void SetState(WidgetState state);
    const WidgetLook& Look() const;
    /// A frame of the style sheet, or "none", in the place of its own in all states.
    void SetFrame(std::string_view name);
    const FrameLook& CurrentFrame() const { return _frame ? *_frame : Look().Frame; }
    /// Takes the place of the style's fill, and tints its glow; or of a text's or icon's colour. Not of one that says it is
    /// disabled.
    void SetColor(const Color& color) { SetInk({color, color}); }
    void SetInk(const Ink& ink);
    void ResetInk();
    Ink CurrentInk() const { return ShowsOwnInk() ? _ink : Look().Color; }

    /// Texts and icons let touches through to what is behind them, unless a control around them takes them.
    void SetTakesHits(bool takes) { _takesHits = takes; }

    std::span<Widget* const> Widgets() const { return _widgets; }

    // What the canvas does with it.
    Vec2 Measure(float width);
    /// `borders`: how much of its left, top, right and bottom a notch may hide.
    void Arrange(const Rect& place, Vec4 borders = Vec4(0));
    /// Paints anew what has changed in it, or is handed another brush than the last time. The rest keeps its quads.
    void Paint(Painter& painter);
    /// Another number whenever something in it was painted anew.
    uint64_t PaintedAt() const { return _paintedAt; }
    /// What can be seen of it and in it after the last painting, back to front.
    void ListStrokes(std::vector<const Strokes*>& list) const;
    /// Adds what lies there, topmost first. A control counts as at least `touch` wide and high.
    void Hit(Vec2 pixel, const Placing& parent, float touch, std::vector<Widget*>& hits);
    void Collect();

protected:
    /// Its own content without padding, when it may be `width` wide; 0 means as wide as it likes.
    virtual Vec2 MeasureContent(float width);
    virtual void ArrangeContent(const Rect& inner);
    virtual void PaintFrame(Painter& painter);
    virtual void PaintContent(Painter&) {}
    virtual bool ClipsContent() const { return _masks; }
    /// Whether it can do with less width than it asks for.
    virtual bool GivesWay() const { return false; }
    /// Where a touch finds it: all that it draws to be taken.
    virtual Rect Reach() const { return _place; }
    /// Whether a touch finds something here.
    virtual bool Draws() const { return bool(CurrentFrame()); }
    void OnCloned(const Component& original) override;
    /// What code has set, or nothing.
    const Ink* OwnInk() const { return ShowsOwnInk() ? &_ink : nullptr; }
    void OnEnabled() override { PaintChanged(); }
    void OnDisabled() override { PaintChanged(); }
    /// Whatever changes its size or its look must say so: the results of layout and painting are kept until then.
    void LayoutChanged();
    void PaintChanged();

    Rect Inner(const Rect& place) const { return place.Inside(_layout.Left, _layout.Top, _layout.Right, _layout.Bottom); }
    Vec2 MeasureFlow(float width);
    void ArrangeFlow(const Rect& inner, const Rect& outer);

private:
    friend class Canvas;
    friend struct WidgetMaker;

    struct Measured {
        float Width = -1;
        Vec2 Size{0, 0};
    };

    static void TreeChanged(Object& object);
    Widget* ParentWidget() const;
    void ForgetLayout();
    void ForgetAll();
    std::span<Widget* const> ShownWidgets() const { return Widgets().subspan(_firstShown); }
    /// Tells the objects whose size has changed since they were last told. False when there are none.
    static bool TellSizes();
    void ArrangeFreely(Widget& child, const Rect& room);
    bool IsOutOfSight(const Painter& painter) const;
    void PaintAll(Painter& painter);
    /// A control keeps its own state when the one around it changes.
    bool HasOwnStates() const;
    bool ShowsOwnInk() const;
    // `count` widgets stand in the flow.
    int GridColumns(float width, int count);
    Vec2 MeasureColumn(float width, int count);
    Vec2 MeasureRow(float width, int count);
    Vec2 MeasureGrid(float width, int count);
    void ArrangeGrid(const Rect& inner, int count);
    void ArrangeLine(const Rect& inner, int count);
    Vec2 Limited(Vec2 size) const;
    Vec2 Resolve(Widget& child, float width, float height);
    void PrepareBrush(Painter& painter) const;
    Placing PlacingIn(const Placing& parent) const;

    LayoutRule _layout;
    std::shared_ptr<const std::array<WidgetLook, size_t(WidgetState::Count)>> _looks;
    std::vector<Widget*> _widgets;  // the active children, as the last collection found them
    Rect _place, _extent;           // its own; with all in it that can be seen
    Vec4 _borders{0};
    std::array<Measured, 4> _measures;  // one layout asks for several widths; the latest first
    Strokes _strokes;                   // its own
    Brush _brush;                       // that it was last handed
    uint64_t _paintedAt = 0;
    size_t _firstShown = 0;                                            // of its widgets: an opaque one hides those before it
    bool _mustCollect = true, _mustArrange = true, _mustPaint = true;  // the last two: it, or something in it
    bool _hidesScreen = false, _isHiddenByChild = false;
    Ink _ink;
    Color _boost{1, 1, 1, 0};
    std::optional<FrameLook> _frame;
    Vec2 _move{0, 0}, _stretch{1, 1};
    float _dissolve = 0, _shine = 0;
    float _alpha = 1, _scale = 1, _turn = 0, _grey = 0, _motionAlpha = 1, _motionScale = 1;
    WidgetState _state = WidgetState::Normal;
    bool _visible = true, _hasInk = false, _takesHits = true, _masks = false, _adds = false, _resized = false;
};
