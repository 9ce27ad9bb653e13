/*
 * Fetches the StaticDataManager from CommonServiceProvider on each call, without keeping it.
 */
#include "model/data/Records.h"
#include "model/data/CommonServiceProvider.h"

StaticDataManager& Records() {
    if (auto* manager = CommonServiceProvider::Get<StaticDataManager>())
        return *manager;
    throw std::logic_error("There is no static data");
}
