#pragma once
#include "engine/cameras/VirtualCamera.h"

/// On the scene's one real camera: gives it the shot of the highest virtual camera, and blends when that becomes another. It goes
/// by the game's time, after everybody's OnFrame and before what is placed by the camera in OnLateFrame.
class CameraBrain final : public Component {
    OBJECT(CameraBrain, Component)
public:
    struct Blend {
        Ref<VirtualCamera> CamA, CamB;  // from and to
        Shot From;
        float Duration, Elapsed = 0;
    };

    /// As of its last frame; during a blend, the one that it goes to.
    VirtualCamera* ActiveVirtualCamera() const { return _live.Get(); }
    bool IsBlending() const { return _blend.has_value(); }
    const std::optional<Blend>& ActiveBlend() const { return _blend; }
    /// The next shot comes without a blend.
    void Cut();

protected:
    int FramePhase() const override { return std::numeric_limits<int>::max(); }
    void OnFrame() override;
    void OnDisabled() override { Cut(); }

private:
    void ChangeTo(VirtualCamera& camera);
    Shot Blended(const Shot& to, float seconds);

    Ref<VirtualCamera> _live;
    std::optional<Blend> _blend;
    std::optional<Shot> _shown;
};
