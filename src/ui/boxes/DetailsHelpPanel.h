/*
 * Declares the help panel; ShowHelpBox opens and fills it in one call.
 */
#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// A help text, long enough to be scrolled.
class DetailsHelpPanel : public Panel {
    OBJECT(DetailsHelpPanel, Panel)
public:
    // Returns the shared panel, whose text the next call replaces.
    static DetailsHelpPanel* ShowHelpBox(std::string header, std::string message);
    void ShowMessage(std::string header, std::string message);

    void Init() override;

protected:
    void OnOpen() override;

private:
    Ref<Text> _header, _message;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Scroll> _panelScrollRect;
};
