#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"
#include <deque>
#include <mutex>

class Button;
class Scroll;
class Text;

/// Reads along with the log, and shows its last lines over the game.
class LogConsole : public Component {
    OBJECT(LogConsole, Component)
public:
    bool IsVisible() const;
    void SetVisible(bool visible);

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Keep(Log::Level level, std::string_view text);

    Ref<Scroll> _window;
    Ref<Object> _group;
    Ref<Text> _text;
    Ref<Button> _hideButton;

    Log::Sink _sinkBefore;
    std::mutex _lock;  // workers log too
    std::deque<std::string> _lines;
    bool _hasNews = false;
};
