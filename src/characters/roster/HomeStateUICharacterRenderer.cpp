/*
 * Loads a unit's figure into the scene, keeps it framed by one of three cameras, and lets it turn,
 * attack and celebrate. SetCharacter starts an asynchronous load, and a counter of requests
 * discards a figure that arrives too late. Each frame OnFrame applies the finger's movement to the
 * angle and moves the camera rig towards the place and scale that suit the figure's bounds. A
 * change of camera shifts the rig so that the view doesn't jump, and the same gliding then carries
 * it home. SetCharacter needs TurnOn first, since a figure that arrives while the hall is off is
 * dropped.
 */
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AudioManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pattern.h"
#include "meta/home/HomeState.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

FIELDS(HomeStateUICharacterRenderer, _camera, _cameraNoHud, _cameraTavernBook, _cameraRig, _characterPreviewParent,
       _characterPreviewParentTavernBook, _celebration, _enableOnActivate, _celebrationAudio, _rotationFactor, _framedHeight,
       _framedHeightTavernBook)

static constexpr int CAMERA_PRIORITY = 10;
static constexpr float FACING_THE_CAMERA = 180, TAP_PIXELS = 15, TAP_SECONDS = 0.25f, GLIDES_PER_SECOND = 12,
                       LIGHT_SECONDS = 2.5f;

void HomeStateUICharacterRenderer::TurnOn() {
    for (const Ref<Object>& object : _enableOnActivate)
        object->SetActive(true);
    _camera->_priority = _cameraNoHud->_priority = _cameraTavernBook->_priority = CAMERA_PRIORITY;
    // Before _isOn is set, so that the rig starts in its own place instead of gliding in from an
    // earlier view.
    ResetCameraToBasic();
    _isOn = true;
}

void HomeStateUICharacterRenderer::TurnOff() {
    // Cleared first: UseCamera then skips the blend. At creation this is essential, because no
    // camera is in use yet whose place could be read.
    _isOn = _rotateCharacter = false;
    for (const Ref<Object>& object : _enableOnActivate)
        object->SetActive(false);
    _camera->_priority = _cameraNoHud->_priority = _cameraTavernBook->_priority = 0;
    ResetCameraToBasic();
    ClearCharacter();
}

void HomeStateUICharacterRenderer::ResetCameraToBasic() { EnableTavernBookCamera(false); }
void HomeStateUICharacterRenderer::EnableNoHudCamera(bool enabled) { UseCamera(enabled ? *_cameraNoHud : *_camera); }

void HomeStateUICharacterRenderer::EnableTavernBookCamera(bool enabled) {
    UseCamera(enabled ? *_cameraTavernBook : *_camera);
    _useTavernBookPosition = enabled;
}

/// The rig puts the new camera where the old one is, and then returns to its own place.
void HomeStateUICharacterRenderer::UseCamera(Camera& camera) {
    Transform rig;
    // Solves newRig * newCamera = oldRig * oldCamera, so that the picture stays still at the
    // moment of change. With the rig at x = 0, the old camera at 1 and the new one at 3, the rig
    // goes to -2 and the new camera stands at 1.
    if (_isOn)
        rig = Transform::From(_cameraRig->Local().Matrix() * _cameraInUse->Owner().Local().Matrix() *
                              glm::inverse(camera.Owner().Local().Matrix()));
    _cameraRig->SetLocal(rig);
    _cameraInUse = &camera;
    for (const Ref<Camera>& each : {_camera, _cameraNoHud, _cameraTavernBook})
        each->SetEnabled(each == _cameraInUse);
}

void HomeStateUICharacterRenderer::SetCharacter(const ::UnitData* unitData, const ::SkinData* skinData, Color blowoutColor) {
    // Asking again for the figure that is already there or on its way neither reloads it nor
    // interrupts it.
    if (unitData == _unitData && skinData == _skinData)
        return;
    ClearCharacter();
    _unitData = unitData;
    _skinData = skinData;
    if (unitData)
        Start(LoadModel(blowoutColor));
}

void HomeStateUICharacterRenderer::ClearCharacter() {
    // Makes any load still under way stale, so its figure won't appear after the clearing.
    _requests++;
    _unitData = nullptr;
    _skinData = nullptr;
    _characterPreviewParent->DestroyChildren();
    _characterPreviewParentTavernBook->DestroyChildren();
    _celebration->SetActive(false);
}

Task<> HomeStateUICharacterRenderer::LoadModel(Color blowoutColor) {
    const int request = _requests;
    const std::string name =
        co_await AssetReferenceUtility::LoadTemplate(_skinData ? _skinData->_skinAsset : _unitData->_modelAsset);
    // Everything may have changed during the wait. An unchanged counter also guarantees that
    // _unitData, used below, is still the one this load began with.
    if (IsDestroyed() || !_isOn || request != _requests)
        co_return;
    Object& model = *Templates::Instantiate(name, &ParentInUse());
    _characterPreview = model.GetOrAdd<UnitAnimationController>();
    auto* materials = model.GetOrAdd<UnitMaterialController>();
    materials->InitRenders();
    materials->SetXRayEffect(false);
    materials->SetBlowoutColor(blowoutColor);

    const UnitDisplayConfigData& config = _unitData->_tavernBookConfig;
    // A configured scale of zero counts as not set and leaves the model's own scale as it is.
    model.SetLocal({config.PositionOffset, Turned(config.RotationOffsetEulers),
                    model.Local().Scale * (config.Scale == Vec3(0) ? Vec3(1) : config.Scale)});
    materials->SetCenterOfMassDirty();
    SetAngle(FACING_THE_CAMERA);
}

