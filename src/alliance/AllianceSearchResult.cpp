/*
 * Fills one row for an alliance and decides which of its buttons and badges are seen. Init stores
 * the group's id, which the button listeners send on, so it has to run before a click means
 * anything. Joining and leaving are only signalled, while details open from here.
 */
#include "alliance/AllianceSearchResult.h"
#include "account/AccountManager.h"
#include "model/alliance/Alliance.h"
#include "services/ServiceLocator.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(AllianceSearchResult, _allianceNameTxt, _allianceLevelTxt, _memberCountTxt, _decriptionText, _joinBtn, _joinBtnTxt,
       _leaveBtn, _detailsButton, _alreadyJoinedGroup, _requestSentGroup, _requestInk)

void AllianceSearchResult::OnCreated() {
    // The listeners read _allianceId at the click, not now, so they hold however often Init fills
    // the row.
    _joinBtn->OnClick.AddListener(this, [this] { OnJoinButtonPressed.Invoke(_allianceId); });
    _leaveBtn->OnClick.AddListener(this, [this] { OnLeaveButtonPressed.Invoke(_allianceId); });
    _detailsButton->OnClick.AddListener(this, [this] { Screens::AllianceDetails(_allianceId); });
}

void AllianceSearchResult::Init(const ApiGroup& group, const Alliance* alliance) {
    _allianceId = group.id;
    _allianceNameTxt->SetPlainText(alliance ? alliance->Name : group.name);
    _allianceLevelTxt->SetActive(alliance != nullptr);
    if (alliance)
        _allianceLevelTxt->SetText(Format("Lv.{0:N0}", alliance->AllianceProgression.CurrentLevel));
    _decriptionText->SetText(group.open ? "Public" : "Request Only");
    _memberCountTxt->SetText(Format("{0}/{1}", group.edgeCount, group.maxCount));

    // At 30 of 30 the button reads Full and is dead, even for an open group.
    const bool isFull = group.edgeCount >= group.maxCount;
    _joinBtnTxt->SetText(isFull ? "Full" : group.open ? "Join" : "Request");
    _joinBtn->SetInteractable(!isFull);
    Widget& plate = *_joinBtn->Owner().Get<Widget>();
    // Both cases set the ink, so a refilled row doesn't keep the last one's.
    group.open ? plate.ResetInk() : plate.SetInk(UIUtility::InkOf(_requestInk));
    const AllianceInfo* own = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    ShowOwn(own && own->Alliance && own->Alliance->Id == group.id);
}

/// Only one's own can be left.
void AllianceSearchResult::ShowOwn(bool isOwn) {
    const AllianceMemberInfo* member = ServiceLocator::Get<AccountManager>()->AllianceMemberInfo();
    // Speaks of the player, not of this row, and so counts only together with isOwn.
    const bool isPending = member && member->GroupUserInfo.state == int(AllianceRole::PendingRequest);
    _joinBtn->SetActive(!isOwn);
    _leaveBtn->SetActive(isOwn);
    _alreadyJoinedGroup->SetActive(isOwn && !isPending);
    _requestSentGroup->SetActive(isOwn && isPending);
}
