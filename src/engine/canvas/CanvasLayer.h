#pragma once
#include "engine/canvas/Painter.h"
#include <span>

class Widget;

/// One panel's quads on the graphics card, each with the simplest shader that will do. Quads of one shader share a call unless
/// something of another lies between them. A widget whose new quads fit the room of its old ones sends only those.
class CanvasLayer {
public:
    /// ANY draws everything. The others draw one kind without effects, upright and unmasked unless their name says otherwise.
    /// RIMLESS is a frame without edge and line, FILL a frame's inside; a TURNED_PICTURE may be stretched and masked too.
    enum Shader { ANY, FRAME, RIMLESS, MASKED_FRAME, FILL, GLYPH, PICTURE, TURNED_PICTURE, SHADERS };
    struct Call {
        Shader With;
        const GlTexture* Texture;
        size_t First = 0, Count = 0;  // in the buffer
        uint64_t Changes = 0;         // of the texture, when it was last looked at
    };

    CanvasLayer();
    CanvasLayer(const CanvasLayer&) = delete;
    ~CanvasLayer();

    /// Adds the places to `changed` that look otherwise now. A place: left, top, right and bottom, in pixels.
    void Send(const Widget& panel, glm::ivec2 screen, std::vector<Vec4>& changed);
    const std::vector<Call>& Calls() const { return _calls; }
    /// Those that draw something there, each without its first and last quads that don't.
    std::vector<Call> CallsAt(Vec4 place) const;
    /// The places that it draws on.
    void AddPlaces(std::vector<Vec4>& places) const;
    uint32_t Buffer() const { return _buffer; }

private:
    /// Quads of one widget that follow one another and take the same shader.
    struct Run {
        Shader With;
        const GlTexture* Texture;
        Vec2 From, To;            // the pixels that they may touch
        size_t First, Count;      // among the parts
        size_t Call = 0, At = 0;  // where in that call they stand
        size_t Room = 0;
        Vec4 Place() const { return {From, To}; }
    };
    struct Sent {
        uint64_t Version;
        size_t FirstRun, Runs;
    };

    void Split(const Strokes& strokes);
    void AddFrame(const Quad& quad);
    void AddPart(Quad quad, Vec4 part, Shader shader, const GlTexture* texture = nullptr);
    void MakeRoom(size_t spareQuads, std::span<const Run> before);
    size_t CallFor(const Run& run);
    void SendAll(std::vector<Vec4>& changed);
    bool Replace(Sent& sent, const Strokes& strokes, std::vector<Vec4>& changed);
    void CompareWith(const std::vector<Sent>& oldSent, const std::vector<Run>& oldRuns, std::vector<Vec4>& changed) const;
    void FollowTextures(std::vector<Vec4>& changed);

    std::vector<const Strokes*> _list;
    std::vector<Sent> _sent;  // for each of the list
    std::vector<Run> _runs;
    std::vector<Call> _calls;
    std::vector<Quad> _parts;         // of what is being sent
    std::vector<Run> _newRuns;        // of the widget that is being split
    std::vector<uint16_t> _topCalls;  // the last one that draws into each cell of the screen
    glm::ivec2 _screen{0}, _cells{0};
    uint64_t _paintedAt = 0;
    uint32_t _buffer = 0;
};
