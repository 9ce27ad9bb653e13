/*
 * Fills a page about one unit in a single pass: identity, gear, stats, then buffs. Init leaves the
 * gear to ShowGear and passes the stat and buff lists to FillRows, whose callbacks fill a row from
 * each entry. All values are read at the call, so a later change of the unit appears only after
 * another Init.
 */
#include "battle_hud/panels/CombatHudUnitDetailsItem.h"
#include "battle_hud/panels/CombatHudStatRow.h"
#include "battle_hud/panels/CombatHudUnitBuffRow.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "model/abilities/BuffData.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/StaticDataManager.h"
#include "model/units/UnitData.h"
#include "ui/FillRows.h"
#include "ui/UIUtility.h"

FIELDS(CombatHudUnitDetailsItem, _unitName, _unitLevel, _tierText, _gearText, _squadText, _unitImage, _defaultUnitImage,
       _gearGroup, _tierGroup, _noBuffs, _stats, _buffs)

static const std::vector<CombatHudStatRow::Stats>& StatByRow() {
    using enum StatType;
    // clang-format off
    static const std::vector<CombatHudStatRow::Stats> ROWS{
        {HitPoints}, {ShieldPoints}, {PhysicalPower, MagicalPower}, {HealPower}, {CritChanceRating}, {CritDamageRating},
        {DebuffPowerRating}, {AccuracyRating}, {StartingCooldownSpeed}, {CooldownSpeed, ActiveAbilityCooldownSpeed},
        {GlobalCoolDown}, {CastSpeed}, {SkillSpeed}, {MoveSpeed}, {AggroRating}, {MagicalDefense, PhysicalDefense},
        {HealRecieveRating}, {BlockChanceRating}, {BlockAmountRating}, {DamageRecievedRating}, {DebuffResistRating},
        {AoEDamageMultiplierRating}, {MeleeDamageMultiplierRating}, {ProjectileDamageMultiplierRating},
        {CastDamageMultiplierRating}, {BuffDamageMultiplierRating}, {SummonDamageMultiplierRating},
        {AoEDamageRecieveMultiplierRating}, {MeleeDamageRecieveMultiplierRating}, {ProjectileDamageRecieveMultiplierRating},
        {CastDamageRecieveMultiplierRating}, {BuffDamageRecieveMultiplierRating}, {SummonDamageRecieveMultiplierRating},
        {PhysicalDefenseMultiplier}, {MagicalDefenseMultiplier}};
    // clang-format on
    return ROWS;
}

// The side is asked first, so a summon or character that the player doesn't control is still
// "Enemy". On the player's side a character comes before a summon, and a unit whose summoner can't
// be found counts as an NPC.
static const char* KindOf(const Unit& unit) {
    if (!unit.PlayerControlled)
        return "Enemy";
    return unit.IsCharacter ? "Player Character" : UnitOrRemains(unit.SummonedBy) ? "Ally Summon" : "Ally NPC";
}

void CombatHudUnitDetailsItem::Init(StaticDataManager& staticDataManager, const Unit& unit) {
    _unitName->SetText(unit.Owner().Name());
    // The default picture covers two cases: a unit without data, and data without an icon path.
    _unitImage->SetSprite(unit.UnitData && unit.UnitData->_iconAsset.HasPath() ? unit.UnitData->_iconAsset : _defaultUnitImage);
    _unitLevel->SetText(Format("Lv. {0}", unit.CurrentLevel));
    _squadText->SetText(KindOf(unit));
    _tierGroup->SetActive(unit.Character != nullptr);
    if (unit.Character)
        _tierText->SetText(NumberText(unit.Character->CurrentTier));
    ShowGear(staticDataManager, unit);
    // The order of the table in StatByRow is the order of the rows, and an entry with two stats
    // still takes a single row.
    FillRows(_stats, StatByRow(), [&](CombatHudStatRow& row, const auto& stats) { row.Init(staticDataManager, unit, stats); });

    // Hidden buffs are erased from this local list, so the filter doesn't touch what the unit
    // itself carries.
    BuffSimulation::BuffList buffs = unit.Buffs->Buffs();
    std::erase_if(buffs, [](const auto& buff) { return buff->Data()->_hiddenOnUI; });
    FillRows(_buffs, buffs, [](CombatHudUnitBuffRow& row, const auto& buff) { row.Init(*buff); });
    // Asked after the filter, so a unit with nothing but hidden buffs also gets the notice.
    _noBuffs->SetActive(buffs.empty());
}

// The tier shown is that of the weakest piece: tiers 5, 3 and 4 give 3. An empty slot counts as 0
// and pulls the whole down to 0.
void CombatHudUnitDetailsItem::ShowGear(const StaticDataManager& staticDataManager, const Unit& unit) {
    _gearGroup->SetActive(!unit.Equipment.empty());
    int tier = 99;
    for (const EquipmentData* piece : unit.Equipment)
        tier = std::min(tier, piece ? piece->_equipmentTier : 0);
    _gearText->SetText(UIUtility::ToRoman(tier));
    _gearText->SetColor(staticDataManager.Get<EquipmentGlobalsData>()->TierColor(tier));
}
