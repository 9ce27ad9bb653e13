#include "battle_hud/speech/SpeechBubblePanel.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle_hud/panels/RaidTrackerPanel.h"
#include "battle_hud/panels/RaidWarningPanel.h"
#include "engine/base/Time.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(SpeechBubblePanel, _speechBubblePrefab, _content, _contentPositionRestriction)

void SpeechBubblePanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_poolManager);
}

void SpeechBubblePanel::SpawnBubble(TargetRef source, std::string text, float maxDuration) {
    Ref<FancySpeechBubble> bubble = _poolManager->RetrieveOrInstantiate(_speechBubblePrefab, &_content->Owner());
    bubble->Set(std::move(text));
    _uiManager->RootCanvas().LayoutNow();  // where it may stand depends on its size
    UpdatePosition(_activeBubbles.emplace_back(bubble, source, Time::Now(), maxDuration));
}

void SpeechBubblePanel::ClearAll() {
    for (const ActiveSpeechBubble& active : std::exchange(_activeBubbles, {}))
        _poolManager->Release(&active.Bubble->Owner());
}

void SpeechBubblePanel::OnLateFrame() {
    std::erase_if(_activeBubbles, [this](const ActiveSpeechBubble& active) {
        bool isOver = !active.Anchor || active.Anchor->IsDestroyed() || active.SpawnTime + active.Duration < Time::Now();
        if (isOver)
            _poolManager->Release(&active.Bubble->Owner());
        return isOver;
    });
    for (const ActiveSpeechBubble& active : _activeBubbles)
        UpdatePosition(active);
}

/// Under the warnings and beside the meter, which would hide it.
Rect SpeechBubblePanel::FreeArea() const {
    const Rect area = _contentPositionRestriction->Place();
    return area.Inside(std::max(0.f, _uiManager->Get<RaidTrackerPanel>()->RightEdge() - area.X),
                       std::max(0.f, _uiManager->Get<RaidWarningPanel>()->LowerEdge() - area.Y), 0, 0);
}

void SpeechBubblePanel::UpdatePosition(const ActiveSpeechBubble& active) const {
    const Camera* camera = Camera::Live();
    if (!camera)
        return;
    const Canvas& canvas = _uiManager->RootCanvas();
    auto flipped = [&](Vec2 point) { return Vec2(point.x, canvas.Place().Height - point.y); };
    Vec2 head = CanvasUtility::WorldToCanvas(canvas, active.Anchor->Top(), *camera);
    Vec2 place = flipped(UIUtility::GetBoundsCorrectedPosition(FreeArea(), flipped(head), active.Bubble->Size() / 2.f));
    CanvasUtility::StandOn(*active.Bubble->Owner().Get<Widget>(), canvas, place);
    active.Bubble->PointAt(head.x - place.x);
}
