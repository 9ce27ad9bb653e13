#pragma once
#include "engine/canvas/Painter.h"
#include "engine/render/Gl.h"
#include <memory>

/// Draws what a Painter collected into the bound target: one draw call, and one more for each further picture.
class CanvasRenderer {
public:
    CanvasRenderer();
    ~CanvasRenderer();
    /// `changed`: the quads aren't those of the last call.
    void Draw(const Painter& painter, int width, int height, bool changed);
    int DrawCalls() const { return _drawCalls; }

private:
    void UpdateTable();

    GlProgram _program;
    uint32_t _buffer = 0, _array = 0, _table = 0;
    size_t _tableSize = 0;
    int _drawCalls = 0;
};
