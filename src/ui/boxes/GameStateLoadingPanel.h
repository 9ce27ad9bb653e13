#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// What the player sees while a game state loads: a line of text, a percentage and a bar.
class GameStateLoadingPanel : public Panel {
    OBJECT(GameStateLoadingPanel, Panel)
public:
    /// From 0 to 1.
    void SetProgress(float fraction);
    void SetLoadingText(std::string text) { _loadingText->SetText(std::move(text)); }

private:
    Ref<Text> _loadingText, _percentLoaded;
    Ref<Slider> _progressBar;
};
