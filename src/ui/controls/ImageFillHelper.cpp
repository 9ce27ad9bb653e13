/*
 * Maps a fill onto the remap range and hands the result to an Image, or else to a Slider within
 * its own limits.
 */
#include "ui/controls/ImageFillHelper.h"
#include "engine/canvas/Controls.h"

FIELDS(ImageFillHelper, _image, _fill, _remapRange)

void ImageFillHelper::SetFill(float fill) {
    _fill = fill;
    const Object& shown = _image ? _image->Owner() : Owner();
    // With a range of 0.1 to 0.9, a fill of 0.25 gives 0.1 + 0.8 * 0.25 = 0.3.
    float share = _remapRange.x + (_remapRange.y - _remapRange.x) * std::clamp(fill, 0.f, 1.f);
    if (auto* image = shown.Get<Image>())
        image->SetFillAmount(share);
    else if (auto* bar = shown.Get<Slider>())
        bar->SetValueSilently(bar->_minValue + (bar->_maxValue - bar->_minValue) * share);
}
