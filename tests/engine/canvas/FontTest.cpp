#include "engine/canvas/Font.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "tests/Test.h"

TEST(Font, OutlivesANewLoadingOfTheLook) {
    LoadLookFiles(Content::FolderBesideProgram());
    const Font* title = Font::Find("cinzel-latin-700-normal");
    ASSERT_TRUE(title);
    LoadLookFiles(Content::FolderBesideProgram());
    EXPECT_EQ(Font::Find("cinzel-latin-700-normal"), title);
}
