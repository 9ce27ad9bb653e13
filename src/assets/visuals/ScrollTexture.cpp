/*
 * Works out the offset from the clock instead of adding it up, so the frame rate doesn't change
 * the drift.
 */
#include "assets/visuals/ScrollTexture.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Object.h"

FIELDS(ScrollTexture, ScrollX, ScrollY)

void ScrollTexture::OnFrame() {
    if (auto* renderer = Owner().Get<Renderer>())
        renderer->Properties.Set(MaterialProperty::_TextureOffset, Vec4(ScrollX, ScrollY, 0, 0) * Time::Now());
}
