#pragma once
#include "engine/base/Fields.h"

/// What a unit can do and bear. The values are stored and sent; 38 is none.
ENUM(StatType, HitPoints, ManaPoints, PhysicalPower, AggroRating, ManaPerSecond, MoveSpeed, CooldownSpeed, PhysicalDefense,
     MagicalPower, HealPower, CastSpeed, MagicalDefense, PierceRating, AccuracyRating, BlockAmountRating, BlockChanceRating,
     CritChanceRating, CritDamageRating, HealRecieveRating, ShieldPoints, SkillSpeed, ActiveAbilityCooldownSpeed, ClassSpecial,
     DamageRecievedRating, LeechRating, Scale, GlobalCoolDown, CastDamageMultiplierRating, BuffDamageMultiplierRating,
     SummonDamageMultiplierRating, ProjectileDamageMultiplierRating, HazardDamageMultiplierRating, MeleeDamageMultiplierRating,
     AoEDamageMultiplierRating, CastDamageRecieveMultiplierRating, BuffDamageRecieveMultiplierRating,
     SummonDamageRecieveMultiplierRating, ProjectileDamageRecieveMultiplierRating, MeleeDamageRecieveMultiplierRating = 39,
     AoEDamageRecieveMultiplierRating = 43, DebuffPowerRating = 40, DebuffResistRating, StartingCooldownSpeed,
     PhysicalAttackMultiplier = 44, PhysicalDefenseMultiplier, MagicalAttackMultiplier, MagicalDefenseMultiplier)

DICTIONARY(StatTypeIntDictionary, StatType, int)
