/*
 * Turns a tap on its object's text into a signal that carries the value of the link under it; a
 * tap beside a link raises nothing.
 */
#include "engine/canvas/TextLinks.h"
#include "engine/canvas/Text.h"

FIELDS(TextLinks)

void TextLinks::OnCreated() { Ref<Text>(Owner().Get<Text>())->SetTakesHits(true); }

void TextLinks::OnPointerClick(const PointerEvent& event) {
    Text* text = Owner().Get<Text>();
    if (std::string link = text ? text->LinkAt(event.Pixel) : ""; !link.empty())
        OnLinkClicked.Invoke(link);
}
