/*
 * Sets how far the canvas goes by its height, and again when its pixel size changes: 2400 by 1000
 * gives 2.4 and so 0.44, 1920 by 1080 gives 0.
 */
#include "ui/CanvasScalerHelper.h"
#include "engine/canvas/Canvas.h"

FIELDS(CanvasScalerHelper)

void CanvasScalerHelper::OnFrame() {
    const float VERY_WIDE = 2.4f, MATCH_WHEN_VERY_WIDE = 0.44f;
    auto* scaler = Owner().Get<Canvas>();
    if (!scaler)
        return Log::Error("missing Canvas scaler compoonent");
    if (scaler->PixelWidth() == _width && scaler->PixelHeight() == _height)
        return;
    _width = scaler->PixelWidth();
    _height = scaler->PixelHeight();
    scaler->SetMatchWidthOrHeight(float(_width) / float(_height) >= VERY_WIDE ? MATCH_WHEN_VERY_WIDE : 0);
}
