/*
 * Plays a film by decoding batches of frames on a worker, while OnFrame moves through them by its
 * own clock and fills one texture. Prepare rewinds the clip at hand or starts Fetch, which
 * downloads one and then rewinds it; both ways lead to ReadAhead, whose first batch makes the
 * texture and raises OnPrepared. `_reading` holds the routine that runs, so a decoder is asked for
 * one batch at a time. Stop drops all of that but keeps clip and address, so that Play can begin
 * again.
 */
#include "engine/canvas/VideoPlayer.h"
#include "engine/canvas/VideoDecoder.h"
#include "engine/content/Content.h"
#include "engine/http/Http.h"
#include "engine/render/Gl.h"

FIELDS(VideoPlayer, _loop)

static const int AHEAD = 8;
static const double LONGEST_FETCH = 300;  // seconds
static const size_t LARGEST_FILM = 256 << 20;

// The decoder here only checks the file and takes its measures; Rewind makes another for playing.
// It reads the clip's bytes, as those of `file` have been moved away.
std::shared_ptr<VideoClip> VideoClip::Decode(AssetFile file) {
    auto clip = std::make_shared<VideoClip>();
    clip->Name = std::move(file.Path);
    clip->Bytes = std::move(file.Bytes);
    VideoDecoder decoder(clip->Name, clip->Bytes);  // a broken file is found out here
    clip->Width = decoder.Width();
    clip->Height = decoder.Height();
    clip->Length = decoder.Length();
    return clip;
}

void VideoPlayer::SetClip(std::shared_ptr<VideoClip> clip) {
    // With an address set, the same clip still counts as a change, for it may be the one fetched
    // from there.
    if (clip == _clip && _address.empty())
        return;
    Stop();
    _address.clear();
    _clip = std::move(clip);
}

void VideoPlayer::SetAddress(std::string address) {
    if (address == _address)
        return;
    // Clears the old address too, so the new one must be stored after it. Prepare prefers a clip,
    // so the old one has to go.
    SetClip(nullptr);
    _address = std::move(address);
}

void VideoPlayer::Prepare() {
    if (_decoder || _reading.IsRunning() || !ActiveAndEnabled())
        return;
    // A fetched film stays in `_clip`, so preparing it again after Stop needs no second download.
    if (_clip)
        Rewind();
    else if (!_address.empty())
        _reading = StartRoutine(Fetch());
}

void VideoPlayer::Play() {
    Prepare();
    // Stays false where there is nothing to play or the player isn't active. While the film is
    // still being read it is true, and OnFrame waits for the texture.
    _playing = _decoder || _reading.IsRunning();
}

void VideoPlayer::Stop() {
    std::exchange(_reading, {}).Stop();
    _playing = false;
    _decoder.reset();
    _ahead.clear();
    _texture.reset();
}

void VideoPlayer::Fail(const std::string& error) {
    Log::Error(error);
    Stop();
    OnFailed.Invoke();
}

Task<> VideoPlayer::Fetch() {
    HttpReply reply = co_await Http::Send({.Url = _address, .TimeoutSeconds = LONGEST_FETCH, .MostBytes = LARGEST_FILM});
    if (reply.NetworkError || reply.Status != 200)
        co_return Fail(
            Format("{0}: {1}", _address, reply.NetworkError ? reply.Error : Format("the server answers {0}", reply.Status)));
    try {
        _clip = co_await OnWorker(
            [file = AssetFile{_address, std::move(reply.Body)}]() mutable { return VideoClip::Decode(std::move(file)); });
        Rewind();
    } catch (const std::exception& wrong) {
        Fail(wrong.what());
    }
}

void VideoPlayer::Rewind() {
    _time = 0;
    _ended = false;
    _ahead.clear();
    // A decoder can't go back, so each run gets a new one. In a loop the texture stays, which
    // keeps the last picture in view and OnPrepared from being raised again.
    _decoder = std::make_shared<VideoDecoder>(_clip->Name, _clip->Bytes);
    _reading = StartRoutine(ReadAhead());
}

/// The other thread holds the decoder and its clip, which may be dropped here meanwhile.
Task<> VideoPlayer::ReadAhead() {
    std::vector<VideoFrame> frames;
    try {
        frames = co_await OnWorker([clip = _clip, decoder = _decoder] { return decoder->Next(AHEAD); });
    } catch (const std::exception& wrong) {
        co_return Fail(wrong.what());
    }
    // A film of 20 frames comes as 8, 8 and 4, and the 4 ends it. One of 16 ends with an empty
    // third batch.
    _ended = int(frames.size()) < AHEAD;
    std::move(frames.begin(), frames.end(), std::back_inserter(_ahead));
    // OnFrame leaves the frame on show in the queue, so it is empty here only when the first batch
    // brought nothing.
    if (_ahead.empty())
        Fail(_clip->Name + ": it has no pictures");
    else if (!_texture) {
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
    // Skips frames that are late: with frames at 0, 0.04 and 0.08 and the clock at 0.09, `due`
    // becomes 2 and the first two are dropped.
    while (due + 1 < _ahead.size() && _ahead[due + 1].Time <= _time)
        due++;
    if (due > 0) {
        Show(_ahead[due]);
        _ahead.erase(_ahead.begin(), _ahead.begin() + ptrdiff_t(due));
    }
    if (!_ended && !_reading.IsRunning() && int(_ahead.size()) < AHEAD)
        _reading = StartRoutine(ReadAhead());
    // The last frame stays until the clock reaches the clip's length, so it gets its time too. A
    // loop starts over without raising OnFinished.
    if (!_ended || _ahead.size() > 1 || _time < _clip->Length)
        return;
    if (_loop)
        return Rewind();
    _playing = false;
    OnFinished.Invoke();
}
