/*
 * Mixes the playing voices into stereo floats for the device and follows the devices as they come
 * and go. The device's thread calls Mix, while Update runs at the end of a frame, reopens the
 * device after a change and moves the voices on when there is none. Both work on the list in
 * AudioVoice::Playing() and hold the voices' lock for it. A voice that has nothing more to give is
 * taken off that list by whichever of the two moves it.
 */
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioVoice.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include <SDL.h>

static constexpr int DEVICE_FRAMES = 1024;  // 21 ms
// RECOVERY is the gain that comes back per second: from 0.5 to 1 it takes one second.
static constexpr float LOUDEST = 0.97f, RECOVERY = 0.5f;

static SDL_AudioDeviceID OutputDevice = 0;
static bool IsOpen = false;
static std::vector<std::string> KnownDevices;
static std::atomic<bool> DevicesChanged = false;
// Keeps the fraction of a frame: 333.4 due frames skip 333 and leave 0.4 for the next update, so
// the silent time doesn't drift.
static double Unplayed = 0;  // frames that are due, without a device

// Guarded by the voices' lock.
static bool Paused = false;
static float Overall = 1;   // 0 while paused
static float Headroom = 1;  // below 1 after more sounds at once than fit

static const bool registered = [] {
    Frame::AddStep(Frame::Stage::End, Audio::Update);
    Content::AddLoader<AudioClip>(".ogg", AudioClip::Decode);
    Content::AddLoader<AudioMixer>(".mixer", AudioMixer::Parse);
    Content::AddParts<AudioMixer, AudioGroup>(AudioMixer::Group);
    return true;
}();

static std::vector<std::string> OutputDevices() {
    std::vector<std::string> devices;
    for (int i = 0; i < SDL_GetNumAudioDevices(false); i++)
        devices.emplace_back(SDL_GetAudioDeviceName(i, false));
    return devices;
}

// SDL may call this on another thread, so it just raises a flag and leaves the work to Update.
static int SDLCALL WatchDevices(void*, SDL_Event* event) {
    if ((event->type == SDL_AUDIODEVICEADDED || event->type == SDL_AUDIODEVICEREMOVED) && !event->adevice.iscapture)
        DevicesChanged = true;
    return 0;
}

static void OpenDevice() {
    // Noted before the attempt, so a device that can't be opened isn't tried again every frame,
    // but when the list changes.
    KnownDevices = OutputDevices();
    if (KnownDevices.empty())
        return;
    SDL_AudioSpec spec = {};
    spec.freq = Audio::RATE;
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    spec.samples = DEVICE_FRAMES;
    spec.callback = [](void*, uint8_t* bytes, int size) {
        Audio::Mix(reinterpret_cast<float*>(bytes), size / int(2 * sizeof(float)));
    };
    // Without allowed changes SDL converts to whatever the device takes, so Mix can count on two
    // floats a frame at RATE. A new device is paused until the call below.
    OutputDevice = SDL_OpenAudioDevice(nullptr, false, &spec, nullptr, 0);
    if (OutputDevice)
        SDL_PauseAudioDevice(OutputDevice, false);
    else
        Log::Warn("No sound: {0}", SDL_GetError());
}

// Don't call it with the voices' lock held: closing waits for a running callback, and that takes
// the lock in Mix.
static void CloseDevice() {
    if (OutputDevice)
        SDL_CloseAudioDevice(OutputDevice);
    OutputDevice = 0;
}

