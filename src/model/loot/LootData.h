#pragma once
#include "model/data/StaticDataReference.h"

struct Mod;

ENUM(LootType, None, Character, Currency, Equipment, CraftItem, CharacterXP, LootBox, FeatureUnlock, MinimumCharacterLevel,
     AccountLevelXP, Energy, CharacterShards, TrainingXP, AllianceCurrency, GuaranteedGear, Skin, ProfilePortrait, Mod,
     ProfileTitle, Pet, AllianceXP)

/// One thing that a reward grants.
struct LootData {
    VALUE(LootData)
    LootType _lootType = LootType::None;
    StaticDataReference _data;
    int _amount = 1;
    int _weight = 1;               // when its table is rolled
    bool _allianceGift = false;    // for all members of his alliance
    int _gearTierMin = 0;          // GuaranteedGear
    int _gearTierMax = 0;          // GuaranteedGear
    bool _unlockCharacter = true;  // Character: he joins; else these are only his shards
    bool _unrolledMod = false;
    Shared<Mod> _unrolledModData;  // the powerstone itself, if _unrolledMod
    int _modId = 0;                // or else that of one that the account has
    bool _isBonusLoot = false;     // of an event

    LootData(LootType lootType, int amount, StaticData* data = nullptr, int weight = 1, bool allianceGift = false,
             bool unlockCharacter = true);
};
