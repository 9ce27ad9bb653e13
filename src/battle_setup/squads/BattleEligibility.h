#pragma once
#include "battle/session/BattleStartParameters.h"
#include "model/battle/BattleType.h"

/// Who of the player's heroes may go into one battle, whatever the squads are.
class BattleEligibility {
public:
    explicit BattleEligibility(const BattleStartParameters& startParams);

    bool EquipmentCheck(const Character* character) const;
    /// A member uses each hero once in all dungeons of a raid, and once on each other node.
    bool AllianceRaidCheck(const Character* character) const;
    bool CloneTowerCheck(const Character* character) const;
    /// Where a weapon is earned, only somebody for whom it is meant can lead.
    bool WeaponQuestCheck(const Character* character) const;
    bool CanGo(const Character* character) const;
    /// The battle's first requirement holds for everybody, unless it is only the leader's. `error` says why he fails it.
    bool MeetsCommonRequirement(const Character* character, std::string* error = nullptr) const;
    bool MeetsSlotRequirement(const Character* character, int squadIndex, int slotIndex) const;

    const BattleData* Battle() const { return _battleData; }
    BattleType Type() const { return _type; }

private:
    const BattleData* _battleData;
    BattleType _type;
    Shared<AllianceRaidNodeInfo> _raidNode;
};
