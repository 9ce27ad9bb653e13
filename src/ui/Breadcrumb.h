#pragma once
#include "engine/base/Ref.h"
#include <functional>
#include <memory>
#include <vector>

class GameState;
class Panel;

/// A screen that the player left on the way to another one, and how to come back to it.
class Breadcrumb {
public:
    virtual ~Breadcrumb() = default;
    virtual void Load() = 0;
    /// Whether he is there already.
    virtual bool IsHere() const { return false; }
    /// Whether it leads nowhere any more. Then the way back goes on to the one before.
    virtual bool IsOver() const { return false; }
};

/// Reopens a panel. One that doesn't draw itself when it is opened, or then forgets what was chosen, says how it shows that
/// again, or returns a richer one.
class BreadcrumbPanel : public Breadcrumb {
public:
    explicit BreadcrumbPanel(::Panel* panel, GameState* overrideState = nullptr);
    BreadcrumbPanel(::Panel* panel, std::function<void()> restore);
    void Load() override;
    bool IsHere() const override;
    /// Changes to that state, or without one to the home state, unless the game is in it.
    static void ReturnTo(GameState* state);

    Ref<::Panel> Panel;
    GameState* OverrideState;  // the home state when there is none

private:
    std::function<void()> _restore;
};

/// Screens that lie over one another, the lowest first. What lay over one that is over goes with it.
class BreadcrumbStack : public BreadcrumbPanel {
public:
    explicit BreadcrumbStack(const std::vector<::Panel*>& screens);
    void Load() override;
    bool IsHere() const override;
    bool IsOver() const override { return _steps.front()->IsOver(); }

private:
    std::vector<std::shared_ptr<Breadcrumb>> _steps;
};
