#include "server/LostArms.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/net/BattleResult.h"

void RequireSeeker(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes) {
    const Character* seeker = heroes.empty() ? nullptr : player.FindHero(heroes.front());
    Require(WeaponQuestUtility::MayGo(seeker, battle), 403, "That weapon isn't for your hero, or not yet");
}

std::vector<LootData> EarnWeapon(Caller& player, const BattleDeed& deed) {
    const Character* seeker =
        deed.Stars > 0 && !deed.Fighters.empty() ? player.FindHero(deed.Fighters.front()->Character->UnitDataID) : nullptr;
    if (const EquipmentData* weapon = seeker ? WeaponQuestUtility::GetWeaponFor(seeker, *deed.Battle) : nullptr) {
        const std::string id = seeker->UnitDataID;
        player.EditHero(id).Equipment[EquipmentSlotType::Weapon] = weapon->_guid;
        player.Did({AchievementCalculationType::CraftOrNeedOrGreedEquipment, 1, weapon->_guid, id});
    }
    return {};
}
