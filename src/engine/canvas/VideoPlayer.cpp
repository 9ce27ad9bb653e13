#include "engine/canvas/VideoPlayer.h"
#include "engine/canvas/VideoDecoder.h"
#include "engine/content/Content.h"

FIELDS(VideoPlayer, _loop)

static const int AHEAD = 8;

std::shared_ptr<VideoClip> VideoClip::Decode(const AssetFile& file) {
    auto clip = std::make_shared<VideoClip>();
    clip->Name = file.Path;
    clip->Bytes = file.Bytes;
    VideoDecoder decoder(clip->Name, clip->Bytes);      // a broken file is found out here
    clip->Width = decoder.Width();
    clip->Height = decoder.Height();
    clip->Length = decoder.Length();
    return clip;
}

void VideoPlayer::SetClip(std::shared_ptr<VideoClip> clip) {
    if (clip == _clip)
        return;
    Stop();
    _clip = std::move(clip);
}

void VideoPlayer::Prepare() {
    if (!_clip || _reading || _decoder)
        return;
    _time = 0;
    _ended = false;
    _decoder = std::make_shared<VideoDecoder>(_clip->Name, _clip->Bytes);
    StartRoutine(ReadAhead(_decoder));
}

void VideoPlayer::Play() {
    Prepare();
    _playing = _clip != nullptr;
}

void VideoPlayer::Stop() {
    _playing = false;
    _decoder.reset();
    _ahead.clear();
    _texture.reset();
}

/// The decoder goes along with its clip, which may be dropped meanwhile.
Task<> VideoPlayer::ReadAhead(std::shared_ptr<VideoDecoder> decoder) {
    std::vector<VideoFrame> frames;
    std::string error;
    {
        struct Reading {
            bool& flag;
            explicit Reading(bool& flag) : flag(flag) { flag = true; }
            ~Reading() { flag = false; }
        } reading(_reading);
        try {
            frames = co_await OnWorker([decoder, clip = _clip] { return decoder->Next(AHEAD); });
        } catch (const std::exception& wrong) {
            error = wrong.what();
        }
    }
    if (decoder != _decoder)
        co_return;
    if (!error.empty()) {
        Log::Error(error);
        Stop();
        OnFailed.Invoke(error);
        co_return;
    }
    _ended = int(frames.size()) < AHEAD;
    std::move(frames.begin(), frames.end(), std::back_inserter(_ahead));
    if (!_texture && !_ahead.empty()) {
        Show(_ahead.front());
        OnPrepared.Invoke();
    }
}

void VideoPlayer::Show(const VideoFrame& frame) {
    const Picture& picture = frame.Shown;
    if (!_texture) {
        _texture = std::make_shared<GlTexture>(picture.Width, picture.Height, GlTexture::Format::Color);
        if (auto* image = Owner().Get<Image>())
            image->SetTexture(_texture);
    }
    _texture->Fill(0, 0, picture.Width, picture.Height, picture.Pixels.data());
}

void VideoPlayer::OnFrame() {
    if (!_playing || !_texture)
        return;
    _time += Time::UnscaledDelta();
    size_t due = 0;
    while (due + 1 < _ahead.size() && _ahead[due + 1].Time <= _time)
        due++;
    if (due > 0) {
        Show(_ahead[due]);
        _ahead.erase(_ahead.begin(), _ahead.begin() + ptrdiff_t(due));
    }
    if (!_ended && !_reading && int(_ahead.size()) < AHEAD)
        StartRoutine(ReadAhead(_decoder));
    if (!_ended || _ahead.size() > 1 || _time < _clip->Length)
        return;
    auto clip = _clip;
    if (_loop) {
        _decoder.reset();
        _ahead.clear();
        Prepare();
        return;
    }
    _playing = false;
    OnFinished.Invoke();
}
