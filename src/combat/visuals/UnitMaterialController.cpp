#include "combat/visuals/UnitMaterialController.h"
#include "assets/RandomUtility.h"
#include "assets/TagUtility.h"
#include "engine/render/Figure.h"
#include "engine/render/Line.h"
#include "engine/scene/Object.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"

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

void UnitMaterialController::OnCreated() {
    _figure = Owner().GetInChildren<Figure>();
    const UnitFaceAnimationData& everybodys = Records().Globals()->_combatGlobals->_faceData;
    if (!_faceData && everybodys._defaultState.IsValid())
        SetFaceData(&everybodys);
}

void UnitMaterialController::SetFaceData(const UnitFaceAnimationData* data) {
    _faceData = data;
    ResetFace();
}

void UnitMaterialController::ResetFace() {
    if (_faceData)
        SetState(_faceData->_defaultState, UnitFaceState::Neutral);
}

void UnitMaterialController::Blink() {
    if (_faceData)
        SetState(_faceData->_blinkState, UnitFaceState::Blink);
}

void UnitMaterialController::DoEmote(std::string_view name) {
    if (!_faceData)
        return;
    auto isMeant = [&](const UnitFaceAnimationState& emote) { return TagUtility::MatchTag(emote.Name, name); };
    const auto emote = std::ranges::find_if(_faceData->_emotes, isMeant);
    if (emote != _faceData->_emotes.end())
        SetState(*emote, UnitFaceState::Emote);
}

void UnitMaterialController::SetState(const UnitFaceAnimationState& data, UnitFaceState state) {
    if (!data.IsValid())
        return Log::Error(Owner().Name() + " failed to set face state " + data.Name + ". not valid. missing frames");
    _faceStateStartTime = Time::Now();
    _faceStateData = &data;
    _faceState = state;
    if (state == UnitFaceState::Neutral && _faceData) {
        const Vec2 rate(_faceData->_blinkRateMin, _faceData->_blinkRateMax);
        _nextBlinkTime = Time::Now() + RandomUtility::RandomInRange(rate, Random::Cosmetic());
        ShowFrames(0, 0);
    }
}

void UnitMaterialController::OnFrame() {
    if (_faceState == UnitFaceState::Neutral) {
        if (_faceData && Time::Now() > _nextBlinkTime)
            Blink();
        return;
    }
    const UnitFaceAnimationState& data = *_faceStateData;
    const size_t eyes = data.EyeFrames.size(), mouths = data.MouthFrames.size();
    const float since = Time::Now() - _faceStateStartTime;
    const size_t frame = data.FrameLength > 0 ? size_t(since / data.FrameLength) : 0;
    const bool isOver = data.Duration > 0 ? since >= data.Duration : data.FrameLength <= 0 || frame >= eyes;
    if (isOver)
        ResetFace();
    else if (data.Duration > 0)
        ShowFrames(frame % eyes, frame % eyes % mouths);
    else
        ShowFrames(frame, std::min(frame, mouths - 1));
}

void UnitMaterialController::ShowFrames(size_t eyes, size_t mouth) {
    SetUVs(_faceStateData->EyeFrames[eyes], _faceStateData->UseEmoteSheet ? 1 : 0, _faceStateData->MouthFrames[mouth]);
}

void UnitMaterialController::SetUVs(Vec2 eyes, float eyeType, Vec2 mouth) {
    if (!_figure || _overrideMaterialSource)
        return;
    Face face{.Eyes = eyes.x, .Brows = eyes.y, .Smile = mouth.x, .Mouth = mouth.y};
    if (eyeType > 0) {
        face.Arcs = eyes.x;
        face.Eyes = 0.25f;  // of a head without arcs
    }
    _figure->SetFace(face);
}
