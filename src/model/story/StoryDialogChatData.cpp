/*
 * Collects the pictures of a chat line for preloading and names the default sprite sheet for
 * whichever of them is asked about.
 */
#include "model/story/StoryDialogChatData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(StoryDialogChatData, _portraitId, _userName, _messageType, _message, _inChatImage, _inChatVideo, _typingAnimationDuration,
       _delayUntilNextMessage, _role)
FIELDS(FakeChatData, PortraitId, UserName, MessageType, Message, DelayFromPrevious, DisallowUserChat, Role)

void StoryDialogChatData::PopulateSpriteAssets(AssetSet& set) const {
    // Only the portrait and the image are added; _inChatVideo is not.
    PreloadableUtility::PopulateAsset(_portraitId, set);
    PreloadableUtility::PopulateAsset(_inChatImage, set);
}

std::string_view StoryDialogChatData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
