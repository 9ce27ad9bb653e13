#include "engine/render/Gl.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include <algorithm>
#include <array>
#include <bit>
#include <epoxy/gl.h>
#include <SDL.h>
#include <stdexcept>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Gl {

static SDL_Window* HiddenWindow = nullptr;
static SDL_GLContext Context = nullptr;
static bool Started = false, Windowed = false, Software = false;

/// A software driver takes and frees many megabytes in every frame, in small blocks. Given back to the system each time, they
/// cost more than the drawing. What is large, as textures are, would leave holes, and so would each thread in an arena of its
/// own.
static void KeepFreedMemory() {
#ifdef __GLIBC__
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    mallopt(M_ARENA_MAX, 2);
#endif
}

/// Before each GL function's first call, the library that finds it looks for GLX. Where the context isn't GLX's it looks in vain,
/// in every folder, some 240 times.
static void LoadGlx() { SDL_LoadObject("libGL.so.1"); }

static void MeetDriver() {
    LoadGlx();
    std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    Software = std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader", "Basic Render"},
                                   [&](const char* known) { return name.find(known) != name.npos; });
    if (Software)
        KeepFreedMemory();
}

bool Start() {
    if (Started)
        return true;
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // without a window nobody takes the event that it makes of Ctrl-C
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        Log::Error("There is no display to draw on: " + std::string(SDL_GetError()));
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    HiddenWindow = SDL_CreateWindow("", 0, 0, 64, 64, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    Context = HiddenWindow ? SDL_GL_CreateContext(HiddenWindow) : nullptr;
    Started = Context != nullptr;
    if (Started)
        MeetDriver();
    else
        Log::Error("There is no OpenGL ES 3 here: " + std::string(SDL_GetError()));
    return Started;
}

bool IsStarted() { return Started; }
bool HasWindow() { return Windowed; }
void SetStarted(bool started) {
    Windowed = started;
    Started = started || (Context && SDL_GL_MakeCurrent(HiddenWindow, Context) == 0);
    if (started)
        MeetDriver();
}

bool IsSoftware() { return Software; }

void HandOver() {
    if (IsSoftware())
        glFlush();
}

void Clear(Vec4 color) {
    glDepthMask(GL_TRUE);
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void DrawTriangles(int vertices) {
    static GLuint empty = 0;
    if (!empty)
        glGenVertexArrays(1, &empty);
    glBindVertexArray(empty);
    glDrawArrays(GL_TRIANGLES, 0, vertices);
}

}  // namespace Gl

static GLuint Compile(const std::string& name, GLenum kind, std::string_view text) {
    std::string whole = "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n";
    whole += kind == GL_FRAGMENT_SHADER ? "#define FRAGMENT\n" : "#define VERTEX\n";
    whole += text;
    const char* start = whole.c_str();
    GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        char message[2000] = {};
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        glDeleteShader(shader);
        throw std::runtime_error(name + ": " + message);
    }
    return shader;
}

GlProgram::GlProgram(const std::string& name, std::string_view vertex, std::string_view fragment) {
    GLuint first = Compile(name + ", vertices", GL_VERTEX_SHADER, vertex),
           second = Compile(name + ", pixels", GL_FRAGMENT_SHADER, fragment);
    _id = glCreateProgram();
    glAttachShader(_id, first);
    glAttachShader(_id, second);
    glLinkProgram(_id);
    glDeleteShader(first);
    glDeleteShader(second);
    GLint good = 0;
    glGetProgramiv(_id, GL_LINK_STATUS, &good);
    if (!good) {
        char message[2000] = {};
        glGetProgramInfoLog(_id, sizeof message, nullptr, message);
        glDeleteProgram(_id);
        throw std::runtime_error(name + ": " + message);
    }
}

GlProgram::~GlProgram() { glDeleteProgram(_id); }
void GlProgram::Use() const { glUseProgram(_id); }

int GlProgram::Place(const char* uniform) const {
    auto [found, added] = _places.try_emplace(uniform, -1);
    if (added)
        found->second = glGetUniformLocation(_id, uniform);
    return found->second;
}

void GlProgram::Set(const char* uniform, int value) const { glUniform1i(Place(uniform), value); }
void GlProgram::Set(const char* uniform, float value) const { glUniform1f(Place(uniform), value); }
void GlProgram::Set(const char* uniform, Vec2 value) const { glUniform2f(Place(uniform), value.x, value.y); }
void GlProgram::Set(const char* uniform, Vec3 value) const { glUniform3f(Place(uniform), value.x, value.y, value.z); }
void GlProgram::Set(const char* uniform, Vec4 value) const { glUniform4f(Place(uniform), value.x, value.y, value.z, value.w); }
void GlProgram::Set(const char* uniform, const Mat4& value) const { Set(uniform, &value, 1); }
void GlProgram::Set(const char* uniform, const Mat4* values, int count) const {
    glUniformMatrix4fv(Place(uniform), count, GL_FALSE, &(*values)[0][0]);
}

