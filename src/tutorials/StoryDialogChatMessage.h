/*
 * Holds one chat line that the story window instantiates for each message. Init with story data
 * starts it, and RevealMessageAfterAnimation ends the typing state. When its timer or the continue
 * button reveals a line, the window asks IsInTypingState first, so a line already revealed is left
 * alone.
 */
#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/VideoPlayer.h"
#include "engine/content/Operation.h"
#include "model/story/StoryDialogChatData.h"

/// A line of a story: somebody is seen typing, then his words, his picture or his film are there.
class StoryDialogChatMessage : public Component {
    OBJECT(StoryDialogChatMessage, Component)
public:
    using ButtonPressCall = std::function<void(const AssetReference& sprite)>;

    /// `onImageTap` hears of taps on the line's picture.
    void Init(const StoryDialogChatData& chatData, ButtonPressCall onImageTap);
    void Init(const FakeChatData& chatData, bool textChatNow);
    void SetPortrait(const AssetReference& sprite) { _senderIcon->SetSprite(sprite); }

    bool IsInTypingState() const;
    void RevealMessageAfterAnimation();

protected:
    void OnFrame() override;
    // Lines are destroyed when the window resets or closes, which can happen while a film is still
    // loading. The load is released here so that it doesn't stay held after its line is gone.
    void OnDestroyed() override { _videoLoad.Release(); }

private:
    void StartTyping(const std::string& sender, const std::string& role, ChatMessageType type, const std::string& message);
    Task<> LoadVideoFromAssetBundle();
    void OnVideoPrepared();

    Ref<Animator> _animator;
    Ref<Text> _sender, _role, _message;
    Ref<Image> _senderIcon, _chatImage, _videoThumbnail;
    std::vector<Ref<Widget>> _typingDots;
    Ref<Button> _imageEnlageButton;
    Ref<VideoPlayer> _videoPlayer;
    Ref<Object> _videoLoadingGroup;

    ChatMessageType _messagetype = ChatMessageType::User;
    bool _hasImage = false;
    AssetReference _videoToLoad;
    OperationOf<std::shared_ptr<VideoClip>> _videoLoad;
};
