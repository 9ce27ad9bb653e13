#pragma once
#include "engine/canvas/Controls.h"

struct Alliance;
struct ApiGroup;

/// An alliance that was found, or that the player waits for.
class AllianceSearchResult : public Component {
    OBJECT(AllianceSearchResult, Component)
public:
    Signal<std::string> OnJoinButtonPressed, OnLeaveButtonPressed;  // the alliance's id

    /// Of one that the player waits for, only the group is known.
    void Init(const ApiGroup& group, const Alliance* alliance);

protected:
    void OnCreated() override;

private:
    void ShowOwn(bool isOwn);

    Ref<Text> _allianceNameTxt, _allianceLevelTxt, _memberCountTxt, _decriptionText, _joinBtnTxt;
    Ref<Button> _joinBtn, _leaveBtn, _detailsButton;
    Ref<Object> _alreadyJoinedGroup, _requestSentGroup;

    std::string _requestInk;  // of the button that only asks, as the style sheet writes colours

    std::string _allianceId;
};
