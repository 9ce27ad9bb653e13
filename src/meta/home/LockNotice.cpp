#include "meta/home/LockNotice.h"
#include "assets/ClientStaticDataManager.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootUtility.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ErrorStingerPanel.h"

static std::string WayTo(const FeatureUnlockData& feature) {
    std::vector<CampaignData*> campaigns;
    ServiceLocator::Get<ClientStaticDataManager>()->Get(campaigns);
    for (const CampaignData* campaign : campaigns)
        for (const WorldDataReference& world : campaign->_worlds)
            for (const BattleDataReference& battle : world->_battles)
                for (const LootData& loot : LootUtility::AllPossibleLoot(battle->_firstTimeLootBox, false, true))
                    if (loot._data._guid == feature._guid)
                        return "Win at " + battle->_name;
    return "Play on in the campaign";
}

void LockNotice::Show(const FeatureUnlockData* feature) {
    if (feature)
        ErrorStingerPanel::Show(Format("{0} to unlock {1}.", WayTo(*feature), feature->_name));
}
