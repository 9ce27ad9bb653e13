#pragma once
#include "engine/canvas/Painter.h"
#include "engine/render/Gl.h"
#include <memory>

/// Draws what a Painter collected into the bound target, each quad with the simplest shader that will do. Quads of one shader
/// share a call unless something of another lies between them.
class CanvasRenderer {
public:
    CanvasRenderer();
    ~CanvasRenderer();
    /// `changed`: the quads aren't those of the last call.
    void Draw(const Painter& painter, int width, int height, bool changed);
    int DrawCalls() const { return int(_calls.size()); }

private:
    /// ANY draws everything. The others draw one kind, upright and without effects; FILL is a frame without its rim.
    enum Shader { ANY, FRAME, FILL, GLYPH, PICTURE, SHADERS };
    struct Call {
        Shader With;
        const GlTexture* Texture;
        std::vector<Quad> Quads;
    };

    void UpdateTable();
    void Arrange(const Painter& painter, int width, int height);
    void AddFrame(const Quad& quad);
    void Add(Quad quad, Vec4 part, Shader shader, const GlTexture* texture = nullptr);
    const GlProgram& ProgramOf(Shader shader);

    std::unique_ptr<GlProgram> _programs[SHADERS];
    std::vector<Call> _calls;
    std::vector<uint32_t> _topCalls;  // the last one that draws into each cell of the screen
    glm::ivec2 _cells{0};
    uint32_t _buffer = 0, _array = 0, _table = 0;
    size_t _tableSize = 0;
};
