/*
 * Checks that letters come from the right font and are joined and ordered as their script asks.
 * The fixture loads the look files before each test, and Lay turns one string into a TextLayout
 * whose glyphs are then read by index, font and position. Fonts are compared by address, through
 * the pointers that Font::Find returns.
 */
#include "engine/canvas/Font.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/RichText.h"
#include "engine/content/Content.h"
#include "tests/Test.h"

struct FontTest : testing::Test {
    FontTest() { LoadLookFiles(Content::FolderBesideProgram()); }

    TextLayout Lay(const std::string& text) {
        // Held in a member and not a local, so the stretches outlive this call; the next Lay
        // overwrites them.
        _stretches = {{text, {}}};
        TextType type;
        type.Font = "cinzel-latin-700-normal";
        type.Size = 40;
        TextLayout layout;
        layout.Set(_stretches, type, 0);
        return layout;
    }

private:
    std::vector<TextStretch> _stretches;
};

TEST_F(FontTest, OutlivesANewLoadingOfTheLook) {
    const Font* title = Font::Find("cinzel-latin-700-normal");
    ASSERT_TRUE(title);
    LoadLookFiles(Content::FolderBesideProgram());
    EXPECT_EQ(Font::Find("cinzel-latin-700-normal"), title);
}

TEST_F(FontTest, WhatItLacksComesFromTheOneMostLikeIt) {
    const std::pair<const char*, const char*> rows[] = {
        {"É", "cinzel-latin-700-normal"},
        {"Ł", "cinzel-latin-ext-700-normal"},
        {"Ж", "alegreya-sans-cyrillic-800-normal"},
        {"Ω", "alegreya-sans-greek-800-normal"},
        {"م", "dejavu/DejaVuSans-Bold.ttf"},
        {"墓", "wqy/wqy-microhei.ttc"},
        {"밤", "wqy/wqy-microhei.ttc"},
        {"🛡", "noto/NotoColorEmoji.ttf"},
        {"ท", "noto/NotoSansThaiUI-Bold.ttf"},
        {"த", "noto/NotoSansTamilUI-Bold.ttf"},
        {"ខ", "noto/NotoSansKhmerUI-Bold.ttf"},
    };
    for (auto& [text, font] : rows) {
        const TextLayout layout = Lay(text);
        // Must hold before glyph 0 of the layout is read. An Id of 0 is a font's sign for a
        // missing letter.
        ASSERT_EQ(layout.Glyphs().size(), 1u) << text;
        EXPECT_NE(layout.Glyphs()[0].Id, 0u) << text;
        EXPECT_EQ(layout.Glyphs()[0].From, Font::Find(font)) << text;
    }
}

TEST_F(FontTest, LettersAreJoinedAsTheirScriptWantsIt) {
    // The third text is three code points, a letter, the joining sign and another letter, yet
    // gives one glyph.
    const TextLayout alone = Lay("क"), before = Lay("कि"), joined = Lay("क्ष");
    ASSERT_EQ(before.Glyphs().size(), 2u);
    EXPECT_EQ(before.Glyphs()[1].Id, alone.Glyphs()[0].Id) << "the vowel stands before it";
    EXPECT_EQ(joined.Glyphs().size(), 1u);
}

TEST_F(FontTest, WordsReadFromTheRightFollowOneAnotherSo) {
    const TextLayout one = Lay("Ida אב גגג 7"), other = Lay("Ida גגג אב 7");
    EXPECT_FLOAT_EQ(one.Width(), other.Width());
    // Spaces count for no glyph: 0 to 2 are Ida, 3 and 4 the two-letter word, 5 begins the
    // three-letter one.
    const size_t AFTER_IDA = 3;
    // Two letters are read first, and stand behind the three.
    EXPECT_GT(one.Glyphs()[AFTER_IDA].X, one.Glyphs()[AFTER_IDA + 2].X);
    EXPECT_GT(one.Glyphs().back().X, one.Glyphs()[AFTER_IDA].X);

    const TextLayout emoji = Lay("❤️ ⚔️");  // each with a sign that asks for its colours
    EXPECT_LT(emoji.Glyphs().front().X, emoji.Glyphs().back().X);
}
