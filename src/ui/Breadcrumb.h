#pragma once
#include "engine/base/Ref.h"

class GameState;
class Panel;

/// A screen that the player left on the way to another one, and how to come back to it.
class Breadcrumb {
public:
    virtual ~Breadcrumb() = default;
    virtual void Load() = 0;
};

/// Reopens a panel. Panels that must restore a selection return a richer one.
class BreadcrumbPanel : public Breadcrumb {
public:
    explicit BreadcrumbPanel(::Panel* panel, GameState* overrideState = nullptr);
    void Load() override;
    /// Changes to that state, or without one to the home state, unless the game is in it.
    static void ReturnTo(GameState* state);

    Ref<::Panel> Panel;
    GameState* OverrideState;  // the home state when there is none
};
