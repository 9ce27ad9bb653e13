#pragma once
#include "engine/content/Operation.h"
#include "ui/Panel.h"

class VideoClip;
class VideoPlayer;

/// Plays the film of those who made the game, as soon as the player has chosen where it comes from.
class CreditsPanel : public Panel {
    OBJECT(CreditsPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void ShowLoading(bool show);
    void LoadVideoFromURL();
    void LoadVideoFromAssetBundle();
    Task<> PlayWhenLoaded();
    void DisposeVideoAsset();
    void SayThatItFailed();

    Ref<Button> _closeButton, _backCloseButton, _videoFromURLButton, _videoFromAssetBundleButton;
    Ref<VideoPlayer> _videoPlayer;
    AssetReference _videoToLoad;
    Ref<Object> _videoLoadingGroup;
    std::string _videoURL;  // on the content server

    OperationOf<std::shared_ptr<VideoClip>> _videoLoad;
    Routine _loading;
};
