/*
 * Ties the panel's switches to the message types that the account hides, and lists whom the player
 * has blocked. OnCreated adds the listeners once, while OnEnabled reads the account's state anew
 * at each showing; both walk the pairs from Toggles. A switch that is on means that the type is
 * heard, so the value is turned round both when it is stored and when it is read.
 */
#include "realtime/ChatOptionsPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "model/story/StoryDialogChatData.h"
#include "realtime/BlockedUserListItem.h"
#include "services/ServiceLocator.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/FillRows.h"

FIELDS(ChatOptionsPanel, _closeButtons, _gachaToggle, _progressionToggle, _eventToggle, _allianceRaidToggle, _giftToggle,
       _blockedUserItems)

std::vector<std::pair<QLVFancyButtonToggle*, ChatMessageType>> ChatOptionsPanel::Toggles() const {
    return {{_gachaToggle.Get(), ChatMessageType::Gacha},
            {_progressionToggle.Get(), ChatMessageType::Progression},
            {_eventToggle.Get(), ChatMessageType::Event},
            {_allianceRaidToggle.Get(), ChatMessageType::AllianceRaid},
            {_giftToggle.Get(), ChatMessageType::Gifts}};
}

void ChatOptionsPanel::OnCreated() {
    _accountManager = ServiceLocator::Get<AccountManager>();
    if (!_accountManager)  // in a picture
        return;
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, [this] { SetActive(false); });
    // Each listener holds its own copy of the type, as the list of pairs is gone after the loop.
    for (auto [toggle, type] : Toggles())
        toggle->OnValueChanged.AddListener(this,
                                           [this, type](bool isOn) { _accountManager->SetChatMessageTypeHidden(!isOn, {type}); });
}

void ChatOptionsPanel::OnEnabled() {
    if (!_accountManager)
        return;
    for (auto [toggle, type] : Toggles())
        toggle->SetValue(!_accountManager->IsChatTypeHidden(int(type)), true);
    FillRows(_blockedUserItems, _accountManager->UserPrefs()->BlockedChatUserIds,
             [](BlockedUserListItem& row, const auto& user) { row.Init(user.first, user.second); });
}
