/*
 * Turns a clip into stereo output at Audio::RATE. Mix reads frames ahead into _window, draws lines
 * between neighbours to resample, and adds the result, times a gliding gain, to what the buffer
 * already holds. Skip moves the place on by the same arithmetic without reading. _next counts
 * frames read, not heard, so the heard place is _next less the window, and code that changes one
 * must keep the other in step.
 */
#include "engine/audio/AudioVoice.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"

// Both are never destroyed: the device's thread may outlive main.
std::mutex& AudioVoice::Lock() {
    static auto& lock = *new std::mutex;
    return lock;
}

std::vector<std::shared_ptr<AudioVoice>>& AudioVoice::Playing() {
    static auto& playing = *new std::vector<std::shared_ptr<AudioVoice>>;
    return playing;
}

AudioVoice::AudioVoice(const AudioClip& clip, double delay)
    : _data(clip._data)
    , _delay(int64_t(std::max(0.0, delay) * Audio::RATE)) {
    if (_data->Samples.empty())
        _decoder = std::make_unique<AudioDecoder>(_data->Name, _data->Bytes);
}

double AudioVoice::Step() const { return double(Pitch) * _data->Rate / Audio::RATE; }

int AudioVoice::WindowFrames() const { return int(_window.size()) / _data->Channels; }

/// The clip's frame that sounds now.
int64_t AudioVoice::Current() const {
    // With a length of 100, _next at 3 and 5 frames in the window, this is -2, so frame 98 sounds.
    int64_t frame = _next - WindowFrames();
    return frame < 0 ? frame + _data->Length : frame;  // the window reaches over the loop's end
}

float AudioVoice::Position() const { return float((double(Current()) + _between) / _data->Rate); }

int AudioVoice::SkipDelay(int frames) {
    int skipped = int(std::min<int64_t>(_delay, frames));
    _delay -= skipped;
    return skipped;
}

/// Fewer frames than asked only at the clip's end.
int AudioVoice::Read(float* samples, int frames) {
    int done = 0;
    while (done < frames) {
        float* to = samples + done * _data->Channels;
        int count = 0;
        if (_decoder) {
            // The decoder is elsewhere after a loop or a Skip; seeking waits until frames are
            // needed.
            if (!_inPlace)
                _decoder->Seek(_next);
            _inPlace = true;
            count = _decoder->Read(to, frames - done);
        } else if (_next < _data->Length) {
            count = int(std::min<int64_t>(frames - done, _data->Length - _next));
            std::copy_n(&_data->Samples[size_t(_next * _data->Channels)], count * _data->Channels, to);
        }
        done += count;
        _next += count;
        if (done == frames)
            break;
        // When _next is still 0, even the beginning gave nothing, and going on would loop forever.
        if (!Loop || _next == 0)
            break;
        _next = 0;
        _inPlace = false;
    }
    return done;
}

bool AudioVoice::IsInStepWith(const AudioVoice& other) const {
    return _data == other._data && _delay == other._delay && Current() == other.Current() && _between == other._between &&
           Pitch == other.Pitch && Group == other.Group && !IsOver();
}

bool AudioVoice::Mix(float* samples, int frames) {
    const float full = Volume * (Group ? Group->Gain() : 1);
    if (IsDouble) {
        _gain = full;  // for when it takes the other one's place
        return Skip(frames);
    }
    int begin = SkipDelay(frames);
    bool ends = Stopped || _data->Unloaded;
    const float gain = ends ? 0 : full;
    if (_gain < 0 && Loop)
        _gain = 0;  // its beginning holds the echo of its end
    else if (_gain < 0)
        _gain = Fade > 0 ? full : gain;  // a press is heard, even if another sound follows in the same frame
    if (begin == frames || _over)
        return !ends && !_over;

    // Between the frames of the clip lie straight lines: what plays at its own speed comes out as it is.
    int channels = _data->Channels, count = frames - begin;
    double step = Step(), end = _between + step * count;
    // The last sample may lie between frames `passed` and `passed + 1`, hence the 2. From 0.5 in
    // steps of 1.5, 4 samples end at 6.5: 6 frames are passed, 8 are needed, and the 2 left over
    // begin the next call at 0.5.
    int passed = int(end), there = WindowFrames(), needed = passed + 2;
    if (needed > there) {
        _window.resize(size_t(needed * channels));
        there += Read(&_window[size_t(there * channels)], needed - there);
        std::fill(_window.begin() + there * channels, _window.end(), 0.0f);
    }
    const float fastest = Fade > 0 ? 1 / (Fade * Audio::RATE) : std::numeric_limits<float>::infinity();
    // The gain reaches its goal within this call unless that is steeper than the fade allows; then
    // it goes on in later calls.
    const float change = std::clamp((gain - _gain) / float(count), -fastest, fastest);
    for (int i = 0; i < count; i++) {
        double at = _between + step * i;
        const float* frame = &_window[size_t(int(at) * channels)];
        float share = float(at - int(at));
        _gain += change;
        for (int side = 0; side < 2; side++) {
            const float* from = frame + (channels == 2 ? side : 0);
            samples[(begin + i) * 2 + side] += (from[0] + (from[channels] - from[0]) * share) * _gain;
        }
    }
    // Lands exactly on the goal: summed changes could miss 0 by a rounding error and keep an ended
    // voice alive.
    if (std::abs(change) < fastest)
        _gain = gain;
    _between = end - passed;
    _over = passed >= there;
    _window.resize(size_t(there * channels));
    _window.erase(_window.begin(), _window.begin() + std::min(passed, there) * channels);
    return !_over && !(ends && _gain <= 0);
}

bool AudioVoice::Skip(int frames) {
    int count = frames - SkipDelay(frames);
    double end = _between + Step() * count;
    // Current must be asked before _next changes and the window is cleared. With a length of 100,
    // a looping voice that gets to 250 goes on at 50.
    int64_t next = Current() + int64_t(end);
    _over = _over || (next >= _data->Length && !Loop);
    _next = next % _data->Length;
    _between = end - double(int64_t(end));
    _window.clear();
    _inPlace = false;
    return !IsOver();
}
