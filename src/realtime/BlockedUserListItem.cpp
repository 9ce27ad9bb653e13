#include "realtime/BlockedUserListItem.h"
#include "account/AccountManager.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ConfirmYesNoPanel.h"

FIELDS(BlockedUserListItem, _text, _button)

void BlockedUserListItem::OnCreated() { _button->OnClick.AddListener(this, &BlockedUserListItem::OnUnblock); }

void BlockedUserListItem::Init(const std::string& userId, const std::string& displayName) {
    _userId = userId;
    _displayName = displayName;
    _text->SetPlainText(displayName);
}

void BlockedUserListItem::OnUnblock() {
    if (_userId.empty())
        return;
    ConfirmYesNoPanel::ShowConfirmPanel(
        "Unblock?", Format("Do you want to unblock user <color=\"yellow\">{0}</color>?", Literal(_displayName)), [this] {
            ServiceLocator::Get<AccountManager>()->SetChatUserIdsBlocked(false, _userId, _displayName);
            SetActive(false);
        });
}
