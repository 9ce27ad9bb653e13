/*
 * Init looks for the next raid battle ahead of the player in the main campaign, reads the gear
 * tier it asks for and counts the unlocked characters whose equipment floor reaches that tier.
 * That count, set against the places in the battle's squads, drives the text, the bar and the
 * choice between the two groups. Without a tier the component switches itself off and fills
 * nothing.
 */
#include "characters/gear/ManageCharactersNextBossProgress.h"
#include "account/PlayerAccount.h"
#include "assets/AssetReferenceUtility.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "ui/UIUtility.h"
#include <numeric>

FIELDS(ManageCharactersNextBossProgress, _bossImage, _nextGearTierText, _progressText, _fillBar, _completeGroup, _incompleteGroup)

static const BattleData* NextBossBattle(const CampaignData& campaign) {
    if (campaign._parallelWorldUnlock)
        return nullptr;
    for (const WorldData* world : campaign._worlds) {
        bool isAhead = false;
        for (const BattleData* battle : world->_battles) {
            // Turns true at the first unbeaten battle and stays so for the rest of this world.
            // With battles 1 and 2 beaten and raids at 2 and 5, raid 2 is passed over and 5 is
            // returned.
            isAhead = isAhead || !CampaignUtility::IsBattleComplete(PlayerAccount(), battle);
            if (isAhead && BattleUtility::GetBattleFormat(battle) == BattleFormatType::Raid)
                return battle;
        }
    }
    return nullptr;
}

void ManageCharactersNextBossProgress::Init() {
    const BattleData* battle = NextBossBattle(*Records().Globals()->_mainCampaign.Data());
    const int tier = battle ? battle->_minimumGearTier : 0;
    if (tier == 0)
        return SetActive(false);
    _bossImage->SetSprite(AssetReferenceUtility::IsValidKey(battle->_campaignSpriteAsset) ? battle->_campaignSpriteAsset
                                                                                          : AssetReference());
    _nextGearTierText->SetText("Tier " + UIUtility::ToRoman(tier) + " Gear");
    _nextGearTierText->SetColor(Records().Get<EquipmentGlobalsData>()->TierColor(tier));

    // The squads are added up: two squads of 5 need 10 characters, so 4 who qualify give 4/10 and
    // a bar at 0.4.
    const int needed = std::accumulate(battle->_squadSizes.begin(), battle->_squadSizes.end(), 0);
    const auto have = int(std::ranges::count_if(PlayerAccount().UnlockedCharacters(), [&](const Shared<Character>& character) {
        return CharacterUtils::EquipmentFloor(character.get()) >= tier;
    }));
    _completeGroup->SetActive(have >= needed);
    _incompleteGroup->SetActive(have < needed);
    _progressText->SetText(Format("<size=150%>{0}</size>/{1}", have, needed));
    // Without squad places there is nothing to divide by, so the bar shows full.
    _fillBar->SetValue(needed > 0 ? float(have) / float(needed) : 1);
}
