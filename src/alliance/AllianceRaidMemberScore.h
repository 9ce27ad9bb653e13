#pragma once
#include "engine/canvas/Controls.h"

struct AllianceMemberInfo;
struct AllianceRaid;
struct AllianceRaidData;
struct AllianceRaidMemberInfo;

/// What one member has done in a raid, and what it earns him.
class AllianceRaidMemberScore : public Component {
    OBJECT(AllianceRaidMemberScore, Component)
public:
    void Init(const AllianceRaid& raid, const AllianceRaidData& data, const AllianceMemberInfo* memberInfo,
              const AllianceRaidMemberInfo& allianceMemberInfo);
    /// A row for each who is still in the player's alliance, the best first.
    static void FillScores(std::vector<Ref<AllianceRaidMemberScore>>& rows, const AllianceRaid& raid,
                           const AllianceRaidData& data);

private:
    Ref<Text> _userNameTxt, _scoreTxt, _prizeRank;
    Ref<Image> _portraitIcon, _prizeImage;
    Ref<Object> _scoreGroup;
};
