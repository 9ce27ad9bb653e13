/*
 * Tells the player in an error stinger how to unlock a feature. Show takes the wording from WayTo,
 * which searches the first-time loot of the campaign battles, and does nothing for a null feature.
 */
#include "meta/LockNotice.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/rules/BattleData.h"
#include "core/ServiceLocator.h"
#include "meta/rules/CampaignData.h"
#include "model/FeatureUnlockData.h"
#include "model/LootUtility.h"
#include "model/WorldData.h"
#include "ui/ErrorStingerPanel.h"

static std::string WayTo(const FeatureUnlockData& feature) {
    std::vector<CampaignData*> campaigns;
    ServiceLocator::Get<ClientStaticDataManager>()->Get(campaigns);
    for (const CampaignData* campaign : campaigns)
        for (const WorldDataReference& world : campaign->_worlds)
            for (const BattleDataReference& battle : world->_battles)
                for (const LootData& loot : LootUtility::AllPossibleLoot(battle->_firstTimeLootBox, false, true))
                    if (loot._data._guid == feature._guid)
                        return "Win at " + battle->_name;
    // Reached when no battle has the feature in its first-time loot; otherwise the first match in
    // campaign, world and battle order has returned.
    return "Play on in the campaign";
}

void LockNotice::Show(const FeatureUnlockData* feature) {
    if (feature)
        ErrorStingerPanel::Show(Format("{0} to unlock {1}.", WayTo(*feature), feature->_name));
}
