/*
 * Wraps the records in a GameDataWrapper, the single object that JSONFileUtility turns into text,
 * and takes them out of it again on reading.
 */
#include "model/data/GameDataJSONSerializer.h"
#include "model/data/JSONFileUtility.h"

FIELDS(GameDataWrapper, Data)

void GameDataJSONSerializer::SerializeAllGameData(std::vector<std::shared_ptr<StaticData>> data, const std::string& filePath,
                                                  const std::string& filename) const {
    GameDataWrapper wrapper;
    wrapper.Data = std::move(data);
    JSONFileUtility::WriteJSONToFile(wrapper, filePath, filename);
}

// The archive is written to the folder above `filePath`, so `zipPath` is that upper folder:
// records exported to "out/data" are read from "out".
std::vector<std::shared_ptr<StaticData>> GameDataJSONSerializer::DeserializeAllGameData(const std::string& zipPath,
                                                                                        const std::string& fileName) const {
    return JSONFileUtility::ReadJSONFromFile<GameDataWrapper>(zipPath, fileName).Data;
}