/// For changing a texture without disturbing those that are bound for drawing.
static void BindForChange(GLuint texture) {
    glActiveTexture(GL_TEXTURE15);
    glBindTexture(GL_TEXTURE_2D, texture);
}

static GlTexture::Usage Textures;
static uint64_t ChangesOfAll = 0;
GlTexture::Usage GlTexture::InUse() { return Textures; }

int64_t GlTexture::Bytes() const {
    int64_t largestLevel = int64_t(_width) * _height * (_format == Format::Alpha ? 1 : 4);
    return _mipmaps ? largestLevel * 4 / 3 : largestLevel;
}

GlTexture::GlTexture(int width, int height, Format format, bool mipmaps)
    : GlTexture(width, height, format, mipmaps ? std::bit_width(unsigned(std::max(width, height))) : 1,
                mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR) {}

GlTexture::GlTexture(int width, int height, int levels)
    : GlTexture(width, height, Format::Color, levels, GL_LINEAR_MIPMAP_NEAREST) {}

GlTexture::GlTexture(int width, int height, Format format, int levels, uint32_t filter)
    : _changes(++ChangesOfAll)
    , _width(width)
    , _height(height)
    , _format(format)
    , _mipmaps(levels > 1)
    , _lastUsed(Time::Frame()) {
    Textures.Count++;
    Textures.Bytes += Bytes();
    glGenTextures(1, &_id);
    BindForChange(_id);
    glTexStorage2D(GL_TEXTURE_2D, levels, format == Format::Alpha ? GL_R8 : GL_RGBA8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GLint(filter));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

GlTexture::GlTexture(const Picture& picture)
    : GlTexture(picture.Width, picture.Height, Format::Color, true) {
    Fill(0, 0, picture.Width, picture.Height, picture.Pixels.data());
}

GlTexture::~GlTexture() {
    Textures.Count--;
    Textures.Bytes -= Bytes();
    glDeleteTextures(1, &_id);
}

void GlTexture::StaysInUse() const { _lastUsed = Time::Frame(); }

void GlTexture::Bind(int unit) const {
    StaysInUse();
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, _id);
}

void GlTexture::Fill(int x, int y, int width, int height, const uint8_t* pixels) {
    _changes = ++ChangesOfAll;
    BindForChange(_id);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, _format == Format::Alpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    if (_mipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
}

void GlTexture::FillLevel(int level, int x, int y, const Picture& picture) {
    BindForChange(_id);
    glTexSubImage2D(GL_TEXTURE_2D, level, x, y, picture.Width, picture.Height, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
}

GlTarget::GlTarget(int width, int height, int samples, bool hasDepth)
    : _width(width)
    , _height(height)
    , _samples(samples)
    , _texture(width, height, GlTexture::Format::Color) {
    glGenFramebuffers(1, &_resolved);
    glBindFramebuffer(GL_FRAMEBUFFER, _resolved);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture.Id(), 0);
    glGenRenderbuffers(1, &_depth);
    glBindRenderbuffer(GL_RENDERBUFFER, _depth);
    if (samples > 1) {
        glGenFramebuffers(1, &_drawn);
        glBindFramebuffer(GL_FRAMEBUFFER, _drawn);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, width, height);
        glGenRenderbuffers(1, &_color);
        glBindRenderbuffer(GL_RENDERBUFFER, _color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _color);
    } else if (hasDepth)
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    if (hasDepth)
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("can't draw into a picture of " + std::to_string(width) + " by " + std::to_string(height));
}

GlTarget::~GlTarget() {
    glDeleteFramebuffers(1, &_drawn);
    glDeleteFramebuffers(1, &_resolved);
    glDeleteRenderbuffers(1, &_color);
    glDeleteRenderbuffers(1, &_depth);
}

void GlTarget::Bind() const {
    _texture._changes = ++ChangesOfAll;
    glBindFramebuffer(GL_FRAMEBUFFER, _samples > 1 ? _drawn : _resolved);
    glViewport(0, 0, _width, _height);
}

void GlTarget::Resolve() const {
    if (_samples <= 1)
        return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _drawn);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _resolved);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GlTarget::StretchOver(uint32_t frameBuffer, int width, int height) const {
    Resolve();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _resolved);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frameBuffer);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glViewport(0, 0, width, height);
}

Picture GlTarget::Read() const {
    Resolve();
    glBindFramebuffer(GL_FRAMEBUFFER, _resolved);
    std::vector<uint8_t> rows(size_t(_width) * size_t(_height) * 4);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    Picture picture{_width, _height, std::vector<uint8_t>(rows.size())};
    size_t row = size_t(_width) * 4;
    for (size_t y = 0; y < size_t(_height); y++)  // OpenGL counts from below
        std::copy_n(&rows[(size_t(_height) - 1 - y) * row], row, &picture.Pixels[y * row]);
    return picture;
}
