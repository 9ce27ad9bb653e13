#include "battle_hud/speech/SpeechEdge.h"
#include "engine/canvas/Canvas.h"

FIELDS(SpeechEdge)

static std::vector<SpeechEdge*> Shown;
void SpeechEdge::OnEnabled() { Shown.push_back(this); }
void SpeechEdge::OnDisabled() { std::erase(Shown, this); }

Rect SpeechEdge::Beside(const Rect& area, float top, float bottom) {
    const float GAP = 24;  // what hangs on its border counts, too
    float left = area.X, right = area.X + area.Width;
    for (const SpeechEdge* edge : Shown) {
        const Rect place = edge->Owner().Get<Widget>()->Place().Inside(-GAP, -GAP, -GAP, -GAP);
        if (place.Y >= bottom || place.Y + place.Height <= top)
            continue;
        if (place.X < Canvas::Screen().Place().Width / 2)
            left = std::max(left, place.X + place.Width);
        else
            right = std::min(right, place.X);
    }
    return {left, area.Y, right - left, area.Height};
}
