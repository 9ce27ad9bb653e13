#pragma once
#include "engine/canvas/Controls.h"

class PlayerTitle;
class QLVButton;
struct AllianceMemberInfo;

/// How members are listed, and what their rows tell beside the name.
ENUM(AllianceMemberSortMethod, Default, Tribute, Level, Power)

/// One member of an alliance, or who wants to become one.
class AllianceMemberInfoItem : public Component {
    OBJECT(AllianceMemberInfoItem, Component)
public:
    Signal<std::string> OnAcceptRequest, OnRejectRequest, OnMemberOptions;  // the member's id

    /// `allowEdit`: in the player's own alliance.
    void Init(Shared<AllianceMemberInfo> member, AllianceMemberSortMethod sortMethod, bool allowEdit);

    /// What he has given to the player's alliance since the last reset.
    static int TributeOf(const AllianceMemberInfo& member);

protected:
    void OnCreated() override;

private:
    Ref<Text> _userNameTxt, _roleTxt, _onlineStatusTxt, _levelText, _tributeAmountText, _prText;
    Ref<PlayerTitle> _title;
    Ref<Image> _portraitIcon, _tributeIcon;
    Ref<QLVButton> _profileButton, _acceptRequestBtn, _rejectRequestBtn, _moreOptionsBtn;
    Ref<Object> _requestPendingParent, _memberInfo, _lastOnlineGroup, _tributeGroup, _prGroup;
    std::vector<Color> _roleColors;  // by AllianceRole

    Shared<AllianceMemberInfo> _member;
};
