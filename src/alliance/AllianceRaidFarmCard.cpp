#include "alliance/AllianceRaidFarmCard.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"

FIELDS(AllianceRaidFarmCard, _farmRaidButton, _completionsGroup, _completionsText)

bool AllianceRaidFarmCard::ShowScore(const Alliance& alliance) {
    bool isUnlocked = false;
    const int wins = AllianceRaidUtility::AllianceRaidSimmingProgress(alliance, _raid, &isUnlocked);
    const int required = _raid->_raidSimmingRequiredWinCount;
    _completionsText->SetText(Format("{0}/{1}", isUnlocked ? required : wins, required));
    return isUnlocked;
}
