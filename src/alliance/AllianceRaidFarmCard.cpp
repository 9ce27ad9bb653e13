/*
 * Shows how many of the wins needed for farming the alliance has, and keeps the farm button hidden
 * until farming is unlocked.
 */
#include "alliance/AllianceRaidFarmCard.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "services/DebugMember.h"

FIELDS(AllianceRaidFarmCard, _farmRaidButton, _completionsGroup, _completionsText)
DEBUG_MEMBER(AllianceRaidFarmCard::UnlockAllDifficulties, DebugToggleAttribute("Alliance/Unlock Farm"))

bool AllianceRaidFarmCard::ShowScore(const Alliance& alliance) {
    bool isUnlocked = false;
    const int wins = AllianceRaidUtility::AllianceRaidSimmingProgress(alliance, _raid, &isUnlocked);
    const int required = _raid->_raidSimmingRequiredWinCount;
    // Once unlocked, the count is shown as full whatever the wins are: with 2 wins of 5 it reads
    // "2/5" while locked, but "5/5" when unlocked.
    _completionsText->SetText(Format("{0}/{1}", isUnlocked ? required : wins, required));
    return isUnlocked;
}
