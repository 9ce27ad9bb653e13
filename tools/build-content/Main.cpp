#include "ContentBuilder.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fprintf(stderr, "build-content CONTENT PACKAGES BUILT: builds the folder CONTENT into the folder BUILT,\n"
                             "with the fonts and icons of npm's folder PACKAGES\n");
        return 2;
    }
    try {
        if (int changed = ContentBuilder(argv[1], argv[2], argv[3]).Build())
            std::printf("content: %d files changed\n", changed);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