void Audio::Open() {
    if (IsOpen || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return;
    IsOpen = true;
    Device::OnPause.AddListener([] { SetPaused(true); });
    Device::OnResume.AddListener([] { SetPaused(false); });
    SDL_AddEventWatch(WatchDevices, nullptr);
    OpenDevice();
}

void Audio::Close() {
    if (!IsOpen)
        return;
    IsOpen = false;
    CloseDevice();
    SDL_DelEventWatch(WatchDevices, nullptr);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

static void SkipInSilence(double seconds) {
    std::lock_guard lock(AudioVoice::Lock());
    // A pause returns before the time is added, so it isn't made up for afterwards.
    if (Paused)
        return;
    Unplayed += seconds * Audio::RATE;
    int frames = int(Unplayed);
    Unplayed -= frames;
    std::erase_if(AudioVoice::Playing(), [frames](const auto& voice) { return !voice->Skip(frames); });
}

void Audio::Update() {
    // The system also reports the devices that were there from the start.
    if (IsOpen && DevicesChanged.exchange(false) && OutputDevices() != KnownDevices) {
        // The voices don't belong to the device, so the new one goes on with the list as the old
        // one left it.
        CloseDevice();
        OpenDevice();
        OnDeviceChanged.Invoke(true);
    }
    if (!OutputDevice)
        SkipInSilence(Time::UnscaledDelta());
}

// The device runs on. Mix sees the flag, fades out over one more buffer and then leaves the voices
// where they are.
void Audio::SetPaused(bool paused) {
    std::lock_guard lock(AudioVoice::Lock());
    Paused = paused;
}

bool Audio::IsPaused() {
    std::lock_guard lock(AudioVoice::Lock());
    return Paused;
}

// No exception may leave the device's callback, which is called from C. The message is copied and
// logged on the main thread, and the voice is marked as well as dropped, since an AudioPlayer may
// still hold it.
static bool MixVoice(AudioVoice& voice, float* samples, int frames) {
    try {
        return voice.Mix(samples, frames);
    } catch (const std::exception& error) {
        MainThread::Post([message = std::string(error.what())] { Log::Error(message); });
        voice.Stopped = true;
        return false;
    }
}

/// When a row of heroes rises in one frame, each with a fanfare, one is loud enough. One that was stopped isn't heard to fade out
/// while another goes on.
static void FindDoubles(std::span<const std::shared_ptr<AudioVoice>> voices) {
    // Goes from first to last, because a playing voice asks whether those before it are doubles.
    // Of three in step the first is heard and the other two are doubles of it. A voice that is
    // over is compared with those behind it too, whose IsDouble is still that of the last buffer
    // and isn't asked.
    for (size_t i = 0; i < voices.size(); i++) {
        const AudioVoice& voice = *voices[i];
        voices[i]->IsDouble = std::ranges::any_of(voice.IsOver() ? voices : voices.first(i), [&](const auto& other) {
            return (voice.IsOver() || !other->IsDouble) && other->IsInStepWith(voice);
        });
    }
}

/// How many frames are there before the first one that is too loud by now.
static int FramesBefore(float loudest, std::span<const float> samples) {
    const auto tooLoud = std::ranges::find_if(samples, [=](float sample) { return std::abs(sample) > loudest; });
    // Left and right share a frame: samples 6 and 7 both give 3. With none too loud it is the
    // number of all frames.
    return int(tooLoud - samples.begin()) / 2;
}

void Audio::Mix(float* samples, int frames) {
    std::fill_n(samples, frames * 2, 0.0f);
    std::lock_guard lock(AudioVoice::Lock());
    // Paused is what is wanted, Overall what the last buffer ended with. Both have to be 0 before
    // the voices stand still, or the sound would break off with a click.
    float overall = Paused ? 0 : 1;
    if (overall == 0 && Overall == 0)
        return;
    FindDoubles(AudioVoice::Playing());
    std::erase_if(AudioVoice::Playing(), [&](const auto& voice) { return !MixVoice(*voice, samples, frames); });

    // Many sounds at once are turned down together, not cut off, and come back slowly.
    float peak = 0;
    for (int i = 0; i < frames * 2; i++)
        peak = std::max(peak, std::abs(samples[i]));
    // A peak of 1.94 gives 0.97 / 1.94 = 0.5 at once, while on the way up a buffer of 1024 frames
    // adds about 0.01.
    float headroom = std::min({1.0f, Headroom + RECOVERY * float(frames) / RATE, LOUDEST / std::max(peak, LOUDEST)});
    // When the gain falls, it has to be down by the first frame that would be too loud at the old
    // one. When it rises, it takes the whole buffer.
    const int lowered = headroom < Headroom ? FramesBefore(LOUDEST / Headroom, {samples, size_t(frames) * 2}) : frames;
    auto between = [](float from, float to, int frame, int last) {
        // Also covers a `last` of 0, when the very first frame is too loud: the new gain then
        // holds from there, without a division.
        return frame < last ? from + (to - from) * float(frame) / float(last) : to;
    };
    for (int i = 0; i < frames * 2; i++)
        samples[i] *= between(Headroom, headroom, i / 2 + 1, lowered) * between(Overall, overall, i / 2 + 1, frames);
    // The next buffer starts from these, so the gain doesn't jump between two buffers.
    Headroom = headroom;
    Overall = overall;
}
