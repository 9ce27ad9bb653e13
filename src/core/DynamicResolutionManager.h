#pragma once
#include "engine/scene/Component.h"

enum class PlayerPrefsGraphicsQuality : int;

/// Draws the world in fewer pixels than the screen has, as the player's choice of quality says. Nothing changes by itself meanwhile.
class DynamicResolutionManager : public Component {
    OBJECT(DynamicResolutionManager, Component)
public:
    float maxResolutionWidthScale = 1, maxResolutionHeightScale = 1;
    float minResolutionWidthScale = 0.5f, minResolutionHeightScale = 0.5f;
    float scaleWidthIncrement = 0.1f, scaleHeightIncrement = 0.1f;

    void SetScreenRes(PlayerPrefsGraphicsQuality quality);
    /// Shares of the screen's own resolution.
    void SetScreenRes(float widthScale, float heightScale);
    void IncreaseScreenRes();
    void DecreaseScreenRes();

private:
    float _widthScale = 1, _heightScale = 1;
};
