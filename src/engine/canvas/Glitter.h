#pragma once
#include "engine/canvas/Image.h"

/// Particles on the canvas: copies of its icon or picture fly apart from its place and fade. It bursts when it is switched on.
class Glitter : public Image {
    OBJECT(Glitter, Image)
public:
    int _count = 12;
    float _reach = 140;              // how far the fastest flies
    float _life = 0.7f, _delay = 0;  // seconds
    bool _loops = false;             // one after the other, without end

    void Burst();

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void PaintContent(Painter& painter) override;

private:
    float _age = 0;
};
