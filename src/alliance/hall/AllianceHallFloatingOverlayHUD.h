/*
 * Declares the panel that holds the altars' labels and moves them with the camera.
 */
#pragma once
#include "ui/Panel.h"

class AllianceHallFloatingLabel;
class AltarObjectBlob;
class Camera;

/// The labels over the altars.
class AllianceHallFloatingOverlayHUD : public Panel {
    OBJECT(AllianceHallFloatingOverlayHUD, Panel)
public:
    // Show and Hide switch the content alone; the panel stays as open or closed as it was.
    void Show() { _content->SetActive(true); }
    void Hide() { _content->SetActive(false); }
    void UpdateAltarInfo(const std::vector<Ref<AltarObjectBlob>>& altars);

protected:
    void OnOpen() override;
    void OnLateFrame() override;

private:
    void UpdatePosition(const AllianceHallFloatingLabel& label) const;

    std::vector<Ref<AllianceHallFloatingLabel>> _labels;
    Ref<Object> _content;
    // Empty until the panel opens.
    Ref<Camera> _camera;
};
