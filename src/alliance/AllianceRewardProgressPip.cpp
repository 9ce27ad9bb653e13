/*
 * Shows a prize tier's icon and the least number of nodes it takes, and marks it if the caller
 * says it was reached.
 */
#include "alliance/AllianceRewardProgressPip.h"
#include "model/alliance/AllianceRaidData.h"

FIELDS(AllianceRewardProgressPip, _rewardIcon, _threshold, _completedState)

void AllianceRewardProgressPip::Init(const AllianceRaidPrizeTierData& data, bool completed) {
    _completedState->SetActive(completed);
    _rewardIcon->SetSprite(data._iconAsset);
    _threshold->SetText(std::to_string(data._minNodes));
}
