/*
 * Shows a warning for `_duration` seconds: Setup sets the end time, and OnFrame closes the panel
 * once that is reached.
 */
#include "ui/boxes/ErrorStingerPanel.h"
#include "services/DebugMember.h"
#include "ui/Reopen.h"

FIELDS(ErrorStingerPanel, _duration, _text)
DEBUG_MEMBER(ErrorStingerPanel::DebugTest, DebugKeyPressAttribute{Key::Alpha2})

void ErrorStingerPanel::Show(std::string message) { Reopen<ErrorStingerPanel>()->Setup(std::move(message)); }

void ErrorStingerPanel::Init() {
    Panel::Init();
    for (auto* widget : Owner().GetAllInChildren<Widget>(true))
        widget->SetTakesHits(false);  // the player goes on with what he was doing
}

void ErrorStingerPanel::Setup(std::string message) {
    // A new message starts the full time again.
    _endTime = Time::Now() + _duration;
    _text->SetText(std::move(message));
    // Replays the animation for a message that replaces another.
    if (_animator)
        _animator->Restart();
}

void ErrorStingerPanel::OnFrame() {
    if (Time::Now() >= _endTime)
        Close(true);
}
