/*
 * Draws the score rows of a raid's members. FillScores pairs each score in the raid with the
 * matching member of the player's alliance, sorts the pairs by stars and has Init draw one row for
 * each. Init keeps nothing of what it is given, so a row shows the state at the time of the call
 * and has to be filled again when the raid changes.
 */
#include "alliance/AllianceRaidMemberScore.h"
#include "account/AccountManager.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "services/ServiceLocator.h"
#include "ui/FillRows.h"

FIELDS(AllianceRaidMemberScore, _userNameTxt, _portraitIcon, _scoreTxt, _scoreGroup, _prizeRank, _prizeImage)

void AllianceRaidMemberScore::Init(const AllianceRaid& raid, const AllianceRaidData& data, const AllianceMemberInfo* memberInfo,
                                   const AllianceRaidMemberInfo& allianceMemberInfo) {
    _userNameTxt->SetPlainText(memberInfo ? memberInfo->UserInfo.GuildName : "???");
    _portraitIcon->SetSprite(
        ProfilePortraitUtility::GetProfilePortraitAsset(memberInfo ? memberInfo->UserInfo.UserIcon : std::string()));
    _scoreTxt->SetText(NumberText(allianceMemberInfo.TotalStarsEarned(), "N0"));

    // Relies on the order of the enum's values: whatever comes before InProgress counts as not
    // begun, and hides the score group and the rank.
    const bool hasBegun = raid.State >= AllianceRaidState::InProgress;
    int rank = 0;
    const PrizeTierData* prize = AllianceRaidUtility::GetMemberPrizeRank(raid, &data, allianceMemberInfo, &rank);
    // A lost raid shows the loss icon for everybody, even for a member whose rank would have
    // earned a prize.
    const bool isLost = raid.State == AllianceRaidState::Completed && !raid.Victory;
    _scoreGroup->SetActive(hasBegun);
    _prizeRank->SetText(hasBegun ? std::to_string(rank) : "");
    // Before the raid begins the prize stays hidden, even if a tier was found and its sprite is
    // set below.
    _prizeImage->SetActive(isLost || (hasBegun && prize));
    if (isLost)
        _prizeImage->SetSprite(data._lossLootIconAsset);
    else if (prize)
        _prizeImage->SetSprite(prize->_iconAsset);
}

void AllianceRaidMemberScore::FillScores(std::vector<Ref<AllianceRaidMemberScore>>& rows, const AllianceRaid& raid,
                                         const AllianceRaidData& data) {
    // Both pointers borrow from the raid and from the alliance's member list, so they must not
    // outlive this call.
    struct Fighter {
        const AllianceRaidMemberInfo* Score;
        const AllianceMemberInfo* Who;
    };
    std::vector<Fighter> fighters;
    // Without an alliance or its member list no pairs are made, and the rows are filled from an
    // empty list.
    const AllianceInfo* alliance = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    if (alliance && alliance->AllianceMembers)
        for (const auto& [id, score] : raid.MemberInfos)
            if (auto who = std::ranges::find(*alliance->AllianceMembers, id, [](auto& member) { return member->Id; });
                who != alliance->AllianceMembers->end())
                fighters.push_back({&score, who->get()});
    // Highest first; members with equal stars keep the order they have in MemberInfos. Stars of
    // 12, 30 and 12 give 30, then the first 12, then the second.
    std::ranges::stable_sort(fighters, std::greater(), [](const Fighter& fighter) { return fighter.Score->TotalStarsEarned(); });
    FillRows(rows, fighters,
             [&](AllianceRaidMemberScore& row, const Fighter& fighter) { row.Init(raid, data, fighter.Who, *fighter.Score); });
}
