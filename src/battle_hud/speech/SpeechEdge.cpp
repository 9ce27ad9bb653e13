#include "battle_hud/speech/SpeechEdge.h"
#include "engine/canvas/Widget.h"

FIELDS(SpeechEdge)

static std::vector<SpeechEdge*> Shown;
void SpeechEdge::OnEnabled() { Shown.push_back(this); }
void SpeechEdge::OnDisabled() { std::erase(Shown, this); }

float SpeechEdge::Right(float top, float bottom) {
    const float GAP = 24;  // what hangs on its border counts, too
    float right = 0;
    for (const SpeechEdge* edge : Shown)
        if (const Rect place = edge->Owner().Get<Widget>()->Place().Inside(-GAP, -GAP, -GAP, -GAP);
            place.Y < bottom && place.Y + place.Height > top)
            right = std::max(right, place.X + place.Width);
    return right;
}
