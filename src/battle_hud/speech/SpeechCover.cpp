#include "battle_hud/speech/SpeechCover.h"
#include "battle_hud/speech/SpeechBubblePanel.h"
#include "engine/base/Time.h"
#include "ui/UIManager.h"

FIELDS(SpeechCover)

void SpeechCover::OnFrame() {
    const float GAP = 12;  // what hangs on its border counts, too
    const float FADES_PER_SECOND = 6;
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (!uiManager)  // in a picture
        return;
    auto& widget = *Owner().Get<Widget>();
    const bool isInTheWay = uiManager->IsOpen<SpeechBubblePanel>() &&
                            uiManager->Get<SpeechBubblePanel>()->IsAnyIn(widget.Place().Inside(-GAP, -GAP, -GAP, -GAP));
    const float step = FADES_PER_SECOND * Time::UnscaledDelta();
    widget.SetAlpha(std::clamp(widget.Alpha() + (isInTheWay ? -step : step), 0.f, 1.f));
}
