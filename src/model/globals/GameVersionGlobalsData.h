#pragma once
#include "model/data/StaticData.h"

/// Which client the static data was built for, and its own version. There is one.
struct GameVersionGlobalsData : StaticData {
    RECORD(GameVersionGlobalsData, StaticData)
    std::string _clientVersion;
    std::string _gameDataVersion;

    void SetVersions(std::string clientVersion, std::string gameDataVersion);
};
