/*
 * Builds a unit up to the point where it can fight. InitBody sets up data, buffs and stats, then
 * abilities are made, and InitMind adds the state machine and the strategy driver. A unit made
 * from a character passes through the general Init first and then has equipment, mods and buffs
 * baked into its stats, while an encounter director gets little more than body, mind and
 * abilities. Stat modifiers are handed over by address, so they have to outlive the next bake.
 */
#include "assets/LayerUtility.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/clock/Glide.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitMaterialController.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/physics/Collider.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/GodAbilityData.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModsUtility.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"
#include "model/units/UnitDataTracker.h"
#include "services/ServiceLocator.h"

static constexpr int MAX_LEVEL = 200;

// The part shared by ordinary units and encounter directors. The services are fetched first, as
// later steps ask _encounterManager about the battle. The leading :: names the types, which
// members of the same name hide inside the class.
void Unit::InitBody(const ::UnitData* unitData, bool playerControlled, int level) {
    ServiceLocator::Populate(_unitManager, _encounterManager);
    _combatGlobals = Records().Globals()->_combatGlobals;
    UnitData = unitData;
    PlayerControlled = playerControlled;
    CurrentLevel = level;
    GroundPosition = Position();
    _originalObjectScale = Owner().Local().Scale;
    Visuals = std::make_unique<UnitVisuals>(*this);
    ThreatTable = std::make_unique<::ThreatTable>();
    DataTracker = std::make_shared<UnitDataTracker>();
    Buffs = std::make_unique<BuffSimulation>();
    Buffs->Init(this);
    Stats.Init(*unitData, level, playerControlled);
}

// The state machine must exist before the casting state can be taken from it. `battle` may be null
// for a unit outside a battle.
void Unit::InitMind(const ::AIStrategyData* profile, const BattleData* battle) {
    AIStrategyData = profile;
    StateMachine = std::make_unique<UnitStateMachine>(this);
    _castingState = StateMachine->GetState<::CastingState>();
    StrategyDriver = std::make_unique<UnitStrategyDriver>(this, battle);
    _initialized = true;
}

void Unit::Init(const ::UnitData* unitData, bool playerControlled, int level, float scale, const ::AIStrategyData* overrideAI,
                BuffList additionalBuffs) {
    // Levels are held between 1 and MAX_LEVEL: 0 becomes 1, and 250 becomes 200.
    InitBody(unitData, playerControlled, std::clamp(level, 1, MAX_LEVEL));
    AdditionalStartingBuffs = std::move(additionalBuffs);
    // BakeStatsWithEquipBaseBuffs reads these entries without a null test and relies on this.
    std::erase(AdditionalStartingBuffs, nullptr);
    // Null when the unit has no class or one of a plainer kind; the abilities tied to a character
    // are then left out.
    CharacterClassData = dynamic_cast<const ::CharacterClassData*>(unitData->_class.Data());
    Buffs->OnBuffAdded.AddListener(this, &Unit::OnBuffChanged);
    Buffs->OnBuffRemoved.AddListener(this, &Unit::OnBuffChanged);
    Buffs->OnBuffRefreshed.AddListener(this, &Unit::OnBuffRefreshed);
    // Stats go before abilities, because each Ability is built with the unit's Scale().
    InitStats(scale);
    InitAbilities();
    if (unitData->_timeToLive > 0 && _encounterManager->BattleData())  // a pet at home stays
        _deathTime = BattleTime::Now() + unitData->_timeToLive;
    InitMind(overrideAI ? overrideAI : unitData->_aiStrategy.Data(), _encounterManager->BattleData());
    // The casting state is there only once InitMind has run.
    _castingState->OnAbilityExecute.AddListener(this, &Unit::OnAbilityExecute);
    _castingState->OnAbilityExecuteComplete.AddListener(this, &Unit::OnAbilityExecuteComplete);

    InitCollider();
    UnitMaterialController()->InitRenders();
    Owner().SetLayer(Layers::NumberOf(playerControlled ? LayerUtility::PLAYER_UNIT : LayerUtility::ENEMY_UNIT), true);
    Locators = Owner().GetOrAdd<LocatorSet>();
    Locators->Init(true);
    UnitAnimationController()->SetForm("", UnitForm = unitData->_startingForm);
    Tags.insert(Tags.end(), unitData->Tags.begin(), unitData->Tags.end());

    // Outside a battle the unit gets no ground circle, no inflated collider and no spawn entry in
    // the log.
    if (_encounterManager->BattleData()) {
        EnableInflateCollider(playerControlled);
        Visuals->CreateGroundCircle();
        _encounterManager->BattleEventLog().AddSpawnEvent(*this);
        UnitMaterialController()->SetCenterOfMassDirty();
        Visuals->UpdateGroundCircleRotation();
    }
    Glide::Add(Owner());
    // Registered last, when body, mind, collider and locators are in place.
    _unitManager->RegisterUnit(this);
}

