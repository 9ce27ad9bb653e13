#pragma once
#include "alliance/emblems/ShapeLayer.h"
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"

/// The shapes that emblems are made of: all templates of one folder, by their names, in the order of their paths.
class ShapePalette {
public:
    void Load();
    const std::vector<std::string>& Names() const { return _names; }
    /// The first one whose name contains this, or nothing.
    const std::string* Find(std::string_view shapeId) const;

    /// In the middle of the canvas, on top, and called `shapeId`. Nothing for an unknown shape.
    ShapeLayer* MakeLayer(const std::string& shapeId, Object& canvas) const;
    /// The shape alone, as large as that.
    Widget* MakeIcon(std::string_view shapeId, Object& place, float size) const;
    /// A button for each.
    void List(const TemplateOf<Button>& cell, Object& place, const std::function<void(const std::string& name)>& onChosen) const;

private:
    std::vector<std::string> _names;
};
