#pragma once
#include "engine/base/Math.h"
#include "engine/render/Picture.h"
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The few things of OpenGL ES 3 that everything drawn is made of. All of it belongs to the main thread and one context.

namespace Gl {

/// A context without a window, for tests and tools. False, and a log line, where the machine has none.
/// With a window, the window makes the context; then this only answers true.
bool Start();
bool IsStarted();
/// The window says so when its context comes and goes. One without a window stays for good, as shaders and sheets live in it.
void SetStarted(bool started);
/// Somebody watches the frames go by.
bool HasWindow();

/// There is no graphics card: the processor's threads draw.
bool IsSoftware();
/// Lets those threads begin with what was drawn so far, while this one goes on to the next vertices. A graphics card is left
/// alone.
void HandOver();

void Clear(Vec4 color);
/// For shaders that make their vertices themselves.
void DrawTriangles(int vertices);

}  // namespace Gl

class GlProgram {
public:
    /// Both texts without version and precision. `name` stands in the error that a wrong shader throws.
    GlProgram(const std::string& name, std::string_view vertex, std::string_view fragment);
    GlProgram(const GlProgram&) = delete;
    ~GlProgram();

    void Use() const;
    /// -1 for what the shader doesn't use; setting that does nothing.
    int Place(const char* uniform) const;
    void Set(const char* uniform, int value) const;
    void Set(const char* uniform, float value) const;
    void Set(const char* uniform, Vec2 value) const;
    void Set(const char* uniform, Vec3 value) const;
    void Set(const char* uniform, Vec4 value) const;
    void Set(const char* uniform, const Mat4& value) const;
    void Set(const char* uniform, const Mat4* values, int count) const;

private:
    uint32_t _id = 0;
    mutable std::unordered_map<const char*, int> _places;  // names are literals: their address is enough
};

class GlTexture {
public:
    enum class Format { Alpha, Color };  // one byte a pixel, or four

    GlTexture(int width, int height, Format format, bool mipmaps = false);
    explicit GlTexture(const Picture& picture);
    /// In colour, with so many mipmaps, which its owner fills. Only the nearest is read: that is half the work.
    GlTexture(int width, int height, int levels);
    GlTexture(const GlTexture&) = delete;
    ~GlTexture();

    int Width() const { return _width; }
    int Height() const { return _height; }
    uint32_t Id() const { return _id; }
    void Bind(int unit) const;
    /// The frame in which it was last bound, or else made.
    int LastUsed() const { return _lastUsed; }
    /// What was drawn with it is still seen.
    void StaysInUse() const;
    void Fill(int x, int y, int width, int height, const uint8_t* pixels);
    /// `x` and `y` count in that level.
    void FillLevel(int level, int x, int y, const Picture& picture);
    /// No two textures share one. Another when all of it becomes another picture: by Fill, or since it is drawn into.
    uint64_t Changes() const { return _changes; }

    struct Usage {
        int Count = 0;
        int64_t Bytes = 0;
    };
    /// Of all textures that there are.
    static Usage InUse();

private:
    friend class GlTarget;
    GlTexture(int width, int height, Format format, int levels, uint32_t filter);
    int64_t Bytes() const;

    uint32_t _id = 0;
    mutable uint64_t _changes = 0;
    int _width, _height;
    Format _format;
    bool _mipmaps;
    mutable int _lastUsed;
};

/// A picture to draw into.
class GlTarget {
public:
    /// More than one sample a pixel smooths edges. Without depth it is for what is flat.
    GlTarget(int width, int height, int samples = 4, bool hasDepth = true);
    GlTarget(const GlTarget&) = delete;
    ~GlTarget();

    int Width() const { return _width; }
    int Height() const { return _height; }
    int Samples() const { return _samples; }
    void Bind() const;
    /// Brings the samples together; then the texture holds what was drawn.
    void Resolve() const;
    /// Fills that frame buffer, which has one sample a pixel, and leaves it bound.
    void StretchOver(uint32_t frameBuffer, int width, int height) const;
    const GlTexture& Texture() const { return _texture; }
    Picture Read() const;

private:
    int _width, _height, _samples;
    GlTexture _texture;
    uint32_t _drawn = 0, _resolved = 0, _color = 0, _depth = 0;
};
