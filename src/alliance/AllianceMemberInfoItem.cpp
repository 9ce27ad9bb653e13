/*
 * Fills one row of a member list and reports presses on its buttons as signals that carry the
 * member's id. Init stores the member and sets everything the row shows; the listeners from
 * OnCreated read that stored member at the time of the press. The sort method decides which of
 * three groups stands beside the name, and allowEdit whether the row can be managed.
 */
#include "alliance/AllianceMemberInfoItem.h"
#include "account/AccountManager.h"
#include "alliance/AlliancePanel.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/alliance/Alliance.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "services/ServiceLocator.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/controls/QLVButton.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(AllianceMemberInfoItem, _userNameTxt, _title, _portraitIcon, _profileButton, _roleTxt, _onlineStatusTxt,
       _requestPendingParent, _acceptRequestBtn, _rejectRequestBtn, _memberInfo, _levelText, _moreOptionsBtn, _lastOnlineGroup,
       _tributeGroup, _tributeIcon, _tributeAmountText, _prGroup, _prText, _roleColors)

void AllianceMemberInfoItem::OnCreated() {
    // The member is looked up on the press, not now, so a row that is filled again reports its new
    // member. Init must have run before a press.
    _acceptRequestBtn->OnClick.AddListener(this, [this] { OnAcceptRequest.Invoke(_member->Id); });
    _rejectRequestBtn->OnClick.AddListener(this, [this] { OnRejectRequest.Invoke(_member->Id); });
    _moreOptionsBtn->OnClick.AddListener(this, [this] { OnMemberOptions.Invoke(_member->Id); });
    _profileButton->OnClick.AddListener(this, [this] { Screens::Profile(_member->Id, false); });
}

// Looks in the alliance of the player, not in that of the member. No alliance, no such currency or
// no entry for the member each gives 0, so members of a foreign alliance usually show 0.
int AllianceMemberInfoItem::TributeOf(const AllianceMemberInfo& member) {
    const AllianceInfo* own = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    const AllianceInventoryItem* tokens =
        own && own->Alliance ? own->Alliance->Currencies.Items.Find(Records().Globals()->_allianceRaidCurrency._guid) : nullptr;
    const int* given = tokens ? tokens->MemberContributions.Find(member.Id) : nullptr;
    return given ? *given : 0;
}

void AllianceMemberInfoItem::Init(Shared<AllianceMemberInfo> member, AllianceMemberSortMethod sortMethod, bool allowEdit) {
    _member = std::move(member);
    const int role = _member->GroupUserInfo.state;
    const bool isPending = role == int(AllianceRole::PendingRequest);
    _userNameTxt->SetPlainText(_member->UserInfo.GuildName);
    _title->SetTitle(_member->UserInfo.UserTitle);
    _portraitIcon->SetSprite(ProfilePortraitUtility::GetProfilePortraitAsset(_member->UserInfo.UserIcon));
    _roleTxt->SetText(AlliancePanel::GetRole(*_member));
    // A role beyond the list takes the last colour: with four colours, role 6 uses index 3. The
    // list needs at least one entry, or at() throws.
    _roleTxt->SetColor(_roleColors.at(std::clamp<size_t>(role, 0, _roleColors.size() - 1)));
    // Accepting and rejecting is offered for requests, and only to an officer in his own alliance.
    // The member options below need the opposite, a role that isn't pending, so the two never show
    // together.
    _requestPendingParent->SetActive(isPending && allowEdit && ServiceLocator::Get<AccountManager>()->IsAllianceOfficer());
    _memberInfo->SetActive(allowEdit && !isPending);

    _levelText->SetText(Format("Lv. {0}", _member->AccountProgressInfo.AccountLevel));
    _prText->SetText(UIUtility::ToAbbreviation(_member->PowerRating, false, false));
    _tributeIcon->SetSprite(Records().Globals()->_allianceRaidCurrency->_iconAsset);
    _tributeAmountText->SetText(NumberText(TributeOf(*_member), "N0"));
    // The last refresh of the store packs serves as the time of the last login. Without one the
    // text is left blank, rather than counting from 1970.
    const double lastLogin = _member->AccountProgressInfo.LastStorePackRefreshTime;
    _onlineStatusTxt->SetText(lastLogin > 0 ? "Last Login: " + UIUtility::FormatTimeInPast(UnixTimeUtility::Now() - lastLogin)
                                            : "");

    _prGroup->SetActive(sortMethod == AllianceMemberSortMethod::Power);
    _tributeGroup->SetActive(sortMethod == AllianceMemberSortMethod::Tribute);
    // Read after the two lines above have set their groups, so exactly one of the three shows.
    // Default and Level both end up here, with the last login.
    _lastOnlineGroup->SetActive(!_prGroup->ActiveSelf() && !_tributeGroup->ActiveSelf());
}