UnitAnimationController* HomeStateUICharacterRenderer::CharacterPreview() const { return _characterPreview.Get(); }

// Both parents turn alike, so the angle holds in either view. The remainder keeps the number small
// however long the figure is turned: 370 becomes 10.
void HomeStateUICharacterRenderer::SetAngle(float degrees) {
    _lastRotationFactor = std::fmod(degrees, 360.f);
    _characterPreviewParent->SetLocalRotation(Turned({0, _lastRotationFactor, 0}));
    _characterPreviewParentTavernBook->SetLocalRotation(Turned({0, _lastRotationFactor, 0}));
}

void HomeStateUICharacterRenderer::OnFrame() {
    if (!_characterPreview)
        return;
    if (_rotateCharacter) {
        // The exchange stores the pointer for the next frame, so this is the movement since the
        // last one. The whole length counts, and only the sideways direction gives the sign: at
        // 0.25 degrees a pixel, a move of (30, 40) is 50 pixels long and turns the figure by -12.5
        // degrees.
        const Vec2 way = Input::Pointer() - std::exchange(_originalMousePos, Input::Pointer());
        SetAngle(_lastRotationFactor + glm::length(way) * _rotationFactor * (way.x > 0 ? -1.f : 1.f));
    }
    FrameModel();
}

void HomeStateUICharacterRenderer::FrameModel() {
    const Bounds bounds = _characterPreview->Owner().Get<UnitMaterialController>()->Bounds();
    const UnitDisplayConfigData& config = _unitData->_tavernBookConfig;
    // Heights are measured from the figure's parent, and the configured offsets then widen or
    // narrow what has to fit.
    const Vec3 bottom = Vec3(0, bounds.Low.y - ParentInUse().Position().y, 0) + config.CameraBottomOffset;
    const Vec3 top = Vec3(0, bounds.High.y - ParentInUse().Position().y, 0) + config.CameraTopOffset;
    const Vec3 place((bottom.x + top.x) / 2, bottom.y, (bottom.z + top.z) / 2);
    const float framedHeight = _useTavernBookPosition ? _framedHeightTavernBook : _framedHeight;
    // The rig stands at the figure's feet, and its scale pushes the cameras away from there. A
    // height of 3.6 against a framed 2.4 gives 1.5; smaller figures stay at 1, so the cameras
    // never come closer for them.
    const Vec3 scale(std::max(1.f, (top.y - bottom.y) / framedHeight));

    const Transform& rig = _cameraRig->Local();
    // The exponential makes the glide independent of the frame rate: a frame of 1/60 second covers
    // about 18 percent of the remaining way, and two of half that length cover the same. Unscaled
    // time keeps it moving when the game's time is slowed.
    const float share = 1 - std::exp(-GLIDES_PER_SECOND * Time::UnscaledDelta());
    _cameraRig->SetLocal({glm::mix(rig.Position, place, share), glm::slerp(rig.Rotation, Transform().Rotation, share),
                          glm::mix(rig.Scale, scale, share)});
}

void HomeStateUICharacterRenderer::Celebrate() {
    // Does nothing when the home state isn't the current one or has no renderer.
    if (HomeState* home = HomeState::Current(); home && home->ManageCharacterRenderer)
        home->ManageCharacterRenderer->DoCelebration();
}

void HomeStateUICharacterRenderer::DoCelebration() {
    if (!_characterPreview)
        return;
    _characterPreview->DoCelebration();
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUIFrom(Owner(), _celebrationAudio);
    // An earlier routine would otherwise put out the new light. If the second celebration began
    // after 2 seconds, the first would end it half a second later.
    _celebrating.Stop();
    _celebrating = StartRoutine(ShowCelebration());
}

Task<> HomeStateUICharacterRenderer::ShowCelebration() {
    _celebration->SetActive(false);  // one that is under way begins again
    _celebration->SetActive(true);
    co_await Seconds(LIGHT_SECONDS);
    _celebration->SetActive(false);
}

void HomeStateUICharacterRenderer::DoAttack() {
    if (_characterPreview)
        _characterPreview->DoBasicAttack();
}

void HomeStateUICharacterRenderer::OnFingerDown() {
    // A second press while one is held changes nothing, so the time and place of the first remain.
    if (std::exchange(_rotateCharacter, true))
        return;
    _timeDown = Time::Now();
    _originalMousePos = Input::Pointer();
}

void HomeStateUICharacterRenderer::OnTap() {
    if (glm::distance(_originalMousePos, Input::Pointer()) < TAP_PIXELS && Time::Now() - _timeDown < TAP_SECONDS)
        DoAttack();
}
