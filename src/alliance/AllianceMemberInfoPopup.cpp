/*
 * Shows one member and decides which of promote, demote and kick the player may press. The popup
 * changes nothing itself: it sends the member's id through a signal and leaves the action to its
 * listeners. Init must run before MemberId or any of those buttons is used, as they read the
 * stored member.
 */
#include "alliance/AllianceMemberInfoPopup.h"
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "alliance/AlliancePanel.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceUtility.h"
#include "services/ServiceLocator.h"
#include "ui/controls/QLVButton.h"

FIELDS(AllianceMemberInfoPopup, _userNameTxt, _portraitIcon, _roleTxt, _promoteButton, _demoteButton, _kickButton, _closeButton,
       _backgroundCloseButton)

void AllianceMemberInfoPopup::OnCreated() {
    _promoteButton->OnClick.AddListener(this, [this] { OnPromote.Invoke(_member->Id); });
    _demoteButton->OnClick.AddListener(this, [this] { OnDemote.Invoke(_member->Id); });
    _kickButton->OnClick.AddListener(this, [this] { OnKick.Invoke(_member->Id); });
    _closeButton->OnClick.AddListener(this, [this] { SetActive(false); });
    _backgroundCloseButton->OnClick.AddListener(this, [this] { SetActive(false); });
}

const std::string& AllianceMemberInfoPopup::MemberId() const { return _member->Id; }

void AllianceMemberInfoPopup::Init(Shared<AllianceMemberInfo> member) {
    _member = std::move(member);
    _userNameTxt->SetPlainText(_member->UserInfo.GuildName);
    _roleTxt->SetText(AlliancePanel::GetRole(*_member));
    _portraitIcon->SetSprite(ProfilePortraitUtility::GetProfilePortraitAsset(_member->UserInfo.UserIcon));

    const AllianceMemberInfo* viewer = ServiceLocator::Get<AccountManager>()->AllianceMemberInfo();
    const auto theirs = AllianceRole(_member->GroupUserInfo.state);
    // Without a member record of his own, the player is judged as a mere applicant.
    const auto mine = viewer ? AllianceRole(viewer->GroupUserInfo.state) : AllianceRole::PendingRequest;
    // Nobody may change his own role here; PlayerAccount needs someone to be signed in.
    const bool isOther = _member->Id != PlayerAccount().Id;
    const bool mayLower = isOther && AllianceUtility::CanLower(mine, theirs);
    _promoteButton->SetInteractable(isOther && AllianceUtility::CanPromote(mine, theirs));
    // Lower values are higher roles. A plain Member has no role below him to be moved to, so he
    // can be kicked but not demoted.
    _demoteButton->SetInteractable(mayLower && theirs < AllianceRole::Member);
    _kickButton->SetInteractable(mayLower);
}
