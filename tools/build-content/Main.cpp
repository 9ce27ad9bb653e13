#include "ContentBuilder.h"
#include "Packer.h"
#include <cstdio>
#include <string_view>

int main(int argc, char** argv) {
    bool pack = argc == 5 && std::string_view(argv[1]) == "pack";
    if (argc != 4 && !pack) {
        std::fprintf(
            stderr,
            "build-content CONTENT PACKAGES BUILT: builds the folder CONTENT into the folder BUILT,\n"
            "with the fonts and icons of npm's folder PACKAGES\n"
            "build-content pack CONTENT BUILT PACKED: packs BUILT into bundles for a server, as CONTENT/bundles.xml says\n");
        return 2;
    }
    try {
        if (int bundles = pack ? PackContent(argv[2], argv[3], argv[4]) : 0)
            std::printf("content: %d bundles packed\n", bundles);
        if (int changed = pack ? 0 : ContentBuilder(argv[1], argv[2], argv[3]).Build())
            std::printf("content: %d files changed\n", changed);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
