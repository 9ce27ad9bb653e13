/*
 * Shows one chat message, first as typing and then as text, picture or video. Init fills in the
 * texts and starts the typing animation, and RevealMessageAfterAnimation later switches to the
 * animation that suits the contents. A video is loaded only at that point and plays once the
 * player reports that it is prepared. The animator's state is the sole record of whether typing
 * still goes on.
 */
#include "tutorials/StoryDialogChatMessage.h"
#include "engine/base/Common.h"
#include "engine/content/Content.h"

FIELDS(StoryDialogChatMessage, _animator, _sender, _role, _message, _senderIcon, _chatImage, _videoThumbnail, _typingDots,
       _imageEnlageButton, _videoPlayer, _videoLoadingGroup)

static const char* const TYPING = "active";

void StoryDialogChatMessage::Init(const StoryDialogChatData& chatData, ButtonPressCall onImageTap) {
    StartTyping(chatData._userName, chatData._role, chatData._messageType, chatData._message);
    SetPortrait(chatData._portraitId);
    _videoToLoad = chatData._inChatVideo;
    const AssetReference& picture = chatData._inChatImage;
    // A picture that isn't on the device counts as none, and the message is then revealed as plain
    // text unless it has a video.
    _hasImage = picture.HasPath() && Content::IsOnDevice(picture.Path);
    if (!_hasImage)
        return;
    (_videoToLoad.HasPath() ? _videoThumbnail : _chatImage)->SetSprite(picture);
    // The picture is captured by value, as the tap may come long after chatData is gone.
    _imageEnlageButton->OnClick.AddListener([onImageTap = std::move(onImageTap), picture] { onImageTap(picture); });
}

void StoryDialogChatMessage::Init(const FakeChatData& chatData, bool textChatNow) {
    StartTyping(chatData.UserName, chatData.Role, chatData.MessageType, chatData.Message);
    if (textChatNow)
        RevealMessageAfterAnimation();
}

/// Nobody types what the system says: it is there at once.
void StoryDialogChatMessage::StartTyping(const std::string& sender, const std::string& role, ChatMessageType type,
                                         const std::string& message) {
    _messagetype = type;
    _sender->SetText(sender);
    _role->SetText(role);
    _role->SetActive(!role.empty());
    _message->SetText(message);
    _animator->Play(type == ChatMessageType::System ? "System" : TYPING);
}

bool StoryDialogChatMessage::IsInTypingState() const { return _animator->State() == TYPING; }

void StoryDialogChatMessage::RevealMessageAfterAnimation() {
    // A video takes precedence over a picture, which then serves as its thumbnail.
    if (!_videoToLoad.HasPath()) {
        _animator->Play(_hasImage ? "Image" : _messagetype == ChatMessageType::System ? "System" : "Normal");
        return;
    }
    _animator->Play("Video");
    // The routine sets _videoLoad as it starts, so revealing the message again doesn't start a
    // second load.
    if (!_videoLoad)
        StartRoutine(LoadVideoFromAssetBundle());
}

void StoryDialogChatMessage::OnFrame() {
    if (!IsInTypingState())
        return;
    // The alpha swings between 0.3 and 1, and each dot lags one radian behind the one before, so
    // the pulse runs along the row.
    for (size_t i = 0; i < _typingDots.size(); i++)
        _typingDots[i]->SetAlpha(0.65f + 0.35f * std::sin(Time::Now() * 8 - float(i)));
}

Task<> StoryDialogChatMessage::LoadVideoFromAssetBundle() {
    _videoLoad = Content::Load<VideoClip>(_videoToLoad);
    try {
        co_await _videoLoad;
    } catch (const std::exception&) {
        Log::Error("failed to load video asset: " + Log::CurrentException());
        co_return;
    }
    _videoPlayer->SetClip(_videoLoad.Result());
    // The listener is added before Prepare, so that it can't miss the signal.
    _videoPlayer->OnPrepared.AddListener(this, &StoryDialogChatMessage::OnVideoPrepared);
    _videoPlayer->Prepare();
}

void StoryDialogChatMessage::OnVideoPrepared() {
    _videoLoadingGroup->SetActive(false);
    _videoPlayer->Play();
}
