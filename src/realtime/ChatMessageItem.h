#pragma once
#include "engine/canvas/Controls.h"

class PlayerTitle;
struct ChannelMessage;
struct ChatMessage;

/// A line of the chat: what a player wrote, or what the game tells of one. His portrait leads to his profile.
class ChatMessageItem : public Component {
    OBJECT(ChatMessageItem, Component)
public:
    void Init(const ChannelMessage& message, const ChatMessage& content);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    std::string Age() const;

    Ref<Text> _username, _message;
    Optional<Text> _userRole, _timeStamp, _timeStampTop;  // the last one shows the age that it had at first
    Optional<PlayerTitle> _title;
    Optional<Image> _portaitIcon;
    Optional<Button> _detailsButton;
    Optional<Object> _senderParent, _systemParent;  // shown for players' messages; for all others
    Optional<Text> _systemMessage;                  // in the second of them

    double _originalTime = 0;
    float _updateTimer = 10;
    std::string _userId;  // who wrote it, if a player did
};
