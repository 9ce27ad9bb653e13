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
    /// It has closed, but hides what lies behind it until that has its pictures.
    void StayUntilPicturesCome();

private:
    bool HavePicturesCome() const;
    Task<> HideWhenPicturesCame();

    Ref<Text> _loadingText, _percentLoaded;
    Ref<Slider> _progressBar;
};
