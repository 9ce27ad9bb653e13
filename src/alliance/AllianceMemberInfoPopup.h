#pragma once
#include "engine/canvas/Controls.h"

class QLVButton;
struct AllianceMemberInfo;

/// What the player may do to one member of his alliance. It is a part of the alliance's screen.
class AllianceMemberInfoPopup : public Component {
    OBJECT(AllianceMemberInfoPopup, Component)
public:
    Signal<std::string> OnPromote, OnDemote, OnKick;  // the member's id

    void Init(Shared<AllianceMemberInfo> member);
    const std::string& MemberId() const;

protected:
    void OnCreated() override;

private:
    Ref<Text> _userNameTxt, _roleTxt;
    Ref<Image> _portraitIcon;
    Ref<QLVButton> _promoteButton, _demoteButton, _kickButton, _closeButton, _backgroundCloseButton;

    Shared<AllianceMemberInfo> _member;
};
