#include "combat/visuals/UnitMaterialController.h"
#include "engine/render/Figure.h"
#include "engine/render/Line.h"
#include "engine/scene/Object.h"

FIELDS(UnitMaterialController, DebugRenderTest1Max)

void UnitMaterialController::InitRenders() {
    if (!_renderers.empty())
        return;
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>()) {
        if (renderer->IsParticles() || dynamic_cast<Line*>(renderer))
            continue;
        _renderers.push_back({renderer, renderer->Material});
        const Vec4 line = renderer->Value(MaterialProperty::_OutlineColorVertex);
        _originalLineColor = {line.r, line.g, line.b, line.a};
        _originalLineStrength = renderer->Value(MaterialProperty::_OutlineWidth).x;
    }
    SetCenterOfMassDirty();
}

/// Such a thing goes with the pose, and projectiles are aimed at the centre.
static bool IsCarried(const Renderer& renderer) {
    const Figure* figure = renderer.Owner().GetInParents<Figure>();
    return figure && figure != &renderer;
}

Bounds UnitMaterialController::Bounds() {
    if (_haveCalculatedCenterOfMassThisFrame)
        return _bounds;
    std::optional<::Bounds> all;
    for (const Gathered& gathered : _renderers) {
        if (!gathered.Renderer || IsCarried(*gathered.Renderer))
            continue;
        if (all)
            all->Add(gathered.Renderer->WorldBounds());
        else
            all = gathered.Renderer->WorldBounds();
    }
    _haveCalculatedCenterOfMassThisFrame = all.has_value();
    return _bounds = all.value_or(::Bounds{Owner().Position(), Owner().Position()});
}

Vec3 UnitMaterialController::CenterOfMass() { return Bounds().Center(); }

void UnitMaterialController::EnableRenderers(bool enable) {
    for (const Gathered& gathered : _renderers)
        if (gathered.Renderer)
            gathered.Renderer->SetEnabled(enable && (!DebugRenderTest1Max || &gathered == &_renderers.front()));
}

void UnitMaterialController::Set(MaterialProperty property, Vec4 value) {
    for (const Gathered& gathered : _renderers)
        if (gathered.Renderer)
            gathered.Renderer->Properties.Set(property, value);
}

void UnitMaterialController::SetRendererOutline(const Color& color, std::optional<float> thickness) {
    Set(MaterialProperty::_OutlineColorVertex, color.ToVec4());
    if (thickness)
        Set(MaterialProperty::_OutlineWidth, {*thickness, 0, 0, 0});
}

void UnitMaterialController::ResetRendererOutline() { SetRendererOutline(_originalLineColor, _originalLineStrength); }

void UnitMaterialController::SetDefaultOutlineColor(const Color& color) {
    _originalLineColor = color;
    ResetRendererOutline();
}

void UnitMaterialController::SetBlowoutColor(const Color& color) { Set(MaterialProperty::_BlowoutColor, color.ToVec4()); }
void UnitMaterialController::SetDesaturated(float amount) { Set(MaterialProperty::_Desaturate, {amount, 0, 0, 0}); }

void UnitMaterialController::SetXRayEffect(bool isOn) {
    for (Gathered& gathered : _renderers) {
        auto copy =
            std::make_shared<MaterialProperties>(gathered.OriginalMaterial ? *gathered.OriginalMaterial : MaterialProperties());
        copy->Set(MaterialProperty::_L_F_XRAY_ON, isOn ? 1.f : 0.f);
        gathered.OriginalMaterial = copy;
        if (gathered.Renderer && !_overrideMaterialSource)
            gathered.Renderer->Material = copy;
    }
}

void UnitMaterialController::OverrideMaterials(std::shared_ptr<const MaterialProperties> material) {
    if (material == _overrideMaterialSource)
        return;
    _overrideMaterialSource = std::move(material);
    for (const Gathered& gathered : _renderers)
        if (Renderer* renderer = gathered.Renderer.Get()) {
            renderer->Material = _overrideMaterialSource;
            renderer->Properties.Clear();
        }
}

void UnitMaterialController::ClearOverrideMaterials() {
    if (!std::exchange(_overrideMaterialSource, nullptr))
        return;
    for (const Gathered& gathered : _renderers)
        if (gathered.Renderer)
            gathered.Renderer->Material = gathered.OriginalMaterial;
}
