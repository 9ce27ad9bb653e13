#include "engine/render/Gl.h"
#include "tests/Test.h"

TEST(Gl, DrawsWithoutADisplay) {
    ASSERT_TRUE(Gl::Start());
    GlProgram program("half", R"(
        void main() { gl_Position = vec4(vec2[3](vec2(-1, -1), vec2(3, -1), vec2(-1, 3))[gl_VertexID], 0, 1); })",
                      R"(
        uniform vec4 ink; out vec4 pixel;
        void main() { pixel = gl_FragCoord.y > 8.0 ? ink : vec4(0, 0, 1, 1); })");
    GlTarget target(16, 16);
    target.Bind();
    program.Use();
    program.Set("ink", Vec4(1, 0, 0, 1));
    Gl::DrawTriangles(3);
    Picture picture = Picture::FromPng(target.Read().ToPng());
    EXPECT_EQ(picture.At(3, 2)[0], 255);  // the top is red, the bottom blue
    EXPECT_EQ(picture.At(3, 13)[2], 255);
    EXPECT_THROW(Picture::FromPng("no picture"), std::runtime_error);
    EXPECT_THROW(GlProgram("broken", "void main() {", ""), std::runtime_error);
}
