/*
 * Sets the render resolution as a fraction of the screen's, from a quality setting or in steps,
 * and offers developers buttons and readouts for it. Each change of resolution ends in
 * SetScreenRes with two scales, which remembers them; the increase and decrease steps start from
 * these remembered values. The static debug functions reach the running component through the
 * ServiceLocator. Frame timings are gathered separately by UpdateFrameTimingPerformance and only
 * feed the debug text.
 */
#include "services/DynamicResolutionManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/MemberName.h"
#include "engine/device/Device.h"
#include "engine/render/Gl.h"
#include "engine/render/World.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

FIELDS(DynamicResolutionManager, maxResolutionWidthScale, maxResolutionHeightScale, minResolutionWidthScale,
       minResolutionHeightScale, scaleWidthIncrement, scaleHeightIncrement)
DEBUG_MEMBER(DynamicResolutionManager::PrintQuality, DebugButtonAttribute("Quality/Print Quality Settings"))
DEBUG_MEMBER(DynamicResolutionManager::Debug_IncreaseScreenRes, DebugButtonAttribute("Quality/Increase Screen Res"))
DEBUG_MEMBER(DynamicResolutionManager::Debug_DecreaseScreenRes, DebugButtonAttribute("Quality/Decrease Screen Res"))
DEBUG_MEMBER(DynamicResolutionManager::Debug_DecreaseDPI, DebugButtonAttribute("Quality/Decrease DPI Scale"))
DEBUG_MEMBER(DynamicResolutionManager::Debug_IncreaseDPI, DebugButtonAttribute("Quality/Increase DPI Scale"))
DEBUG_MEMBER(DynamicResolutionManager::SetBadFrameRate, DebugButtonAttribute("Quality/Crappy Framerate Test"))
DEBUG_MEMBER(DynamicResolutionManager::PrintTextureMemory, DebugButtonAttribute("Quality/Print Texture Memory"))
DEBUG_MEMBER(DebugProperty(DynamicResolutionManager::Debug_UncapFPS, DynamicResolutionManager::SetDebug_UncapFPS),
             DebugToggleAttribute("Quality/Uncap FPS"))

struct Graphics {
    // Passed to World::SetQualityLevel, and compared by PrintQuality to find the current setting.
    int QualityLevel;
    // In pixels; the width follows from the same scale.
    float TargetHeight;
};

static Graphics GraphicsOf(PlayerPrefsGraphicsQuality quality) {
    switch (quality) {
    case PlayerPrefsGraphicsQuality::Default:
    case PlayerPrefsGraphicsQuality::High: return {1, 756};
    case PlayerPrefsGraphicsQuality::Low: return {0, 540};
    case PlayerPrefsGraphicsQuality::Maximum: return {2, 1080};
    }
    // Reached only by a value that no case names.
    return {1, 1080};
}

void DynamicResolutionManager::OnStarted() { Device::SetFullScreen(true); }

void DynamicResolutionManager::SetScreenRes(PlayerPrefsGraphicsQuality quality) {
    Graphics graphics = GraphicsOf(quality);
    World::SetQualityLevel(graphics.QualityLevel);
    // Capped at 1, so a small screen is never rendered above its own size. High on a 2560 by 1440
    // screen gives 756 / 1440 = 0.525, thus 1344 by 756; on a screen 720 high the scale is 1.
    float scale = std::min(1.0f, graphics.TargetHeight / float(Device::Screen().Height));
    SetScreenRes(scale, scale);
}

void DynamicResolutionManager::SetScreenRes(float widthScale, float heightScale) {
    // Kept as the starting point of the next step up or down and for the debug text.
    _widthScale = widthScale;
    _heightScale = heightScale;
    // Both scales apply to the screen's size, not to the resolution now set, so repeated calls
    // don't compound. Adding 0.5 rounds to the nearest pixel.
    int width = ToInt(float(Device::Screen().Width) * widthScale + 0.5f),
        height = ToInt(float(Device::Screen().Height) * heightScale + 0.5f);
    Log::Debug(Format("setting screen resolution to {0}, {1}", width, height));
    Device::SetResolution(width, height);
}

