#pragma once
#include "engine/canvas/Controls.h"

/// Somebody whom the player doesn't hear in the chat, until he is unblocked.
class BlockedUserListItem : public Component {
    OBJECT(BlockedUserListItem, Component)
public:
    void Init(const std::string& userId, const std::string& displayName);

protected:
    void OnCreated() override;

private:
    void OnUnblock();

    Ref<Text> _text;
    Ref<Button> _button;
    std::string _userId, _displayName;
};
