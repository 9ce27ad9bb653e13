#include "StillDrawing.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/ContentError.h"
#include "engine/render/World.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "InParallel.h"
#include <deque>
#include <future>

static constexpr double STEP = 0.05;  // seconds
static constexpr int STEPS = 20;      // until figures stand and fires burn

static void BakeMissingMeshes(const std::vector<const Still*>& stills) {
    const std::set<uint64_t> baked = MeshLibrary::Current().BakedKeys();
    std::vector<std::string> meshes(stills.size());
    InParallel(stills.size(), [&](size_t i) { meshes[i] = BakeWorld(stills[i]->Subject, baked); });
    for (const std::string& data : meshes)
        MeshLibrary::Current().AddBaked(data);
}

static void DrawWorld(const Still& still) {
    if (!Camera::Live())
        still.Subject.Fail("a still needs a camera");
    WorldPicture picture = World::Look(*Camera::Live(), float(still.Size.x) / float(still.Size.y));
    if (still.Rim) {
        picture.Around.HasSky = false;
        picture.Background = Vec4(0);
    }
    World::Draw(picture);
}

static Picture Draw(const Still& still) {
    const glm::ivec2 size = still.Size * still.Oversize();
    Canvas& canvas = Canvas::Screen();
    canvas.SetPixels(size.x, size.y);
    Object* subject = Templates::Build(still.Subject).Instantiate(still.IsOfWorld() ? nullptr : &canvas.Owner());
    for (int i = 0; i < STEPS; i++)
        Frame::Run(STEP);

    GlTarget target(size.x, size.y, still.IsOfWorld() && still.Oversize() < 3 ? 4 : 1);
    target.Bind();
    if (still.IsOfWorld())
        DrawWorld(still);
    else {
        Gl::Clear(Vec4(0));
        canvas.Draw();
    }
    Picture drawn = target.Read();
    subject->Destroy();
    Frame::Run(STEP);
    return drawn;
}

void DrawStills(const std::vector<const Still*>& stills, const std::function<void(size_t, std::string)>& drawn) {
    const size_t MOST_UNFINISHED = 8;
    if (!Gl::Start())
        throw ContentError("stills can't be drawn without OpenGL ES 3");
    Templates::SetPreview(true);
    BakeMissingMeshes(stills);
    std::deque<std::future<void>> unfinished;
    for (size_t i = 0; i < stills.size(); i++) {
        unfinished.push_back(std::async(
            std::launch::async, [&, i, picture = Draw(*stills[i])] { drawn(i, stills[i]->Finish(picture).ToPng(true)); }));
        for (; unfinished.size() > (i + 1 < stills.size() ? MOST_UNFINISHED : 0); unfinished.pop_front())
            unfinished.front().get();
    }
}
