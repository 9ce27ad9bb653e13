/*
 * Puts its own sink in front of the log's, keeps the last lines under a lock, and writes them into
 * the text at most once a frame. Keep may run on a worker, so it touches only the lines and the
 * flag.
 */
#include "debug/menu/LogConsole.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"

FIELDS(LogConsole, _window, _group, _text, _hideButton)

static constexpr size_t MOST_LINES = 60, LONGEST_LINE = 300;

bool LogConsole::IsVisible() const { return _group->ActiveSelf(); }
void LogConsole::SetVisible(bool visible) { _group->SetActive(visible); }

void LogConsole::OnCreated() {
    _hideButton->OnClick.AddListener(this, [this] { SetVisible(false); });
    _sinkBefore = Log::SetSink({});  // known before any thread asks for it
    Log::SetSink([this](Log::Level level, std::string_view text) {
        Keep(level, text);
        _sinkBefore(level, text);
    });
}

void LogConsole::OnDestroyed() { Log::SetSink(_sinkBefore); }

void LogConsole::Keep(Log::Level level, std::string_view text) {
    static constexpr const char* MARKS[] = {"", "Warning: ", "ERROR: "};
    const std::lock_guard locked(_lock);
    _lines.push_back(MARKS[int(level)] + std::string(text.substr(0, LONGEST_LINE)));
    if (_lines.size() > MOST_LINES)
        _lines.pop_front();
    _hasNews = true;
}

void LogConsole::OnFrame() {
    std::string all;
    // While hidden, the && stops before the exchange, so the news stays marked until the console
    // is shown.
    if (const std::lock_guard locked(_lock); IsVisible() && std::exchange(_hasNews, false))
        for (const std::string& line : _lines)
            all += (all.empty() ? "" : "\n") + line;
    if (all.empty())
        return;
    // The lock is released by now, so a line logged during layout can't deadlock in Keep.
    _text->SetPlainText(std::move(all));
    Canvas::Screen().LayoutNow();
    _window->SetPosition(1);
}
