/*
 * Measures how long 10,000 records take to load and how long one takes to find by id.
 * LargeCatalogue writes the text once and keeps it, and Load reads that text into a new
 * StaticDataManager. LoadCatalogue times Load against plain parsing, while RecordById calls it
 * ahead of its loop and times the lookups alone.
 */
#include "AgainstParsing.h"
#include "engine/base/Json.h"
#include "engine/content/Content.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"

/// 10,000 records: ours, and copies of them under other ids.
static const std::string& LargeCatalogue() {
    static const std::string text = [] {
        CatalogReader reader;
        reader.ReadFolder(Content::FolderBesideProgram() / "records");
        auto& ours = reader.Records();
        std::string list;
        for (size_t i = 0; i < 10'000; i++) {
            StaticData& record = *ours.at(i % ours.size());
            // The record is altered in place, so its id is kept here and put back after writing,
            // or later copies would pile up suffixes. With 400 records, i = 850 writes record 50
            // with "-2" added.
            std::string id = record._guid;
            if (i >= ours.size())
                record._guid += '-' + std::to_string(i / ours.size());
            list += (i ? "," : "[") + WriteRecord(record);
            record._guid = id;
        }
        return list + ']';
    }();
    return text;
}

static std::unique_ptr<StaticDataManager> Load(bool checked) {
    CatalogReader reader;
    reader.ReadFile("large.json", LargeCatalogue());
    // Asking for the faults is all that sets the two captures apart; the first one found ends the
    // load.
    if (checked)
        for (const std::string& fault : reader.Faults())
            throw std::runtime_error(fault);
    auto manager = std::make_unique<StaticDataManager>();
    manager->Populate(reader.Records());
    return manager;
}

/// To reach: 4 times the parsing, without the check of every reference.
static void LoadCatalogue(benchmark::State& state, bool checked) {
    MeasureAgainstParsing(state, LargeCatalogue(), [&] { return Load(checked); });
}
BENCHMARK_CAPTURE(LoadCatalogue, IntoMemory, false)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadCatalogue, WithReferencesChecked, true)->UseManualTime()->Unit(benchmark::kMillisecond);

/// To reach: under 50 ns.
static void RecordById(benchmark::State& state) {
    auto manager = Load(false);
    std::vector<StaticData*> records;
    manager->GetAll(records);
    std::vector<std::string> ids;
    // 7919 is prime, so the stride meets each record once unless their number is a multiple of it.
    // Of 10,000 it takes 0, 7919, then 5838.
    for (size_t i = 0; i < records.size(); i++)
        ids.push_back(records[i * 7919 % records.size()]->_guid);  // not in the order in which they lie in memory
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(manager->Get<StaticData>(ids[next]));
        next = next + 1 == ids.size() ? 0 : next + 1;
    }
}
BENCHMARK(RecordById);
