/*
 * Plays a film from one of two sources. Opening only shows the loading group; a button then picks
 * either an address on the content server or a clip from the asset bundle. Both ways drop the
 * earlier film first and then prepare the player, whose OnPrepared hides the loading group and
 * starts playing.
 */
#include "meta/settings/CreditsPanel.h"
#include "engine/canvas/VideoPlayer.h"
#include "engine/content/Content.h"
#include "net/NetworkSettings.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/CloseBy.h"

FIELDS(CreditsPanel, _closeButton, _backCloseButton, _videoPlayer, _videoToLoad, _videoLoadingGroup, _videoFromURLButton,
       _videoFromAssetBundleButton, _videoURL)

void CreditsPanel::Init() {
    Panel::Init();
    CloseBy({_closeButton, _backCloseButton}, this);
    _videoPlayer->OnPrepared.AddListener(this, [this] {
        ShowLoading(false);
        _videoPlayer->Play();
    });
    _videoPlayer->OnFailed.AddListener(this, &CreditsPanel::SayThatItFailed);
    _videoFromAssetBundleButton->OnClick.AddListener(this, &CreditsPanel::LoadVideoFromAssetBundle);
    _videoFromURLButton->OnClick.AddListener(this, &CreditsPanel::LoadVideoFromURL);
}

void CreditsPanel::OnOpen() {
    Panel::OnOpen();
    ShowLoading(true);
}

void CreditsPanel::OnClose() {
    DisposeVideoAsset();
    Panel::OnClose();
}

void CreditsPanel::DisposeVideoAsset() {
    // The routine is stopped first because it awaits _videoLoad, and the player lets go of the
    // clip before the load behind it is released.
    _loading.Stop();
    _videoPlayer->SetClip(nullptr);
    // The exchange leaves an empty operation behind, so the same load isn't released twice when
    // the panel closes after a switch of source.
    std::exchange(_videoLoad, {}).Release();
}

/// The player itself stays on, or it couldn't prepare.
void CreditsPanel::ShowLoading(bool show) {
    _videoLoadingGroup->SetActive(show);
    _videoPlayer->Owner().Get<Image>()->SetVisible(!show);
}

void CreditsPanel::LoadVideoFromURL() {
    ShowLoading(true);
    DisposeVideoAsset();
    _videoPlayer->SetAddress(NetworkSettings::ContentUrl() + "/" + _videoURL);
    _videoPlayer->Prepare();
}

void CreditsPanel::LoadVideoFromAssetBundle() {
    ShowLoading(true);
    DisposeVideoAsset();
    _videoLoad = Content::Load<VideoClip>(_videoToLoad);
    // Kept so that DisposeVideoAsset can stop the wait if the panel closes or the other source is
    // chosen.
    _loading = StartRoutine(PlayWhenLoaded());
}

Task<> CreditsPanel::PlayWhenLoaded() {
    try {
        _videoPlayer->SetClip(co_await _videoLoad);
        _videoPlayer->Prepare();
    } catch (const std::exception& error) {
        Log::Error("failed to load video asset: {0}", error.what());
        SayThatItFailed();
    }
}

/// The picture and its buttons stay, so that he can try again.
void CreditsPanel::SayThatItFailed() { ErrorStingerPanel::Show("The film can't be shown now"); }
