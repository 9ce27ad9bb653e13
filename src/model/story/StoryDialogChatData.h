/*
 * Describes scripted chat lines in two forms: one is static data that takes part in sprite
 * preloading, the other a plain record with its portrait held as a string. Both share the message
 * types and default to User.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

ENUM(ChatMessageType, User, System, Gacha, Progression, Event, AllianceRaid, Gifts)

/// A line of a tutorial's chat.
struct StoryDialogChatData : StaticData, ISpritePreloadable {
    RECORD(StoryDialogChatData, StaticData)
    AssetReference _portraitId;
    std::string _userName;
    ChatMessageType _messageType = ChatMessageType::User;
    std::string _message;
    AssetReference _inChatImage;
    AssetReference _inChatVideo;
    float _typingAnimationDuration = 0;
    float _delayUntilNextMessage = 0;
    std::string _role;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};

/// A line of the chat that the first start plays.
struct FakeChatData {
    RECORD(FakeChatData)
    std::string PortraitId;
    std::string UserName;
    ChatMessageType MessageType = ChatMessageType::User;
    std::string Message;
    // The wait is kept on the later line here, while StoryDialogChatData keeps it on the earlier
    // one.
    float DelayFromPrevious = 0;
    bool DisallowUserChat = false;  // nothing reads it
    std::string Role;
};
