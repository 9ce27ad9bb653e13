#pragma once
#include "engine/canvas/CanvasLayer.h"
#include "engine/render/Gl.h"
#include <deque>
#include <memory>
#include <span>

/// Draws the painted panels of a canvas. Each is a layer of its own, so that a busy one costs the others nothing.
class CanvasRenderer {
public:
    CanvasRenderer();
    ~CanvasRenderer();
    /// Back to front.
    void Send(std::span<Widget* const> panels, int width, int height);
    /// What was sent, into the bound target.
    void Draw();
    int DrawCalls() const;

private:
    void UpdateTable();
    void Draw(const CanvasLayer::Call& call);
    const GlProgram& ProgramOf(CanvasLayer::Shader shader);

    std::unique_ptr<GlProgram> _programs[CanvasLayer::SHADERS];
    std::deque<CanvasLayer> _layers;
    glm::ivec2 _screen{0};
    uint32_t _array = 0, _table = 0;
    size_t _tableSize = 0;
};
