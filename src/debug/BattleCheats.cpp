#include "debug/BattleCheats.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/overlays/TreasureDoober.h"
#include "combat/abilities/Ability.h"
#include "combat/units/UnitManager.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/loot/LootBoxData.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

DEBUG_MEMBER(BattleCheats::InstaWin, DebugButtonAttribute("Combat Win Now", 100),
             DebugKeyPressAttribute{Key::LeftControl, Key::W})
DEBUG_MEMBER(BattleCheats::KillAllEnemies, DebugButtonAttribute("Combat/Kill all enemies"),
             DebugKeyPressAttribute{Key::LeftControl, Key::R})
DEBUG_MEMBER(BattleCheats::LootDropTest, DebugKeyPressAttribute{Key::LeftAlt, Key::L})
DEBUG_MEMBER(BattleCheats::LootDropTest2, DebugKeyPressAttribute{Key::LeftAlt, Key::O})
DEBUG_MEMBER(DebugProperty(BattleCheats::NoCooldownsAlly, BattleCheats::SetNoCooldownsAlly),
             DebugToggleAttribute("Combat/No Cooldowns Player"), DebugKeyPressAttribute{Key::C})
DEBUG_MEMBER(DebugProperty(BattleCheats::NoCooldownsEnemy, BattleCheats::SetNoCooldownsEnemy),
             DebugToggleAttribute("Combat/No Cooldowns Enemy"))
DEBUG_MEMBER(DebugProperty(BattleCheats::InvincibilityAlly, BattleCheats::SetInvincibilityAlly),
             DebugToggleAttribute("Combat/Invincibility (Player)"), DebugKeyPressAttribute{Key::X})
DEBUG_MEMBER(DebugProperty(BattleCheats::InvincibilityEnemy, BattleCheats::SetInvincibilityEnemy),
             DebugToggleAttribute("Combat/Invincibility (Enemy)"), DebugKeyPressAttribute{Key::Z})
DEBUG_MEMBER(DebugProperty(BattleCheats::TapToKill, BattleCheats::SetTapToKill), DebugToggleAttribute("Combat/Tap To Kill"),
             DebugKeyPressAttribute{Key::LeftControl, Key::K})
DEBUG_MEMBER(BattleCheats::IgnoreCombatTimeout, DebugToggleAttribute("Combat/Ignore Combat Timer"))
DEBUG_MEMBER(BattleCheats::AlwaysCrit, DebugToggleAttribute("Combat/z Always Crit"))
DEBUG_MEMBER(BattleCheats::AlwaysBlock, DebugToggleAttribute("Combat/z Always Block"))

static std::vector<Unit*> Side(bool playerControlled) {
    std::vector<Unit*> side;
    for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        if (!unit->IsDestroyed() && unit->PlayerControlled == playerControlled)
            side.push_back(unit);
    return side;
}

void BattleCheats::InstaWin() { ServiceLocator::Get<EncounterManager>()->ForceEndCombat(true, false); }

void BattleCheats::KillAllEnemies() {
    for (Unit* enemy : Side(false))
        if (enemy->IsAlive()) {
            enemy->HitPointsStat()->SetCurrent(0);
            enemy->AttemptDeath();
        }
}

void BattleCheats::LootDrop(const LootRarityData& rarity) {
    const std::vector<Unit*> enemies = Side(false);
    if (const auto boxes = AllRecords<LootBoxData>(); !boxes.empty())
        TreasureDoober::Spawn(boxes.front(), rarity, enemies.empty() ? Vec3(0) : enemies.front()->Position(), false);
}

static void DropOfRarity(size_t index) {
    if (const auto& rarities = Records().Get<EquipmentGlobalsData>()->_lootRarityData; index < rarities.size())
        BattleCheats::LootDrop(rarities[index]);
}

void BattleCheats::LootDropTest() { DropOfRarity(0); }
void BattleCheats::LootDropTest2() { DropOfRarity(1); }

static void StartActiveCooldown(const Unit* unit) {
    if (unit && unit->ActiveAbility)
        unit->ActiveAbility->AbilityInfo.TriggerCooldown();
}

static void StartCooldowns(bool playerControlled) {
    for (const Unit* unit : Side(playerControlled)) {
        for (const std::shared_ptr<Ability>& ability : unit->Abilities())
            ability->AbilityInfo.TriggerCooldown();
        StartActiveCooldown(unit);
    }
}

void BattleCheats::SetNoCooldownsAlly(bool on) {
    _noCooldownsAlly = on;
    if (!on)
        return;
    StartCooldowns(true);
    StartActiveCooldown(ServiceLocator::Get<EncounterManager>()->PlayerEncounterDirector());
}

void BattleCheats::SetNoCooldownsEnemy(bool on) {
    _noCooldownEnemy = on;
    if (on)
        StartCooldowns(false);
}

void BattleCheats::SetInvincibilityAlly(bool on) {
    if (std::exchange(_invincibilityAlly, on) != on)
        Log::Debug(Format("Ally Invincilibity = {0}", on));
}

void BattleCheats::SetInvincibilityEnemy(bool on) {
    if (std::exchange(_invincibilityEnemy, on) != on)
        Log::Debug(Format("Enemy Invincibility = {0}", on));
}

void BattleCheats::SetTapToKill(bool on) {
    _tapToKill = on;
    Log::Debug(on ? "TAP TO KILL IS ARMED!" : "tap to kill off");
}
