/*
 * Reads a folder of records and writes a page made from them; if the records have faults, it
 * prints them all and ends before anything is written.
 */
#include "engine/base/Files.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"
#include "services/ServiceLocator.h"
#include "WorldPage.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("write-world-page RECORDS_FOLDER OUT.md\n", stderr);
        return 2;
    }
    try {
        CatalogReader reader;
        reader.ReadFolder(argv[1]);
        std::vector<std::string> faults = reader.Faults();
        for (const std::string& fault : faults)
            std::fprintf(stderr, "%s\n", fault.c_str());
        if (!faults.empty())
            return 1;
        // The manager must be bound before Get can find it, and filled before the page is made
        // from it.
        ServiceLocator::Bind<StaticDataManager>(std::make_shared<SingletonProvider<StaticDataManager>>());
        CommonServiceProvider::Provider = &ServiceLocator::Provider();
        auto* records = ServiceLocator::Get<StaticDataManager>();
        records->Populate(reader.Records());
        WriteFile(argv[2], WorldPage(*records));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
