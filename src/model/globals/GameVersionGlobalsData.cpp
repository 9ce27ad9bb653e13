#include "model/globals/GameVersionGlobalsData.h"

FIELDS(GameVersionGlobalsData, _clientVersion, _gameDataVersion)

void GameVersionGlobalsData::SetVersions(std::string clientVersion, std::string gameDataVersion) {
    _clientVersion = std::move(clientVersion);
    _gameDataVersion = std::move(gameDataVersion);
}