void Unit::Init(const ::UnitData* unitData, std::shared_ptr<const ::Character> character, ModList mods,
                const ::AIStrategyData* overrideAI, BuffList buffs, bool isPlayerControlled, float scale) {
    // Has to be set before the general Init, whose InitAbilities needs the character for its tier
    // and ability levels.
    Character = std::move(character);
    IsCharacter = isPlayerControlled;
    // Tier buffs join the additional starting buffs, and so may be baked into the stats like the
    // rest.
    std::ranges::copy(CharacterStats::GetTierBuffs(Character.get(), Records()), std::back_inserter(buffs));
    Init(unitData, isPlayerControlled, Character->CurrentLevel, scale, overrideAI, std::move(buffs));
    // Comes after Init because it adds to stats that Init sets up and shortens or lengthens
    // cooldowns of abilities that Init makes.
    BakeStatsWithEquipBaseBuffs(Character.get(), std::move(mods));
}

// Goes without the collider, stat listeners and registration of an ordinary unit. Its level is
// taken from the battle data as it is, without the clamp.
void Unit::InitEncounterDirector(const BattleData& battleData, bool playerControlled,
                                 const std::vector<const GodAbilityData*>& abilities) {
    InitBody(battleData._encounterDirector, playerControlled, battleData._encounterBaseUnitLevel);
    CacheSize();
    // Every god ability goes into the list, and ActiveAbility ends up as the last of them. With no
    // abilities it is left as it was.
    for (const GodAbilityData* god : abilities)
        ActiveAbility = _abilities.emplace_back(std::make_shared<Ability>(god->_ability.Data(), playerControlled, 1, true, god));
    if (playerControlled)
        Owner().SetName("Encounter Director (Player)");
    InitMind(UnitData->_aiStrategy, &battleData);
    StateMachine->ChangeToSearching();
}

void Unit::InitStats(float scale) {
    // The stat refers to this local modifier, so it has to be baked before the method returns.
    const StatModifier size(StatType::Scale, StatModifierType::Multiplicative, scale);
    Stats.Stat(StatType::Scale)->AddModifier(&size);
    Stats.Stat(StatType::Scale)->BakeModifiers();
    Stats.Stat(StatType::ShieldPoints)->SetCurrent(0);

    // Subscribing tells nothing about the present value, so the handler is also run once straight
    // away. Scale has been baked above, and its handler starts from the final size.
    auto follow = [this](StatType stat, void (Unit::*handler)()) {
        Stats.Stat(stat)->OnStatUpdated.AddListener(this, handler);
        (this->*handler)();
    };
    follow(StatType::MoveSpeed, &Unit::OnMoveSpeedChanged);
    follow(StatType::SkillSpeed, &Unit::OnSkillSpeedChanged);
    follow(StatType::Scale, &Unit::OnScaleChanged);
}

// The list order is character abilities, then those of the unit, then those of its class. Empty
// references are skipped.
void Unit::InitAbilities() {
    if (CharacterClassData && Character)
        InitCharacterAbilities();
    auto add = [this](const std::vector<AbilityDataReference>& records) {
        for (const AbilityData* record : records)
            if (record)
                _abilities.push_back(std::make_shared<Ability>(record, PlayerControlled, Scale(), true));
    };
    add(UnitData->_abilities);
    if (const ClassData* kind = UnitData->_class)
        add(kind->_abilities);
}

void Unit::InitCharacterAbilities() {
    auto isUnlocked = [this](const IUnlockableAbility& entry) {
        return entry.Ability() && Character->CurrentTier >= entry.MinTier();
    };
    // The active ability only has to exist, whereas the epic one also needs the character's tier.
    // Both are kept in members of their own and are not put into _abilities here.
    if (CharacterClassData->_activeAbility.Ability())
        ActiveAbility = MakeActiveAbility(CharacterClassData->_activeAbility);
    if (isUnlocked(CharacterClassData->_epicAbility))
        EpicAbility = MakeActiveAbility(CharacterClassData->_epicAbility);

    std::vector<const UnlockableAbilityWrapper*> unlocked;
    for (const UnlockableAbilityWrapper& entry : CharacterClassData->_unlockableAbilities)
        if (isUnlocked(entry))
            unlocked.push_back(&entry);
    // Higher tiers come first, and equal tiers keep their order in the data: tiers 1, 3, 1, 2
    // become 3, 2, 1, 1, with the two 1s in their old order.
    std::ranges::stable_sort(unlocked, std::greater(), &UnlockableAbilityWrapper::_minTier);
    for (const UnlockableAbilityWrapper* entry : unlocked)
        _abilities.push_back(
            std::make_shared<Ability>(*entry, PlayerControlled, Scale(), true, GetAbilityLevel(entry->_ability._guid)));
}

