#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"

class Button;
class DebugMenu;
class LogConsole;

/// Lies over all panels with the debug menu, the log and the performance overlay. F1 or a fourth finger opens and closes the
/// menu.
class DebugMenuRoot : public Component {
    OBJECT(DebugMenuRoot, Component)
public:
    /// Nothing, unless this is a developer's client.
    static DebugMenuRoot* Find();
    /// The menu, if there is one.
    static void Close();

    bool IsOpen() const { return _isOpen; }
    void SetIsOpen(bool open);
    bool ShowsConsole() const;
    void ShowConsole(bool show);
    void ShowPerformance(bool show);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    static bool GetPCToggle();
    static bool GetMobileToggle();

    Ref<DebugMenu> _canvas;
    Ref<Button> _closeButton;
    Ref<LogConsole> _console;
    Ref<Object> _performance;
    bool _isOpen = false;
};
