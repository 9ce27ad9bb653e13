/*
 * Gathers the names of the shape templates from the content's paths and makes layers, icons and
 * buttons from them. Load has to come first, as Find searches only what it gathered.
 */
#include "alliance/emblems/ShapePalette.h"
#include "engine/content/Content.h"

static constexpr std::string_view SHAPES = "parts/alliance/emblems/shapes/";

void ShapePalette::Load() {
    _names.clear();
    for (const std::string& path : Content::Paths(SHAPES, ".xml"))
        _names.push_back(std::filesystem::path(path).stem());
}

const std::string* ShapePalette::Find(std::string_view shapeId) const {
    // Part of a name is enough, and the first match wins. The pointer leads into _names, so it
    // holds only until the next Load.
    auto found = std::ranges::find_if(_names, [&](const std::string& name) { return name.find(shapeId) != name.npos; });
    return found == _names.end() ? nullptr : &*found;
}

ShapeLayer* ShapePalette::MakeLayer(const std::string& shapeId, Object& canvas) const {
    const std::string* name = Find(shapeId);
    if (!name)
        return nullptr;
    Object* layer = Templates::Instantiate(*name, &canvas);
    // The object is called by the id asked for, not by the template's full name; Shape and the
    // workshop's files store this name.
    layer->SetName(shapeId);
    return layer->GetOrAdd<ShapeLayer>();
}

Widget* ShapePalette::MakeIcon(std::string_view shapeId, Object& place, float size) const {
    auto* icon = Templates::Instantiate(*Find(shapeId), &place)->Get<Widget>();
    // A template that is 176 along the first axis is scaled by 0.5 for a size of 88.
    icon->SetScale(size / std::as_const(*icon).Layout().Size[0].Value);
    return icon;
}

void ShapePalette::List(const TemplateOf<Button>& cell, Object& place,
                        const std::function<void(const std::string& name)>& onChosen) const {
    const float ICON_SIZE = 88;
    for (const std::string& name : _names) {
        Ref<Button> made = cell.Instantiate(&place);
        made->Owner().SetName(name);
        MakeIcon(name, made->Owner(), ICON_SIZE);
        made->OnClick.AddListener([onChosen, name] { onChosen(name); });
    }
}
