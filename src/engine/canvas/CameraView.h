#pragma once
#include "engine/canvas/Image.h"
#include "engine/render/Camera.h"

/// Shows what a camera sees in the image on its object. The camera needn't be live, or switched on.
class CameraView : public Component {
    OBJECT(CameraView, Component)
public:
    Optional<Camera> _camera;

protected:
    void OnLateFrame() override;

private:
    std::shared_ptr<GlTarget> _target;
};
