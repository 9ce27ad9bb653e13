#include "tests/Test.h"
#include <cstdio>
#include <filesystem>

TEST(Format, EveryFileIsAsClangFormatLeavesIt) {
    const std::filesystem::path tree = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../..";
    // Lines of xargs are kept too, so a formatter that can't be started fails the test instead of
    // passing unnoticed.
    const std::string command = "cd '" + tree.string() +
                                "' && find bench server src tests tools -name '*.cpp' -o -name '*.h' |"
                                " xargs clang-format-19 --dry-run -Werror 2>&1 | grep -e ' error: ' -e xargs";
    FILE* program = popen(command.c_str(), "r");
    std::string strayed;
    for (int c; (c = std::fgetc(program)) != EOF;)
        strayed += char(c);
    pclose(program);
    EXPECT_EQ(strayed, "") << "clang-format-19 -i FILE mends it.";
}
