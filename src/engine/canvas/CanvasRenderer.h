#pragma once
#include "engine/canvas/CanvasLayer.h"
#include "engine/render/Gl.h"
#include <deque>
#include <functional>
#include <memory>
#include <span>

/// Draws the painted panels of a canvas. Each is a layer of its own, so that a busy one costs the others nothing. While little
/// changes, the whole is kept as a picture: then only those places are drawn anew.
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
    void DrawCalls(const std::function<std::vector<CanvasLayer::Call>(const CanvasLayer&)>& callsOf);
    void Draw(const CanvasLayer::Call& call);
    void UpdateKept(std::span<const Vec4> places);
    void FindRows();
    void DrawKept();
    const GlProgram& ProgramOf(CanvasLayer::Shader shader);

    std::unique_ptr<GlProgram> _programs[CanvasLayer::SHADERS];
    std::deque<CanvasLayer> _layers;
    glm::ivec2 _screen{0};
    int _glyphs = 0;             // the generation of their sheet
    std::vector<Vec4> _changed;  // places that look otherwise than when they were last drawn
    std::unique_ptr<GlTarget> _kept;
    std::unique_ptr<GlProgram> _showKept;
    bool _isKept = false;  // what was drawn last
    float _busy = 1;       // how much of the screen changes in a frame, in the last few
    int _keptRows = 0;     // of cells that hold anything
    uint32_t _array = 0, _table = 0, _rowArray = 0, _rowBuffer = 0;
    size_t _tableSize = 0;
};
