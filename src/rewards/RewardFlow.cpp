/*
 * Answers what a batch of loot calls for: whether it holds characters to present, whether it has
 * to be shown at home, and which battle may follow. The answers are worked out anew at each call,
 * partly from the account as it is then, so the same question can get another answer later. Both
 * battle getters start with CanTransitionToCombat, which also makes sure that Battle isn't null.
 * ChooseBattle then records what the player picked.
 */
#include "rewards/RewardFlow.h"
#include "account/PlayerAccount.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/store/StoreEntryData.h"
#include "tutorials/TutorialUtility.h"

RewardDisplayType RewardFlow::DisplayType() const {
    return StoreEntryData ? StoreEntryData->_rewardDisplayType : RewardDisplayType::Default;
}

std::vector<LootData> RewardFlow::RewardsOfType(LootType type) const {
    std::vector<LootData> found;
    std::ranges::copy_if(Rewards, std::back_inserter(found), [&](const LootData& loot) { return loot._lootType == type; });
    return found;
}

bool RewardFlow::HaveCharacterRewards(std::vector<LootData>& characterLoot, bool newUnlocksOnly) const {
    characterLoot.clear();
    // True with an empty list: neither these display types nor the consumed currency below name
    // characters, and RewardState::DoGachaMoment tells the cases apart by that emptiness.
    if (auto type = DisplayType(); type != RewardDisplayType::Default && type != RewardDisplayType::ShowEvent)
        return true;
    const auto* accountManager = ServiceLocator::Get<AccountManager>();
    for (const LootData& loot : Rewards) {
        if (loot._allianceGift || !loot._data.Data())
            continue;
        const auto* currency = dynamic_cast<CurrencyData*>(loot._data.Data());
        if (loot._lootType == LootType::Currency && currency && currency->_autoConsumeAfterRewards) {
            // Drops the characters collected so far, because one such currency settles the whole
            // batch.
            characterLoot.clear();
            return true;
        }
        const bool isOfCharacter = loot._lootType == LootType::Character || loot._lootType == LootType::CharacterShards;
        if (isOfCharacter && accountManager->GetCharacterByUnitID(loot._data._guid, true) &&
            (!newUnlocksOnly || accountManager->PendingCharacterUnlocks().contains(loot._data._guid)))
            characterLoot.push_back(loot);
    }
    return !characterLoot.empty();
}

bool RewardFlow::LeadsHome() const {
    std::vector<LootData> characterLoot;
    return HaveCharacterRewards(characterLoot, true) || DisplayType() == RewardDisplayType::ShowEvent ||
           !RewardsOfType(LootType::AccountLevelXP).empty();
}

bool RewardFlow::ShowsBossDefeat() const { return Battle && Battle->_showMainQuestOnFirstWin && FirstWinForThisBattle; }

bool RewardFlow::CanTransitionToCombat(bool isNeedOrGreedPanel) const {
    // Gear in the loot still has to be handed out, so the reward panel offers no battle yet; the
    // gear panel passes true and gets past this test.
    if (!Battle || (!isNeedOrGreedPanel && !RewardsOfType(LootType::Equipment).empty()))
        return false;
    std::vector<LootData> characterLoot;
    return !HaveCharacterRewards(characterLoot, false) && !ShowsBossDefeat() && !TutorialUtility::CallsHome();
}

BattleData* RewardFlow::GetRepeatBattleData(bool isNeedOrGreedPanel) const {
    if (!CanTransitionToCombat(isNeedOrGreedPanel) || !CampaignUtility::IsBattleComplete(PlayerAccount(), Battle))
        return nullptr;
    const BattleType type = BattleUtility::GetBattleType(Battle);
    const bool canBeRepeated = type == BattleType::Campaign || type == BattleType::DailyDungeon;
    return canBeRepeated && CostUtility::CanAfford(PlayerAccount(), Battle->_cost) ? Battle : nullptr;
}

static BattleData* GetNextBattleData(const BattleData* battle) {
    if (!CampaignUtility::GetCampaignForBattle(battle))
        return nullptr;
    const auto& battles = CampaignUtility::GetWorldForBattle(battle)->_battles;
    // Writing i + 1 < size() keeps an empty list from wrapping size() - 1 around. Of battles A, B
    // and C, B leads to C, and C leads to nothing.
    for (size_t i = 0; i + 1 < battles.size(); i++)
        if (battles[i].Data() == battle)
            return battles[i + 1];
    return nullptr;
}

BattleData* RewardFlow::GetNextStageBattleData(bool isNeedOrGreedPanel) const {
    if (!CanTransitionToCombat(isNeedOrGreedPanel) || !CampaignUtility::IsBattleComplete(PlayerAccount(), Battle))
        return nullptr;
    BattleData* next = GetNextBattleData(Battle);
    if (!next || CampaignUtility::IsBattleLocked(PlayerAccount(), next) ||
        !CampaignUtility::MeetsBattleRequirements(PlayerAccount(), next))
        return nullptr;
    // RewardState::LeaveBattle loads the chosen battle with the characters and start parameters of
    // the last one, so the squad sizes must agree in number and order: 5, 5 fits 5, 5 but not 5,
    // 3.
    const bool takesSameSquads = std::ranges::equal(next->_squadSizes, Battle->_squadSizes) && !next->_useCharacterRestrictions &&
                                 next->_npcCharacters.empty();
    return takesSameSquads ? next : nullptr;
}

void RewardFlow::ChooseBattle(bool repeat, bool next) {
    // Repeat wins if both are set; if neither is, an earlier choice is cleared.
    ChosenBattle = repeat ? Battle : next ? GetNextBattleData(Battle) : nullptr;
}
