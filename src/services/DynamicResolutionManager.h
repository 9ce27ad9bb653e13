#pragma once
#include "engine/scene/Component.h"

enum class PlayerPrefsGraphicsQuality : int;

/// Draws the world in fewer pixels than the screen has, as the player's choice of quality says. Nothing changes by itself
/// meanwhile.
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

    // For the debug tools.
    static void Debug_IncreaseScreenRes();
    static void Debug_DecreaseScreenRes();
    static void Debug_IncreaseDPI();
    static void Debug_DecreaseDPI();
    static bool Debug_UncapFPS() { return _debugUncapFPS; }
    static void SetDebug_UncapFPS(bool on);
    static void SetBadFrameRate();
    /// Both only answer their text.
    static std::string PrintQuality();
    static std::string PrintTextureMemory();
    /// With the frame times that UpdateFrameTimingPerformance found last.
    std::string GetDebugText() const;
    void UpdateFrameTimingPerformance();

protected:
    void OnStarted() override;

private:
    static constexpr uint32_t NUM_FRAME_TIMINGS = 2;
    static inline bool _debugUncapFPS = false;

    float _widthScale = 1, _heightScale = 1;
    uint32_t _frameCount = 0;
    double _gpuFrameTime = 0, _cpuFrameTime = 0;
};
