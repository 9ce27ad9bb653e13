#include "battle_hud/speech/SpeechBubblePanel.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle_hud/panels/RaidWarningPanel.h"
#include "battle_hud/speech/SpeechEdge.h"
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

bool SpeechBubblePanel::IsAnyIn(const Rect& place) const {
    return std::ranges::any_of(_activeBubbles, [&](const ActiveSpeechBubble& active) {
        const Rect covered = Overlap(place, active.Bubble->Place());
        return covered.Width > 0 && covered.Height > 0;
    });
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

/// Under the warnings, which would hide it.
Rect SpeechBubblePanel::FreeArea() const {
    const Rect area = _contentPositionRestriction->Place();
    return area.Inside(0, std::max(0.f, _uiManager->Get<RaidWarningPanel>()->LowerEdge() - area.Y), 0, 0);
}

void SpeechBubblePanel::UpdatePosition(const ActiveSpeechBubble& active) const {
    const Camera* camera = Camera::Live();
    if (!camera)
        return;
    const Canvas& canvas = _uiManager->RootCanvas();
    auto flipped = [&](Vec2 point) { return Vec2(point.x, canvas.Place().Height - point.y); };
    const Vec2 head = CanvasUtility::WorldToCanvas(canvas, active.Anchor->Top(), *camera), size = active.Bubble->Size();
    auto placeIn = [&](const Rect& area) { return UIUtility::GetBoundsCorrectedPosition(area, flipped(head), size / 2.f); };
    const Rect area = FreeArea();
    const float foot = placeIn(area).y;
    const Vec2 place = flipped(placeIn(SpeechEdge::Beside(area, foot - size.y, foot)));
    CanvasUtility::StandOn(*active.Bubble->Owner().Get<Widget>(), canvas, place);
    active.Bubble->PointAt(head.x - place.x);
}
