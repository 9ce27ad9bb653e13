#include "engine/http/Base64.h"

TEST(Base64, WritesAndReadsBothForms) {
    const struct {
        std::string bytes, text, forUrl;
    } cases[] = {{"", "", ""}, {"f", "Zg==", "Zg"}, {"fo", "Zm8=", "Zm8"}, {{"\xFB\xFF\0", 3}, "+/8A", "-_8A"}};
    for (auto& [bytes, text, forUrl] : cases) {
        EXPECT_EQ(Base64::Encode(bytes), text);
        EXPECT_EQ(Base64::EncodeForUrl(bytes), forUrl);
        EXPECT_EQ(Base64::Decode(text), bytes);
        EXPECT_EQ(Base64::Decode(forUrl), bytes);
    }
    for (const char* wrong : {"Z", "Zm9?", "    Zm9v"})
        EXPECT_THROW(Base64::Decode(wrong), std::runtime_error) << wrong;
}
