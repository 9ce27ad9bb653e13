#pragma once
#include "model/story/StoryDialogChatData.h"

/// What a message of the chat carries, as JSON.
struct ChatMessage {
    RECORD(ChatMessage)
    std::string SenderDisplayName;
    std::string Role;  // the name of the sender's alliance
    std::string PortraitId;
    std::string TitleId;
    ChatMessageType MessageType = ChatMessageType::User;
    std::string Message;
};
