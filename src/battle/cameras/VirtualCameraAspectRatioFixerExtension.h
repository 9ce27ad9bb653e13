#pragma once
#include "engine/cameras/VirtualCamera.h"

/// Gives its virtual camera another field of view, or another place, on a tablet's narrow screen.
class VirtualCameraAspectRatioFixerExtension final : public VirtualCameraExtension {
    OBJECT(VirtualCameraAspectRatioFixerExtension, VirtualCameraExtension)
public:
    float MaxTabletAspectRatio = 1.5f;
    bool SetFoV = true;
    float DefaultFoV = 30, TabletFoV = 20;
    bool SetPosition = false;
    Vec3 DefaultPosition{0}, TabletPosition{0};

    void PostPipelineStageCallback(VirtualCamera& camera) override;
};
