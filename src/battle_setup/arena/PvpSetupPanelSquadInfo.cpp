/*
 * Feeds the shared squad summary with either the player's heroes or a recorded battle; whether
 * `_recorded` is set decides how the power is reckoned.
 */
#include "battle_setup/arena/PvpSetupPanelSquadInfo.h"
#include "model/characters/CharacterStats.h"
#include "model/net/BattleResult.h"
#include "model/squads/FormationData.h"

FIELDS(PvpSetupPanelSquadInfo)

void PvpSetupPanelSquadInfo::Setup(int squadSize) {
    // Must be null for the player's own squad, or Power() would go on rating the recorded battle.
    _recorded = nullptr;
    CharacterSlots.assign(size_t(squadSize), nullptr);
    ForgetFormation();
    UpdateSquadInfo();
    UpdateFormation();
}

void PvpSetupPanelSquadInfo::ShowRecorded(SquadMembers squad, Shared<BattleResult> recorded) {
    CharacterSlots = std::move(squad);
    _recorded = std::move(recorded);
    LockFormationSelection(true);
    ManuallySelectFormation(_recorded->Formations.empty() ? nullptr : _recorded->Formations[0].Data());
    UpdateSquadInfo();
}

/// The rival's powerstones aren't in the player's account.
double PvpSetupPanelSquadInfo::Power() const {
    return _recorded ? CharacterStats::CalculateTeamPowerRating(*_recorded) : SquadSummary::Power();
}
