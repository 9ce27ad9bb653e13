#include "ContentBuilder.h"
#include "Packer.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fputs(
            "build-content CONTENT PACKAGES OUT: builds the folder CONTENT, with the fonts and icons of npm's folder PACKAGES.\n"
            "OUT/content gets all of it, OUT/shipped what comes with the client, OUT/bundles what a server hands out.\n",
            stderr);
        return 2;
    }
    try {
        std::filesystem::path out = argv[3], built = out / "content";
        if (int changed = ContentBuilder(argv[1], argv[2], built).Build())
            std::printf("content: %d files changed\n", changed);
        ShipContent(argv[1], built, out / "shipped");
        if (int bundles = PackContent(argv[1], built, out / "bundles"))
            std::printf("content: %d bundles packed\n", bundles);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
