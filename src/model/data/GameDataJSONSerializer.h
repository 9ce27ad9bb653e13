#pragma once
#include "model/data/StaticData.h"

struct GameDataWrapper {
    RECORD(GameDataWrapper)
    std::vector<std::shared_ptr<StaticData>> Data;
};

/// Exports all records for whoever else works with them, and reads such an export.
class GameDataJSONSerializer {
public:
    void SerializeAllGameData(std::vector<std::shared_ptr<StaticData>> data, const std::string& filePath,
                              const std::string& filename = "GameData.json") const;
    std::vector<std::shared_ptr<StaticData>> DeserializeAllGameData(const std::string& zipPath,
                                                                    const std::string& fileName = "GameData.json") const;
};
