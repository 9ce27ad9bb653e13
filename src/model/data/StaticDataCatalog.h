#pragma once
#include "model/data/StaticData.h"

/// All records of the game, in the order in which they are populated.
struct StaticDataCatalog : StaticData {
    RECORD(StaticDataCatalog, StaticData)
    std::vector<std::shared_ptr<StaticData>> DataCatalog;
};

/// Reads records as people write them. Nothing of a faulty file is taken.
class CatalogReader {
public:
    /// Every .json file below the folder, in the order of their paths.
    void ReadFolder(const std::string& folder);
    void ReadFile(const std::string& file, std::string_view text);

    /// What must be mended, a line each: faulty files, ids given twice, references that lead nowhere or to another kind.
    std::vector<std::string> Faults() const;
    const std::vector<std::shared_ptr<StaticData>>& Records() const { return _records; }

private:
    std::string Name(size_t record) const;

    std::vector<std::shared_ptr<StaticData>> _records;
    std::vector<std::string> _files;  // by record
    std::vector<std::string> _faults;
};
