#pragma once
#include "engine/base/AssetReference.h"
#include "engine/base/Color.h"
#include "engine/scene/Object.h"

class Camera;
class UnitAnimationController;
struct SkinData;
struct UnitData;

/// The hall of the home scene in which one figure stands large, is turned by a finger, and celebrates.
class HomeStateUICharacterRenderer : public Component {
    OBJECT(HomeStateUICharacterRenderer, Component)
public:
    /// DoCelebration of the home state's, while that is the current state.
    static void Celebrate();

    void TurnOn();
    void TurnOff();
    void ResetCameraToBasic();
    /// It has the figure at the left, beside a pane.
    void EnableNoHudCamera(bool enabled);
    void EnableTavernBookCamera(bool enabled);

    /// Without a skin, the unit's own figure. It appears when it is loaded. Opaque black makes a silhouette of it.
    void SetCharacter(const ::UnitData* unitData, const ::SkinData* skinData, Color blowoutColor = {0, 0, 0, 0});
    void ClearCharacter();
    const ::UnitData* UnitData() const { return _unitData; }
    const ::SkinData* SkinData() const { return _skinData; }
    UnitAnimationController* CharacterPreview() const;

    void DoCelebration();
    void DoAttack();
    void OnFingerDown();
    void OnFingerUp() { _rotateCharacter = false; }
    void OnTap();

protected:
    void OnCreated() override { TurnOff(); }

private:
    void OnFrame() override;
    void UseCamera(Camera& camera);
    Object& ParentInUse() const { return _useTavernBookPosition ? *_characterPreviewParentTavernBook : *_characterPreviewParent; }
    Task<> LoadModel(Color blowoutColor);
    void SetAngle(float degrees);
    void FrameModel();
    Task<> ShowCelebration();

    Ref<Camera> _camera, _cameraNoHud, _cameraTavernBook;
    Ref<Object> _cameraRig;  // carries all three: it backs away from a tall figure, and glides from one view to the next
    Ref<Object> _characterPreviewParent, _characterPreviewParentTavernBook, _celebration;
    std::vector<Ref<Object>> _enableOnActivate;
    AssetReference _celebrationAudio;
    float _rotationFactor = 0.25f;  // degrees a pixel
    // The tallest figure that the cameras hold from where they stand. The book shows it in a window.
    float _framedHeight = 2.4f, _framedHeightTavernBook = 1.95f;

    const ::UnitData* _unitData = nullptr;
    const ::SkinData* _skinData = nullptr;
    Ref<UnitAnimationController> _characterPreview;
    Ref<Camera> _cameraInUse;
    Routine _celebrating;
    Vec2 _originalMousePos{0};
    float _lastRotationFactor = 0, _timeDown = 0;
    int _requests = 0;  // only the last one's figure is shown
    bool _rotateCharacter = false, _isOn = false, _useTavernBookPosition = false;
};
