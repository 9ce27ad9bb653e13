/*
 * Counts frames and unscaled seconds, and rewrites the text when half a second has gathered. The
 * rate is thus an average: 30 frames in 0.5 seconds show as 60.0.
 */
#include "debug/menu/PerformanceOverlay.h"
#include "assets/CanvasUtility.h"
#include "engine/canvas/Text.h"
#include "services/DynamicResolutionManager.h"
#include "services/MemoryMonitor.h"
#include "services/ServiceLocator.h"

FIELDS(PerformanceOverlay, _text, _memory)

static constexpr float INTERVAL = 0.5f;

void PerformanceOverlay::OnEnabled() { CanvasUtility::LetTouchesThrough(Owner()); }

void PerformanceOverlay::OnFrame() {
    _frames++;
    _seconds += Time::UnscaledDelta();
    if (_seconds < INTERVAL)
        return;
    auto* resolution = ServiceLocator::Get<DynamicResolutionManager>();
    resolution->UpdateFrameTimingPerformance();
    // Reads and resets both counters for the next stretch. The return above keeps the divisor from
    // being zero.
    const float rate = float(std::exchange(_frames, 0)) / std::exchange(_seconds, 0);
    _text->SetText(Format("{0:N1} frames a second\n{1}\nMemory: {2:N0} of {3:N0} MB", rate, resolution->GetDebugText(),
                          _memory->Allocated(), _memory->Reserved()));
}
