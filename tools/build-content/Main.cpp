#include "ContentBuilder.h"
#include "engine/content/ContentError.h"
#include "FilmBuilder.h"
#include "model/data/StaticDataCatalog.h"
#include "Packer.h"
#include "SheetBuilder.h"
#include "StillDrawing.h"
#include <cstdio>

/// Where the engine is built with sanitizers: the graphics driver keeps its memory to the end.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

/// Every build looks, or the next one would pass over a fault.
static void CheckRecords(const std::filesystem::path& folder) {
    CatalogReader reader;
    reader.ReadFolder(folder);
    std::string faults;
    for (const std::string& fault : reader.Faults())
        faults += "\ncontent/records/" + fault;
    if (!faults.empty())
        throw ContentError(faults.substr(1));
}

int main(int argc, char** argv) {
    if (argc != 5) {
        std::fputs("build-content CONTENT PACKAGES ENGINE OUT: builds the folder CONTENT, with the fonts and icons of npm's "
                   "folder PACKAGES.\n"
                   "Stills are drawn anew when what they show changes, or the shaders in the source folder ENGINE.\n"
                   "OUT/content gets all of it, OUT/shipped what comes with the client, OUT/bundles what a server hands out.\n",
                   stderr);
        return 2;
    }
    try {
        std::filesystem::path out = argv[4], built = out / "content";
        const BuildCache cache = BuildCache::OfUser(out / "cache");
        if (int changed = ContentBuilder(argv[1], argv[2], built, cache).Build())
            std::printf("content: %d files changed\n", changed);
        CheckRecords(built / "records");
        if (int drawn = SheetBuilder(built, argv[3], cache, DrawStills).Build()) {
            std::printf("content: %d stills drawn\n", drawn);
            cache.Trim();
        }
        if (int films = BuildFilms(built, cache))
            std::printf("content: %d films drawn\n", films);
        ShipContent(argv[1], built, out / "shipped");
        if (int bundles = PackContent(argv[1], built, out / "bundles"))
            std::printf("content: %d bundles packed\n", bundles);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