// In the arena the globals can replace both the cooldown and the one the ability starts with. 0 is
// a real override; a negative value leaves the ability's own.
std::shared_ptr<Ability> Unit::MakeActiveAbility(const ActiveAbilityDataEntry& entry) const {
    auto ability = std::make_shared<Ability>(entry, PlayerControlled, Scale(), GetAbilityLevel(entry._ability._guid));
    if (_encounterManager->BattleType() != BattleType::PvPArena)
        return ability;
    const PvPGlobalsData& arena = *Records().Get<PvPGlobalsData>();
    if (arena._overrideLeaderAbilityCooldown >= 0)
        ability->AbilityInfo.OverrideCooldownDuration = arena._overrideLeaderAbilityCooldown;
    if (arena._overrideLeaderAbilityStartingCooldown >= 0)
        ability->AbilityInfo.SetCooldown(arena._overrideLeaderAbilityStartingCooldown);
    return ability;
}

// A collider already on the object is kept, and a capsule is made only when there is none.
void Unit::InitCollider() {
    _collider = Owner().Get<Collider>();
    if (!_collider) {
        const Vec3 objectScale = Owner().Local().Scale;
        auto* capsule = Owner().Add<CapsuleCollider>();
        // The sizes are divided by the object's scale, which is applied to the collider again: a
        // radius of 1 on an object scaled by 2 is stored as 0.5.
        capsule->_radius = Radius() / objectScale.x;
        capsule->_height = Height() / objectScale.y;
        // Raised by half its height, the capsule stands on the object's origin: a height of 2 puts
        // the centre at 1.
        capsule->_center = {0, capsule->_height / 2, 0};
        _collider = capsule;
    }
    // Reads the sizes back for a found capsule as well as a new one. Other shapes leave both
    // fields untouched.
    if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(_collider.Get())) {
        _colliderRadius = capsule->_radius;
        _colliderHeight = capsule->_height;
    }
}

// Bakes in two rounds, equipment first and then mods and buffs, so that the second round builds on
// stats that already contain the equipment.
void Unit::BakeStatsWithEquipBaseBuffs(const ::Character* character, ModList mods) {
    const ::CharacterClassData* characterClass = character ? CharacterUtils::GetCharacterClass(character) : nullptr;
    auto add = [&](const StatModifier& modifier) {
        // ClassSpecial is redirected to whichever stat the character's class names as its special
        // one.
        const bool isSpecial = modifier.StatType == StatType::ClassSpecial && characterClass;
        Stats.Stat(isSpecial ? characterClass->_classSpecialStat : modifier.StatType)->AddModifier(&modifier);
    };

    // Items that are not found or carry no modifiers are passed over and don't appear in Equipment
    // either.
    if (character)
        for (const auto& [slot, id] : character->Equipment)
            if (const EquipmentData* item = Records().Get<EquipmentData>(id, true); item && !item->_statModifiers.empty()) {
                std::ranges::for_each(item->_statModifiers, add);
                Equipment.push_back(item);
            }
    BakeStats();

    Mods = std::move(mods);
    std::vector<std::vector<StatModifier>> ofMods;  // the stats point at them until they are baked
    // When the outer vector grows it moves the inner ones, whose elements stay where they are, so
    // the addresses given to the stats remain valid.
    for (const auto& mod : Mods)
        for (const StatModifier& modifier : ofMods.emplace_back(ModsUtility::GetStatModifiers(mod.get(), Records())))
            Stats.Stat(modifier.StatType)->AddModifier(&modifier);
    for (const BuffData* buff : AdditionalStartingBuffs) {
        if (!buff->_bakeStatModifiers)
            continue;
        BakedStatBuffs.push_back(buff);
        for (const StatModifier& modifier : buff->_statModifiers)
            if (modifier.StatType == StatType::ClassSpecial && !characterClass)
                Log::Error("can't add ClassSpecial stat because no character defined for buff " + buff->_guid + " unit " +
                           Owner().Name());
            else
                add(modifier);
    }
    // What has been baked must leave the list, or AddStartingBuffs would apply the same buffs a
    // second time at spawn.
    std::erase_if(AdditionalStartingBuffs, [](const BuffData* buff) { return buff->_bakeStatModifiers; });
    BakeStats();
    // Set once more after the bakes, so that modifiers to shield points don't let the unit start
    // with a shield.
    Stats.Stat(StatType::ShieldPoints)->SetCurrent(0);
    // Needs the final StartingCooldownSpeed, hence its place after the last bake.
    ScaleStartingCooldowns();
}

// Once this has run, the modifiers added before it may be destroyed.
void Unit::BakeStats() {
    for (const auto& [type, stat] : Stats.Stats())
        stat->BakeModifiers();
}

void Unit::ScaleStartingCooldowns() {
    const int speed = Stats.Current(StatType::StartingCooldownSpeed);
    // A speed of 0 or less, or the default one, leaves the starting cooldowns alone.
    if (speed <= 0 || speed == _combatGlobals->_defaultStartingCooldownSpeedMultiplier)
        return;
    const float factor = DurationMultiplier(StatType::StartingCooldownSpeed, _combatGlobals->_cooldownSpeedDivider);
    // Scales the time still to wait, not the full cooldown: a factor of 0.5 turns 8 seconds left
    // into 4.
    ForEachAbility(
        [&](Ability& ability, bool) { ability.AbilityInfo.SetCooldown(ability.AbilityInfo.CooldownRemaining * factor); });
}
