#pragma once
#include "engine/base/MemberName.h"
#include "engine/render/MaterialProperties.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"

class Figure;
class Renderer;
struct UnitFaceAnimationData;
struct UnitFaceAnimationState;

ENUM(UnitFaceState, Neutral, Blink, Emote)

/// Tints, outlines, hides and measures all that a unit's model is drawn with, and plays its face.
class UnitMaterialController : public Component {
    OBJECT(UnitMaterialController, Component)
public:
    bool DebugRenderTest1Max = false;  // only the first renderer is ever switched on

    /// Gathers what is there now, once: effects that are attached later keep their own look.
    void InitRenders();
    /// Both stay as they are until they are marked dirty. Neither follows the figure's pose.
    Vec3 CenterOfMass();
    ::Bounds Bounds();
    void SetCenterOfMassDirty() { _haveCalculatedCenterOfMassThisFrame = false; }

    void EnableRenderers(bool enable);
    void SetRendererOutline(const Color& color, std::optional<float> thickness = {});
    void ResetRendererOutline();
    void SetDefaultOutlineColor(const Color& color);
    /// Laid over the model as far as its alpha says.
    void SetBlowoutColor(const Color& color);
    void SetDesaturated(float amount);
    void SetXRayEffect(bool isOn);
    void OverrideMaterials(std::shared_ptr<const MaterialProperties> material);
    void ClearOverrideMaterials();

    /// One that isn't set is that of the combat's globals. Without any, the face stays as it is made.
    const UnitFaceAnimationData* FaceData() const { return _faceData; }
    void SetFaceData(const UnitFaceAnimationData* data);
    const UnitFaceAnimationState* StateData() const { return _faceStateData; }
    std::string FaceState() const { return MemberName(_faceState); }
    /// Whatever its case. Nothing happens for a name that the face doesn't know.
    void DoEmote(std::string_view name);
    void Blink();
    void ResetFace();
    void SetState(const UnitFaceAnimationState& data, UnitFaceState state);
    /// See UnitFaceAnimationState for what the numbers mean.
    void SetUVs(Vec2 eyes, float eyeType, Vec2 mouth);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    struct Gathered {
        Ref<::Renderer> Renderer;
        std::shared_ptr<const MaterialProperties> OriginalMaterial;
    };
    void Set(MaterialProperty property, Vec4 value);
    void ShowFrames(size_t eyes, size_t mouth);

    std::vector<Gathered> _renderers;
    ::Bounds _bounds;
    Color _originalLineColor{0, 0, 0, 0};
    float _originalLineStrength = 0;
    std::shared_ptr<const MaterialProperties> _overrideMaterialSource;
    bool _haveCalculatedCenterOfMassThisFrame = false;
    Ref<Figure> _figure;
    const UnitFaceAnimationData* _faceData = nullptr;
    const UnitFaceAnimationState* _faceStateData = nullptr;
    UnitFaceState _faceState = UnitFaceState::Neutral;
    float _nextBlinkTime = 0, _faceStateStartTime = 0;
};
