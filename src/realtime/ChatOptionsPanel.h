#pragma once
#include "engine/canvas/Controls.h"

class AccountManager;
class BlockedUserListItem;
class QLVFancyButtonToggle;
enum class ChatMessageType : int;

/// What the player wants to hear in the chat: kinds of news, and whom he has silenced.
class ChatOptionsPanel : public Component {
    OBJECT(ChatOptionsPanel, Component)
protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    std::vector<std::pair<QLVFancyButtonToggle*, ChatMessageType>> Toggles() const;

    std::vector<Ref<Button>> _closeButtons;
    Ref<QLVFancyButtonToggle> _gachaToggle, _progressionToggle, _eventToggle, _allianceRaidToggle, _giftToggle;
    std::vector<Ref<BlockedUserListItem>> _blockedUserItems;
    AccountManager* _accountManager = nullptr;
};
