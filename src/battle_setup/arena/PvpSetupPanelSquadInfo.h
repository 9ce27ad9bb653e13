#pragma once
#include "battle_setup/squads/SquadSummary.h"

struct BattleResult;

/// What one of the two squads is worth that are about to meet in the arena.
class PvpSetupPanelSquadInfo : public SquadSummary {
    OBJECT(PvpSetupPanelSquadInfo, SquadSummary)
public:
    SquadMembers CharacterSlots;

    /// Empty, with no formation.
    void Setup(int squadSize);
    /// A rival's, as it last fought, with a formation that can't be changed.
    void ShowRecorded(SquadMembers squad, Shared<BattleResult> recorded);
    SquadMembers GetSquadData() const override { return CharacterSlots; }

protected:
    double Power() const override;

private:
    Shared<BattleResult> _recorded;
};
