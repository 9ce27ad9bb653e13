#include "battle_setup/squads/BattleEligibility.h"
#include "account/PlayerAccount.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "services/DebugUtility.h"

BattleEligibility::BattleEligibility(const BattleStartParameters& startParams)
    : _battleData(startParams.BattleData)
    , _type(BattleUtility::GetBattleType(_battleData))
    , _raidNode(startParams.AllianceRaidNodeInfo) {}

bool BattleEligibility::EquipmentCheck(const Character* character) const {
    if (_battleData->_minimumGearTier == 0 || DebugUtility::IgnoreMinGearRequirements())
        return true;
    return std::ranges::all_of(EQUIPMENT_SLOTS, [&](EquipmentSlotType slot) {
        if (slot == EquipmentSlotType::LimitBreak)
            return true;
        const EquipmentData* piece = CharacterUtils::GetEquipmentInSlot(character, slot);
        return piece && piece->_equipmentTier >= _battleData->_minimumGearTier;
    });
}

bool BattleEligibility::AllianceRaidCheck(const Character* character) const {
    return _type != BattleType::AllianceRaid || !_raidNode ||
           !AllianceRaidUtility::IsUsedUp(ServiceLocator::Get<AccountManager>()->AllianceRaid(), *_raidNode, PlayerAccount().Id,
                                          character->UnitDataID);
}

bool BattleEligibility::CloneTowerCheck(const Character* character) const {
    return _type != BattleType::CloneTower || ClientCharacterUtility::GetCloneTowerIsAlive(PlayerAccount(), character);
}

bool BattleEligibility::WeaponQuestCheck(const Character* character) const {
    return _type != BattleType::WeaponDungeon || WeaponQuestUtility::MayGo(character, *_battleData);
}

bool BattleEligibility::CanGo(const Character* character) const {
    return CloneTowerCheck(character) && AllianceRaidCheck(character) && EquipmentCheck(character) && WeaponQuestCheck(character);
}

bool BattleEligibility::MeetsCommonRequirement(const Character* character, std::string* error) const {
    bool isLeader = false;
    const CharacterRequirementData* first = ClientCharacterUtility::FirstCharacterRequirement(_battleData, &isLeader);
    return !first || isLeader || CharacterUtils::IsMatch(character, *first, error);
}

bool BattleEligibility::MeetsSlotRequirement(const Character* character, int squadIndex, int slotIndex) const {
    const auto* requirement = ClientCharacterUtility::GetCharacterRequirementForSquadSlot(_battleData, squadIndex, slotIndex);
    return !requirement || CharacterUtils::IsMatch(character, *requirement);
}
