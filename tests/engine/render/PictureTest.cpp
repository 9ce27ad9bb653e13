#include "engine/render/Picture.h"
#include "tests/Test.h"

TEST(Picture, OneFromTheWebIsReadUnlessItIsTooLargeOrDamaged) {
    const std::string jpeg = TestFile("engine/render/Red.jpg"), png = Picture::Decode(jpeg, 24 * 16).ToPng();
    for (const std::string& bytes : {jpeg, png}) {
        const Picture picture = Picture::Decode(bytes, 24 * 16);
        ASSERT_EQ(std::pair(picture.Width, picture.Height), std::pair(24, 16));
        EXPECT_GT(picture.At(23, 15)[0], 245);
        EXPECT_LT(picture.At(23, 15)[1], 10);
        EXPECT_EQ(picture.At(23, 15)[3], 255);
        EXPECT_THROW(Picture::Decode(bytes, 24 * 16 - 1), std::runtime_error);
        EXPECT_THROW(Picture::Decode(bytes.substr(0, bytes.size() / 2), 24 * 16), std::runtime_error);
    }
    EXPECT_THROW(Picture::Decode("", 100), std::runtime_error);
}