void DynamicResolutionManager::IncreaseScreenRes() {
    // Width and height are limited separately, so one may stop at its maximum while the other
    // still grows.
    SetScreenRes(std::min(maxResolutionWidthScale, _widthScale + scaleWidthIncrement),
                 std::min(maxResolutionHeightScale, _heightScale + scaleHeightIncrement));
}

void DynamicResolutionManager::DecreaseScreenRes() {
    // The same step downwards, with each axis held at its own minimum.
    SetScreenRes(std::max(minResolutionWidthScale, _widthScale - scaleWidthIncrement),
                 std::max(minResolutionHeightScale, _heightScale - scaleHeightIncrement));
}

// Static because a menu button calls a plain function without an object; the component is looked
// up at each press.
void DynamicResolutionManager::Debug_IncreaseScreenRes() { ServiceLocator::Get<DynamicResolutionManager>()->IncreaseScreenRes(); }
void DynamicResolutionManager::Debug_DecreaseScreenRes() { ServiceLocator::Get<DynamicResolutionManager>()->DecreaseScreenRes(); }

static void SetDpiFactor(float factor) {
    Device::SetDpiFactor(factor);
    Log::Debug(Format("DPI Scale = {0}", factor));
}

void DynamicResolutionManager::Debug_IncreaseDPI() { SetDpiFactor(std::max(1.0f, Device::DpiFactor() + 0.1f)); }
// Stops at 0.1, so that the factor can't reach zero.
void DynamicResolutionManager::Debug_DecreaseDPI() { SetDpiFactor(std::max(0.1f, Device::DpiFactor() - 0.1f)); }

void DynamicResolutionManager::SetDebug_UncapFPS(bool on) {
    // The device is told only when the switch really changes; setting it to its present value
    // leaves the frame rate alone. On means 60 frames, off means 30.
    if (std::exchange(_debugUncapFPS, on) != on)
        Device::SetFrameRate(on ? 60 : 30);
}

// Stays at 10 until something sets another frame rate, such as a change of the uncap switch.
void DynamicResolutionManager::SetBadFrameRate() { Device::SetFrameRate(10); }

// Marks the setting whose level is the current one with ">> ". Default isn't listed, since it
// shares its level with High and both would be marked.
std::string DynamicResolutionManager::PrintQuality() {
    using enum PlayerPrefsGraphicsQuality;
    std::string text;
    for (PlayerPrefsGraphicsQuality quality : {Low, High, Maximum})
        text += (GraphicsOf(quality).QualityLevel == World::QualityLevel() ? ">> " : "") + MemberName(quality) + "\n";
    return text + Format("DPI Scale = {0}", Device::DpiFactor());
}

std::string DynamicResolutionManager::PrintTextureMemory() {
    GlTexture::Usage textures = GlTexture::InUse();
    // Megabytes are decimal here: 3,500,000 bytes read as 3.50 MB.
    return Format("{0} textures in {1:F2} MB", textures.Count, double(textures.Bytes) / 1e6);
}

// The GPU and CPU times are the last ones that UpdateFrameTimingPerformance stored, not measured
// on this call.
std::string DynamicResolutionManager::GetDebugText() const {
    return Format(
        "Graphics Settings: Scale: {0:F3}x{1:F3}\nResolution: {2}x{3}\nScaleFactor: {4:F3}x{5:F3}\nGPU: {6:F3} CPU: {7:F3}",
        _widthScale, _heightScale, Device::ResolutionWidth(), Device::ResolutionHeight(), Device::DpiFactor(),
        Device::DpiFactor(), _gpuFrameTime, _cpuFrameTime);
}

void DynamicResolutionManager::UpdateFrameTimingPerformance() {
    // The first NUM_FRAME_TIMINGS calls only count, which gives the device time to collect that
    // many timings.
    if (++_frameCount <= NUM_FRAME_TIMINGS)
        return;
    auto timings = Device::FrameTimings();
    // Too few timings leave the previous times standing. The check also guards the access to the
    // first entry below.
    if (timings.size() < NUM_FRAME_TIMINGS)
        return Log::Debug(Format("Skipping frame {0}, didn't get enough frame timings.", _frameCount));
    _gpuFrameTime = timings[0].Gpu;
    _cpuFrameTime = timings[0].Cpu;
}
