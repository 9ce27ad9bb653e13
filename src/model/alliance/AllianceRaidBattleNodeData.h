#pragma once
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"

ENUM(AllianceRaidNodeType, Dungeon, Raid)
ENUM(EncounterModifierType, EncounterParameterEnableOnClear, EncounterParameterDisableOnClear)

/// Something in a node's battle that clearing another node switches on or off.
struct AllianceRaidBattleEncounterModifier {
    RECORD(AllianceRaidBattleEncounterModifier)
    AllianceRaidBattleNodeDataReference _unlockNode;
    EncounterModifierType _modifierType = EncounterModifierType::EncounterParameterEnableOnClear;
    std::string _encounterParameter;
    std::string _uiName;
};

/// A battle on the map of a raid.
struct AllianceRaidBattleNodeData : StaticData {
    RECORD(AllianceRaidBattleNodeData, StaticData)
    std::string _name;
    std::string _description;  // nothing reads it
    BattleDataReference _battle;
    AllianceRaidNodeType _nodeType = AllianceRaidNodeType::Dungeon;  // progress counts stars, or the health taken
    std::vector<AllianceRaidBattleEncounterModifier> _encounterModifiers;
    int _totalStars = 0;
    int _nodeId = 0;                                               // of the node's object on the map
    std::vector<AllianceRaidBattleNodeDataReference> _enterNodes;  // nothing reads it: _exitNodes of the others tell
    std::vector<AllianceRaidBattleNodeDataReference> _exitNodes;
    UnitDataReference _showEnemyUnit;
    float _enemyUnitScaleMultiplier = 1;
    LootBoxDataReference _completionReward;
    std::string _battleModifiersText;
};
