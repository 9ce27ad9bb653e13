/*
 * Fills in the score part of a difficulty's card from the alliance's raid history. The base class
 * calls ShowScore while it draws an unlocked raid, and uses the answer to show or hide the start
 * button.
 */
#include "alliance/AllianceRaidDifficultyCard.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "services/DebugMember.h"

FIELDS(AllianceRaidDifficultyCard, _startRaidButton, _bestScoreGroup, _bestScoreText, _bestScoreImage)
DEBUG_MEMBER(AllianceRaidDifficultyCard::UnlockAllDifficulties, DebugToggleAttribute("Alliance/Unlock All Difficulties"))

bool AllianceRaidDifficultyCard::ShowScore(const Alliance& alliance) {
    const AllianceRaidSummary* best = alliance.RaidHistory.Find(_raid->_guid);
    // Only a won raid counts as a best score. A lost one is treated like no entry at all, which
    // gives "-" and no tier image.
    if (best && !best->Victory)
        best = nullptr;
    // The tier may be null even for a won raid; then the text still shows, say "12/20", but the
    // image stays hidden.
    const auto* tier = best ? AllianceRaidUtility::GetAlliancePrizeTier(best->TotalNodesCleared, _raid) : nullptr;
    _bestScoreImage->SetActive(tier != nullptr);
    if (tier)
        _bestScoreImage->SetSprite(tier->_iconAsset);
    _bestScoreText->SetText(best ? Format("{0}/{1}", best->TotalNodesCleared, AllianceRaidUtility::GetAllRaidNodes(_raid).size())
                                 : "-");
    // The score has no say in whether the raid can be started.
    return true;
}
