/*
 * Writes the tablet or the default values into the virtual camera at each pipeline callback, so a
 * changed screen shape is picked up.
 */
#include "battle/cameras/VirtualCameraAspectRatioFixerExtension.h"
#include "engine/render/Camera.h"

FIELDS(VirtualCameraAspectRatioFixerExtension, MaxTabletAspectRatio, SetFoV, DefaultFoV, TabletFoV, SetPosition, DefaultPosition,
       TabletPosition)

void VirtualCameraAspectRatioFixerExtension::PostPipelineStageCallback(VirtualCamera& camera) {
    // With the default limit an aspect of 1.33 is a tablet, while exactly 1.5 is not.
    const bool isTablet = Camera::ScreenAspect() < MaxTabletAspectRatio;
    if (SetFoV)
        camera._fieldOfView = isTablet ? TabletFoV : DefaultFoV;
    if (SetPosition)
        camera.Owner().SetLocalPosition(isTablet ? TabletPosition : DefaultPosition);
}
