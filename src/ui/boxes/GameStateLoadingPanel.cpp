/*
 * Shows loading progress, then keeps its canvas on after closing until the images of the screens
 * behind are prepared, or two seconds have passed.
 */
#include "ui/boxes/GameStateLoadingPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include <ranges>

FIELDS(GameStateLoadingPanel, _loadingText, _percentLoaded, _progressBar)

static constexpr double LONGEST_STAY = 2;  // seconds

void GameStateLoadingPanel::SetProgress(float fraction) {
    _percentLoaded->SetText(Format("{0:P}", fraction));
    _progressBar->SetValue(fraction);
}

void GameStateLoadingPanel::StayUntilPicturesCome() {
    // Closing has turned the canvas off.
    EnableCanvas(true);
    StartRoutine(HideWhenPicturesCame());
}

/// Those of all screens down to one that hides the others. All are asked, so that they are unpacked side by side.
bool GameStateLoadingPanel::HavePicturesCome() const {
    bool all = true;
    // Starts with the last child, which is drawn on top.
    for (const Object* screen : std::views::reverse(Canvas::Screen().Owner().Children())) {
        const auto* panel = screen->Get<Panel>();
        if (panel == this || !screen->ActiveSelf())
            continue;
        // Prepare stands left of &&, so it is called even after another image wasn't ready.
        for (Image* image : screen->GetAllInChildren<Image>())
            all = image->Prepare() && all;
        if (panel && panel->State() == PanelState::Open && panel->PanelType() == PanelType::FullScreen)
            break;
    }
    return all;
}

Task<> GameStateLoadingPanel::HideWhenPicturesCame() {
    // Unscaled time runs on when the game's time is paused.
    for (const double latest = Time::Unscaled() + LONGEST_STAY; !HavePicturesCome() && Time::Unscaled() < latest;)
        co_await NextFrame();
    // If the panel was opened again meanwhile, its canvas must stay on.
    if (State() != PanelState::Open)
        EnableCanvas(false);
}
