#include "engine/http/Gzip.h"
#include "tests/Test.h"

TEST(Gzip, UnpacksWhatItPackedAndNothingDamaged) {
    std::string text;
    for (int i = 0; i < 20000; i++)
        text += std::to_string(i * 7919);
    std::string packed = Gzip::Pack(text);
    EXPECT_LT(packed.size(), text.size());
    EXPECT_EQ(Gzip::Unpack(packed), text);
    EXPECT_EQ(Gzip::Unpack(packed + Gzip::Pack("more")), text + "more");
    EXPECT_EQ(Gzip::Unpack(Gzip::Pack("")), "");

    const std::string noted = Gzip::Pack(text, "note");
    EXPECT_EQ(Gzip::Unpack(noted), text);
    EXPECT_EQ(Gzip::CommentOf(noted), "note");
    EXPECT_EQ(Gzip::CommentOf(noted.substr(0, 13)) + Gzip::CommentOf(packed) + Gzip::CommentOf("{}") + Gzip::CommentOf("") +
                  Gzip::CommentOf(Gzip::Pack(text, std::string(101, 'o'))),
              "");

    EXPECT_THROW(Gzip::Unpack(packed, text.size() - 1), std::runtime_error);
    EXPECT_THROW(Gzip::Unpack(packed.substr(0, packed.size() - 1)), std::runtime_error);
    EXPECT_THROW(Gzip::Unpack("{\"plain\": true}"), std::runtime_error);
    EXPECT_THROW(Gzip::Unpack(""), std::runtime_error);
}
