/*
 * Fills a fixed set of card slots from one squad of a tower battle. Init builds a character for
 * each unit, and ShowHealth then gives its card the health left over from an earlier result, if
 * the battle has one.
 */
#include "modes/tower/EnemySquadElement.h"
#include "characters/cards/CharacterChiclet.h"
#include "model/account/CloneTowerInfo.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"

FIELDS(EnemySquadElement, _slots)

static void ShowHealth(CharacterChiclet& slot, const Character& enemy, const CloneTowerBattleInfo& floor) {
    if (floor.BattleResult)
        for (const CharacterBattleResult& result : floor.BattleResult->EnemyCharacterResults)
            if (result.Character && result.Character->UnitDataID == enemy.UnitDataID) {
                const float health = ClientCharacterUtility::GetCloneTowerHealthPercent(floor.FloorNumber, Records(), result);
                // Zero health counts as a wound only if the enemy is dead. 0.4 shows 0.4, 0 and
                // dead shows 0, but 0 and still alive shows a full bar.
                const bool isWounded = health < 1 && (health > 0 || !result.Alive);
                return slot.ShowPersistentHealth(true, isWounded ? health : 1, result.Alive);
            }
    slot.ShowPersistentHealth(false, 1, true);
}

void EnemySquadElement::Init(const CloneTowerBattleInfo& battleInfo, size_t squadIndex) {
    const std::vector<UnitWrapperData>& units = battleInfo.EnemySquads.at(squadIndex)._unitList;
    for (size_t i = 0; i < _slots.size(); i++) {
        // Slots past the end of the squad get no character and are hidden; units past the last
        // slot aren't shown.
        const auto enemy = i < units.size() ? ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&units[i]) : nullptr;
        if (i < units.size() && !enemy)
            Log::Error("null character index {0}", i);
        _slots[i]->SetActive(bool(enemy));
        if (!enemy)
            continue;
        _slots[i]->Init(enemy, {}, CharacterChiclet::Mods(), true, units[i]._equipmentTier, true);
        ShowHealth(*_slots[i], *enemy, battleInfo);
    }
}
