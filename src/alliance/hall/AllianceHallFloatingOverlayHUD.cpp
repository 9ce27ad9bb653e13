/*
 * Keeps a label over each altar of the hall. UpdateAltarInfo hands the altars to the labels, and
 * in each late frame the active ones are moved to where their altar appears on the canvas.
 */
#include "alliance/hall/AllianceHallFloatingOverlayHUD.h"
#include "alliance/hall/AllianceHallFloatingLabel.h"
#include "assets/CanvasUtility.h"
#include "ui/FillRows.h"
#include "ui/UIManager.h"

FIELDS(AllianceHallFloatingOverlayHUD, _labels, _content)

void AllianceHallFloatingOverlayHUD::OnOpen() {
    Panel::OnOpen();
    // Taken anew at each opening, since another camera may be live by then. Without one the labels
    // aren't moved.
    _camera = Camera::Live();
}

void AllianceHallFloatingOverlayHUD::UpdateAltarInfo(const std::vector<Ref<AltarObjectBlob>>& altars) {
    FillRows(_labels, altars,
             [](AllianceHallFloatingLabel& label, const Ref<AltarObjectBlob>& altar) { label.Init(altar.Get()); });
}

void AllianceHallFloatingOverlayHUD::OnLateFrame() {
    if (_camera)
        for (const Ref<AllianceHallFloatingLabel>& label : _labels)
            if (label->ActiveAndEnabled())
                UpdatePosition(*label);
}

void AllianceHallFloatingOverlayHUD::UpdatePosition(const AllianceHallFloatingLabel& label) const {
    const Canvas& canvas = _uiManager->RootCanvas();
    CanvasUtility::StandOn(*label.Owner().Get<Widget>(), canvas,
                           CanvasUtility::WorldToCanvas(canvas, label.WorldPos(), *_camera));
}
