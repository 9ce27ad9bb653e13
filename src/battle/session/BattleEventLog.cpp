/*
 * Records what happens in a fight as a list of items and tells listeners about each. The Add
 * methods build an item from the units, ability or buff involved and pass it to AddLog, which
 * stamps the time, stores it and raises OnEventAdded. Along the way the abilities completed and
 * buffs received by the player's units are counted in two maps that ResetLog empties with the
 * list. Items without a text of their own keep the priority Never.
 */
#include "battle/session/BattleEventLog.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/effects/Buff.h"
#include "combat/effects/StatEffect.h"
#include "combat/movement/UnitCommand.h"
#include "combat/units/Unit.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/UnitData.h"

// A destroyed unit's owner can't be asked for its name any more, so the name stays empty; the id
// still comes from the record.
static std::string NameOf(const Unit& unit) { return unit.IsDestroyed() ? "" : unit.Owner().Name(); }

/// Each of the three may be missing.
static BattleEventLogItem MakeItem(const Unit* caster, const Unit* target, const AbilityData* ability) {
    BattleEventLogItem item;
    if (caster) {
        item.CasterIsPlayer = caster->PlayerControlled;
        item.CasterName = NameOf(*caster);
        item.CasterGUID = caster->UnitData->_guid;
        // Name and id both get the record's id, as for the ability below.
        if (const Unit* summoner = UnitOrRemains(caster->SummonedBy))
            item.SummonerName = item.SummonerGUID = summoner->UnitData->_guid;
    }
    if (target) {
        item.TargetIsPlayer = target->PlayerControlled;
        item.TargetName = NameOf(*target);
    }
    if (ability)
        item.AbilityName = item.AbilityGUID = ability->_guid;
    return item;
}

static BattleEventLogItem MakeBuffItem(const Buff& buff, BattleEventType type) {
    const EffectContext& context = buff.Context();
    // Caster and target come from the effect's context, so either may be missing when the buff has
    // outlived it.
    BattleEventLogItem item = MakeItem(UnitOrRemains(context.Source), UnitOrRemains(context.Target), context.SourceAbilityData());
    item.EventType = type;
    item.BuffName = buff.Data()->_guid;
    return item;
}

void BattleEventLog::ResetLog() {
    PlayerCharacterAbilityUsages.clear();
    PlayerCharacterBuffsRecieved.clear();
    Log.clear();
}

void BattleEventLog::AddLog(BattleEventLogItem item) {
    item.TimeStamp = _encounterManager.BattleTime();
    // Listeners get the local item and not the stored one: a listener that adds to the log or
    // resets it could move or remove the stored one while it is being read.
    Log.push_back(item);
    OnEventAdded.Invoke(item);
}

void BattleEventLog::AddSpawnEvent(const Unit& unit) { AddLifeEvent(unit, BattleEventType::Spawn, " spawned."); }
void BattleEventLog::AddDeathEvent(const Unit& unit) { AddLifeEvent(unit, BattleEventType::Death, " died."); }
void BattleEventLog::AddRessurectEvent(const Unit& unit) { AddLifeEvent(unit, BattleEventType::Ressurect, " ressed."); }

void BattleEventLog::AddLifeEvent(const Unit& unit, BattleEventType type, const char* text) {
    // The unit is both caster and target, so filters on either side find the event.
    BattleEventLogItem item = MakeItem(&unit, &unit, nullptr);
    item.EventType = type;
    item.Priority = BattleEventPriority::Mid;
    item.Tag = item.CasterName + text;
    AddLog(std::move(item));
}

void BattleEventLog::AddStatEvent(const StatEffect& statEffect, int amount) {
    const EffectContext& context = statEffect.Context;
    const Unit* source = UnitOrRemains(context.Source);
    // A missing source is logged, a destroyed one isn't. Changes of 0 are left out.
    if ((source && source->IsDestroyed()) || !context.Target || statEffect.EffectData._statType != StatType::HitPoints ||
        amount == 0)
        return;
    BattleEventLogItem item = MakeItem(source, context.Target.Get(), context.SourceAbilityData());
    if (!source)
        item.CasterName = "NULL";
    item.Amount = amount;
    item.IsCrit = statEffect.IsCrit;
    item.DamageTags = statEffect.DamageTypesApplied;
    item.Priority = BattleEventPriority::Low;
    item.EventType = amount < 0 ? BattleEventType::Damage : BattleEventType::Healing;
    // Widened before abs, because the lowest int has no positive counterpart in 32 bits. An amount
    // of -35 gives "recieved 35 damage.", one of 20 gives "healed 20 HP."
    const std::string size = std::to_string(std::abs(int64_t(amount)));
    item.Tag = item.TargetName + (amount < 0 ? " recieved " + size + " damage." : " healed " + size + " HP.");
    AddLog(std::move(item));
}

