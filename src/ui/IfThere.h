#pragma once
#include "engine/canvas/Controls.h"

/// For elements that a template may leave out: each of these does nothing without its element.
namespace IfThere {

template <class T> void Show(const Ref<T>& element, bool show) {
    if (element)
        element->SetActive(show);
}
/// Of a row of stars or hearts.
template <class T> void ShowFirst(const std::vector<Ref<T>>& elements, int count) {
    for (int i = 0; const Ref<T>& element : elements)
        element->SetActive(i++ < count);
}
inline void SetText(const Ref<Text>& text, std::string value) {
    if (text)
        text->SetText(std::move(value));
}
inline void SetSprite(const Ref<Image>& image, const AssetReference& sprite) {
    if (image)
        image->SetSprite(sprite);
}
inline void SetValue(const Ref<Slider>& bar, float value) {
    if (bar)
        bar->SetValue(value);
}
/// Without a colour it has its template's again.
inline void SetColor(const Ref<Widget>& widget, std::optional<Color> color) {
    if (widget)
        color ? widget->SetColor(*color) : widget->ResetInk();
}

}  // namespace IfThere
