#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Image.h"

struct AssetFile;

/// A film without sound: .webm or .mp4.
class VideoClip {
public:
    static std::shared_ptr<VideoClip> Decode(AssetFile file);

    std::string Name, Bytes;
    int Width = 0, Height = 0;
    float Length = 0;  // seconds
};

/// Shows a clip, or a film from the web, in the image on its object. Frames are decoded on another thread, a little ahead.
class VideoPlayer : public Component {
    OBJECT(VideoPlayer, Component)
public:
    bool _loop = false;

    Event<> OnPrepared;  // the first frame is there
    Event<> OnFinished;
    Event<> OnFailed;  // the log says why

    void SetClip(std::shared_ptr<VideoClip> clip);
    /// In place of a clip. The whole film is fetched when it is prepared.
    void SetAddress(std::string address);
    const std::shared_ptr<VideoClip>& Clip() const { return _clip; }
    void Prepare();
    bool IsPrepared() const { return _texture != nullptr; }
    /// Prepares first when nobody did.
    void Play();
    /// Back to the beginning, with nothing prepared.
    void Stop();
    bool IsPlaying() const { return _playing; }
    const std::shared_ptr<GlTexture>& Texture() const { return _texture; }

protected:
    void OnFrame() override;
    void OnDisabled() override { Stop(); }

private:
    Task<> Fetch();
    void Rewind();
    Task<> ReadAhead();
    void Fail(const std::string& error);
    void Show(const struct VideoFrame& frame);

    std::shared_ptr<VideoClip> _clip;
    std::string _address;
    std::shared_ptr<class VideoDecoder> _decoder;
    Routine _reading;
    std::vector<VideoFrame> _ahead;
    std::shared_ptr<GlTexture> _texture;
    double _time = 0;
    bool _playing = false, _ended = false;
};
