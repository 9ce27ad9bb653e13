#include "engine/render/Renderer.h"
#include <algorithm>

FIELDS(Renderer)

static std::vector<Renderer*> Running;
const std::vector<Renderer*>& Renderer::All() { return Running; }
void Renderer::OnEnabled() { Running.push_back(this); }
void Renderer::OnDisabled() { std::erase(Running, this); }

void Renderer::OnCloned(const Component& from) {
    auto& other = static_cast<const Renderer&>(from);
    Properties = other.Properties;
    Material = other.Material;
}

Vec4 Renderer::Value(MaterialProperty property) const {
    return Properties.Has(property) || !Material ? Properties.Get(property) : Material->Get(property);
}

void Renderer::FillLook(WorldItem& item) const {
    auto color = [&](MaterialProperty property) {
        Vec4 value = Value(property);
        return LinearColor({value.r, value.g, value.b, value.a});
    };
    item.Color = color(MaterialProperty::_Color);
    item.Blowout = color(MaterialProperty::_BlowoutColor);
    item.Emission = Vec3(color(MaterialProperty::_EmissionColor));
    item.Outline = Value(MaterialProperty::_OutlineColorVertex);
    item.OutlineWidth = Value(MaterialProperty::_OutlineWidth).x;
    item.Desaturate = Value(MaterialProperty::_Desaturate).x;
    item.ShinesThrough = Value(MaterialProperty::_L_F_XRAY_ON).x > 0;
}
