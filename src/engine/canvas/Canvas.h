#pragma once
#include "engine/canvas/Widget.h"

class CanvasRenderer;
class StyleSheet;

/// The root of widgets: as large as what it is drawn on, laid out and painted only where something changed.
class Canvas : public Widget {
    OBJECT(Canvas, Widget)
public:
    static constexpr float WIDTH = 1920, HEIGHT = 1080, LEAST_HEIGHT = 864;
    /// A control is at least this large for a finger, whatever its picture.
    static constexpr float LEAST_TOUCH = 96;
    static constexpr float LEAST_TEXT = 27;

    /// The screen's canvas, made when first asked for. Its object is kept across scene loads.
    static Canvas& Screen();
    static void SetStyles(std::shared_ptr<const StyleSheet> styles);
    static const StyleSheet* Styles();

    void SetPixels(int width, int height);
    /// The pixels at its left, top, right and bottom where a notch or a round corner may hide something. They come on top of its
    /// size.
    void SetBorders(Vec4 pixels);
    int PixelWidth() const { return _width; }
    int PixelHeight() const { return _height; }
    /// From 0, the canvas is WIDTH wide, to 1, it is HEIGHT high. It is never lower than LEAST_HEIGHT.
    void SetMatchWidthOrHeight(float match);
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    Vec2 ToUnits(Vec2 pixel) const { return pixel / PixelsPerUnit(); }

    /// Brings places up to date at once, for whoever needs them before the frame's own layout.
    void LayoutNow();
    /// Layout and quads, as far as something changed. Answers whether anything did.
    bool Update();
    /// All its quads, put together for whoever wants to inspect them. They last until the next call.
    const Strokes& Painted();
    /// Whether an opaque frame or picture in it leaves nothing of the world to be seen.
    bool HidesWorld();
    /// Brings the graphics card's quads up to date.
    void Send();
    /// Into the bound target.
    void Draw();
    int DrawCalls() const;

    /// What a finger finds there: the topmost widget, or a small control close by. Or nothing.
    Widget* WidgetAt(Vec2 pixel);
    /// All that lie there, topmost first.
    std::vector<Widget*> WidgetsAt(Vec2 pixel, float touch = 0);
    /// Whether a finger on its middle finds it, or a part of it.
    bool CanReach(const Widget& widget);
    /// Where the middle of a widget is on the screen, in pixels, with all scales and motions.
    Vec2 PixelOf(const Widget& widget) const;

    static void LayoutAll();

protected:
    void OnCreated() override;
    void OnDestroyed() override;
    /// A screen is as large as the canvas, unless it says otherwise.
    void ArrangeContent(const Rect& inner) override;

private:
    void Fit();

    Painter _painter;
    Strokes _painted;
    std::unique_ptr<CanvasRenderer> _renderer;
    int _width = 1280, _height = 720;
    Vec4 _borderPixels{0};
    float _match = 0, _pixelsPerUnit = 1280 / WIDTH;
};
