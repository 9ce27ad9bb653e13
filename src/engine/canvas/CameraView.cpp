/*
 * Draws a camera's view into an offscreen target as large as its image in pixels, then puts back
 * the framebuffer and viewport that were bound before.
 */
#include "engine/canvas/CameraView.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/World.h"
#include <epoxy/gl.h>

FIELDS(CameraView, _camera)

void CameraView::OnLateFrame() {
    if (!_camera || !Gl::IsStarted())
        return;
    Ref<Image> image = Owner().Get<Image>();
    Canvas& canvas = Canvas::Screen();
    // The image's size must be current before the target is measured by it.
    canvas.LayoutNow();
    int width = ToInt(image->Place().Width * canvas.PixelsPerUnit()),
        height = ToInt(image->Place().Height * canvas.PixelsPerUnit());
    if (width <= 0 || height <= 0)
        return;

    GLint bound = 0, viewport[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glGetIntegerv(GL_VIEWPORT, viewport);
    if (!_target || _target->Width() != width || _target->Height() != height) {
        _target = std::make_shared<GlTarget>(width, height);
        // The texture pointer shares ownership of the whole target, so a target that is replaced
        // here lives on while something still holds its texture.
        image->SetTexture({_target, &_target->Texture()}, {0, 1}, {1, 0});  // what was drawn stands on its head
    }
    _target->Bind();
    World::Draw(*_camera, {0, 0, 0, 0});
    _target->Resolve();
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound));
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
}
