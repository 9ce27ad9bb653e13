#include "core/DynamicResolutionManager.h"
#include "account/PrefsWrapper.h"
#include "engine/device/Device.h"
#include "engine/render/World.h"

FIELDS(DynamicResolutionManager, maxResolutionWidthScale, maxResolutionHeightScale, minResolutionWidthScale, minResolutionHeightScale,
       scaleWidthIncrement, scaleHeightIncrement)

struct Graphics {
    int QualityLevel;
    float TargetHeight;
};

static Graphics GraphicsOf(PlayerPrefsGraphicsQuality quality) {
    switch (quality) {
    case PlayerPrefsGraphicsQuality::Default:
    case PlayerPrefsGraphicsQuality::High: return {1, 756};
    case PlayerPrefsGraphicsQuality::Low: return {0, 540};
    case PlayerPrefsGraphicsQuality::Maximum: return {2, 1080};
    }
    return {1, 1080};
}

void DynamicResolutionManager::SetScreenRes(PlayerPrefsGraphicsQuality quality) {
    Graphics graphics = GraphicsOf(quality);
    World::SetQualityLevel(graphics.QualityLevel);
    float scale = std::min(1.0f, graphics.TargetHeight / float(Device::Screen().Height));
    SetScreenRes(scale, scale);
}

void DynamicResolutionManager::SetScreenRes(float widthScale, float heightScale) {
    _widthScale = widthScale;
    _heightScale = heightScale;
    int width = ToInt(float(Device::Screen().Width) * widthScale + 0.5f), height = ToInt(float(Device::Screen().Height) * heightScale + 0.5f);
    Log::Debug(Format("setting screen resolution to {0}, {1}", width, height));
    Device::SetResolution(width, height);
}

void DynamicResolutionManager::IncreaseScreenRes() {
    SetScreenRes(std::min(maxResolutionWidthScale, _widthScale + scaleWidthIncrement),
                 std::min(maxResolutionHeightScale, _heightScale + scaleHeightIncrement));
}

void DynamicResolutionManager::DecreaseScreenRes() {
    SetScreenRes(std::max(minResolutionWidthScale, _widthScale - scaleWidthIncrement),
                 std::max(minResolutionHeightScale, _heightScale - scaleHeightIncrement));
}
