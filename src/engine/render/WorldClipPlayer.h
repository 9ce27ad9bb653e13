#pragma once
#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Object.h"

/// Plays a clip on a thing in the world, by the game's time: in metres and degrees along the thing's own axes, from where it
/// stood when it was first shown.
class WorldClipPlayer : public ClipPlayer {
    OBJECT(WorldClipPlayer, ClipPlayer)
public:
    const Clip& Played() const override;

protected:
    void Show(const Clip& clip, float seconds) override;
    float FrameTime() const override;
    void OnCloned(const Component& from) override;

private:
    std::optional<Transform> _rest;
};
