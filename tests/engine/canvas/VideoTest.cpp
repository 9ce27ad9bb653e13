/*
 * Plays a short clip that turns from red to blue through a VideoPlayer and judges it by the colour
 * of the texture it fills. Both tests start Gl first, since the player's texture and the read-back
 * need it, and then run frames until the player has got where they want it. At the end they
 * destroy the player and run one more frame.
 */
#include "engine/canvas/VideoPlayer.h"
#include "engine/content/Content.h"
#include "engine/render/Gl.h"
#include "engine/scene/Scene.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"

static std::shared_ptr<VideoClip> RedThenBlue() {
    return VideoClip::Decode({"RedThenBlue.webm", TestFile("engine/canvas/RedThenBlue.webm")});
}

// One triangle reaching to 3 on both axes covers the whole target, and each pixel takes the colour
// at the film's middle. So any pixel will do for the answer, whatever the size of the film.
static Picture Shown(const GlTexture& texture) {
    GlTarget target(8, 8, 1);
    GlProgram copy("copy",
                   "void main() { gl_Position = vec4(vec2[3](vec2(-1, -1), vec2(3, -1), vec2(-1, 3))[gl_VertexID], 0, 1); }",
                   "uniform sampler2D film; out vec4 pixel; void main() { pixel = texture(film, vec2(0.5)); }");
    target.Bind();
    copy.Use();
    texture.Bind(0);
    copy.Set("film", 0);
    Gl::DrawTriangles(3);
    return target.Read();
}

TEST(VideoPlayer, ShowsItsFramesInTimeAndEnds) {
    ASSERT_TRUE(Gl::Start());
    auto clip = RedThenBlue();
    EXPECT_EQ(clip->Width, 64);
    EXPECT_NEAR(clip->Length, 1, 0.11);
    auto* player = Object::Create("film")->Add<VideoPlayer>();
    int finished = 0;
    player->OnFinished.AddListener([&] { finished++; });
    player->SetClip(clip);
    player->Prepare();
    ASSERT_TRUE(RunUntil([&] { return player->IsPrepared(); }));
    EXPECT_GT(Shown(*player->Texture()).At(4, 4)[0], 200);
    player->Play();
    auto playFor = [](double seconds) { RunFramesUntil([end = Time::Unscaled() + seconds] { return Time::Unscaled() >= end; }); };
    // 0.8 seconds lie in the blue part. Another 0.5 make 1.3, past the longest length allowed
    // above, 1.11, so the end must have come, and just once.
    playFor(0.8);
    EXPECT_GT(Shown(*player->Texture()).At(4, 4)[2], 200);
    playFor(0.5);
    EXPECT_EQ(finished, 1);
    EXPECT_THROW(VideoClip::Decode({"broken.webm", clip->Bytes.substr(0, 40)}), std::runtime_error);
    player->Destroy();
    Frame::Run(0);
}

TEST(VideoPlayer, PlaysFromAnAddressOrSaysWhyNot) {
    ASSERT_TRUE(Gl::Start());
    LocalServer server;
    server.Handle("/film", [film = RedThenBlue()->Bytes](const ServerRequest&) -> ServerReply { return {200, film}; });
    server.Handle("/list",
                  [](const ServerRequest&) -> ServerReply { return {200, "ffconcat version 1.0\nfile RedThenBlue.webm\n"}; });
    server.Start();
    auto* player = Object::Create("film")->Add<VideoPlayer>();
    int failures = 0;
    player->OnFailed.AddListener([&] { failures++; });
    // The second path answers 200, but with a playlist in place of a film, so the refusal must
    // come from what it holds.
    for (auto [path, error] : {std::pair("/gone", "answers 404"), std::pair("/list", "can't be played")}) {
        player->SetAddress(server.Url() + path);
        player->Play();
        ASSERT_TRUE(RunUntil([&] { return !player->IsPlaying(); }));
        EXPECT_TRUE(TookError(error));
    }
    player->SetClip(RedThenBlue());
    player->Prepare();  // still reading when its source changes
    player->SetAddress(server.Url() + "/film");
    player->Play();
    ASSERT_TRUE(RunUntil([&] { return player->IsPrepared(); }));
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_GT(Shown(*player->Texture()).At(4, 4)[0], 200);
    // Both come from the loop. Dropping the clip while it was being read is no failure.
    EXPECT_EQ(failures, 2);
    player->Destroy();
    Frame::Run(0);
    // Comes before the closing brace, where the server is destroyed.
    Http::Shutdown();
}
