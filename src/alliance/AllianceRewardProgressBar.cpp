/*
 * Shows an alliance's progress in a raid as a text, a filled bar and a pip for each prize tier.
 * Bar and pips share one scale, which ends at the highest minimum of all tiers, so the fill
 * reaches a pip just when its tier is earned.
 */
#include "alliance/AllianceRewardProgressBar.h"
#include "alliance/AllianceRewardProgressPip.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "ui/FillRows.h"

FIELDS(AllianceRewardProgressBar, _currentStatus, _pips, _progressFill)

void AllianceRewardProgressBar::Init(const AllianceRaid& allianceRaid, const AllianceRaidData& data) {
    const int cleared = AllianceRaidUtility::AllianceRaidNodesCompleted(allianceRaid);
    int top = 0;
    for (const AllianceRaidPrizeTierData& tier : data._raidNodePrizeTiers)
        top = std::max(top, tier._minNodes);
    // With minimums 5, 10 and 20, 10 cleared nodes fill 0.5 and the first pip stands at 0.25; 25
    // nodes are held at 1. The test of top avoids dividing by zero when there are no tiers or all
    // of them start at 0.
    auto shareOf = [top](int nodes) { return top > 0 ? std::clamp(float(nodes) / float(top), 0.f, 1.f) : 0; };

    // The text counts against all nodes of the raid, not against the top tier, so the bar can be
    // full before the text is.
    _currentStatus->SetText(allianceRaid.Victory || allianceRaid.State == AllianceRaidState::InProgress
                                ? Format("Completed: {0}/{1}", cleared, AllianceRaidUtility::GetAllRaidNodes(&data).size())
                                : "Did not complete");
    _progressFill->SetValue(shareOf(cleared));
    FillRows(_pips, data._raidNodePrizeTiers, [&](AllianceRewardProgressPip& pip, const AllianceRaidPrizeTierData& tier) {
        LayoutRule& place = pip.Owner().Get<Widget>()->Layout();
        place.At.x = shareOf(tier._minNodes);  // its object has no width
        place.Offset.x = 0;
        pip.Init(tier, cleared >= tier._minNodes);
    });
}