static bool CanBeLogged(const Unit& caster, const AbilityCommand* command) {
    return command && command->Ability && !caster.IsDestroyed();
}

void BattleEventLog::AddSkillStartedEvent(const Unit& caster, const AbilityCommand* abilityCommand) {
    if (!CanBeLogged(caster, abilityCommand))
        return;
    // CasterIsCharacter, priority and text are left at their defaults here; they are filled in
    // when the ability completes.
    BattleEventLogItem item = MakeItem(&caster, abilityCommand->Target().AsUnit(), abilityCommand->Ability->Data());
    item.EventType = BattleEventType::AbilityStarted;
    AddLog(std::move(item));
}

static std::string RoleColor(const CharacterClassData* classData) {
    // Units without class data are shown in white.
    if (!classData)
        return "#FFFFFF";
    switch (classData->_role) {
    case ClassRoleType::Tank: return "#0000FFFF";
    case ClassRoleType::Support: return "#00FF00FF";
    default: return "#FF0000FF";
    }
}

static std::string SkillText(const Unit& caster, const AbilityData& ability) {
    // The separator closes the role's colour and opens bold and the ability's colour, which the
    // end of the text closes again. For the player's units the arrows stand before the coloured
    // part, for others inside it.
    const char* separator = caster.PlayerControlled ? "</color>  >>>  <b><color=#ffb84d>" : "</color>  <b><color=#ff8ae4>>>>  ";
    return "<color=" + RoleColor(caster.CharacterClassData) + ">" + caster.UnitData->_name + separator + ability._displayName +
           "</color></b>";
}

void BattleEventLog::AddSkillCompleteEvent(const Unit& caster, const AbilityCommand* abilityCommand) {
    if (!CanBeLogged(caster, abilityCommand))
        return;
    const Ability& ability = *abilityCommand->Ability;
    BattleEventLogItem item = MakeItem(&caster, abilityCommand->Target().AsUnit(), ability.Data());
    item.CasterIsCharacter = caster.CharacterClassData != nullptr;
    item.EventType = abilityCommand->IsCanceled ? BattleEventType::AbilityCancel : BattleEventType::AbilityComplete;
    // A cancelled ability is logged without text and isn't counted; neither is one by a unit that
    // is neither the player's nor a character.
    if (!abilityCommand->IsCanceled && (item.CasterIsPlayer || item.CasterIsCharacter)) {
        // Only abilities of the kit that aren't basic get High.
        item.Priority = !ability.IsBasicSkill && ability.IsInKit ? BattleEventPriority::High : BattleEventPriority::Low;
        item.Tag = SkillText(caster, *ability.Data());
        // The maps create missing entries at 0, so the first use gives 1.
        if (item.CasterIsPlayer)
            PlayerCharacterAbilityUsages[item.CasterGUID][item.AbilityGUID]++;
    }
    AddLog(std::move(item));
}

// Keeps one entry for each pair of buff and source: the same buff twice from one caster gives one
// entry with Amount 2, from two casters two entries with 1.
static void CountBuff(std::vector<BuffUsageInfo>& received, const Buff& buff, const std::string& sourceId) {
    for (BuffUsageInfo& known : received)
        if (known.BuffId == buff.Data()->_guid && known.SourceId == sourceId) {
            known.Amount++;
            return;
        }
    BuffUsageInfo& first = received.emplace_back();
    first.BuffId = buff.Data()->_guid;
    first.SourceId = sourceId;
    first.Amount = 1;
    // Taken from the first time only; later ones just raise the amount.
    first.OverrideVal = buff.Context().SourceAbilityBuffStatModifierOverride();
}

void BattleEventLog::AddBuffAddEvent(const Unit& unit, const Buff& buff) {
    // Built before counting, because the count needs the caster's id. That is empty for a buff
    // without a source.
    BattleEventLogItem item = MakeBuffItem(buff, BattleEventType::BuffAdd);
    if (unit.PlayerControlled && unit.IsCharacter)
        CountBuff(PlayerCharacterBuffsRecieved[unit.UnitData->_guid], buff, item.CasterGUID);
    AddLog(std::move(item));
}

// Leaves the counts alone: they tell what was received, not what is still active.
void BattleEventLog::AddBuffRemoveEvent(const Buff& buff) { AddLog(MakeBuffItem(buff, BattleEventType::BuffRemove)); }
