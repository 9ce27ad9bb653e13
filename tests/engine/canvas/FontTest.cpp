#include "engine/canvas/Font.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "tests/Test.h"

TEST(Font, OutlivesANewLoadingOfTheLook) {
    LoadLookFiles(Content::FolderBesideProgram());
    const Font* emoji = Font::Emoji();
    LoadLookFiles(Content::FolderBesideProgram());
    EXPECT_EQ(Font::Find("emoji"), emoji);
}
