#pragma once
#include "model/story/StoryDialogChatData.h"
#include "ui/Panel.h"

class DownloadRequiredPanel;
class FirstTimeStoryDialog;
class ImageFillHelper;

/// Keeps a new player company with a scripted chat while the first content is downloaded.
class FirstTimeIntroPanel : public Panel {
    OBJECT(FirstTimeIntroPanel, Panel)
public:
    void Init() override;

    /// The bar is shown only with a `percent`, from 0 to 1.
    void SetLoadingText(std::string text, std::optional<float> percent = {});
    /// From then on the chat may be skipped.
    void SetDownloadComplete(bool complete) { _loadComplete = complete; }
    /// False when the intro is over, or ends without an answer.
    static Task<bool> AskForDownload(int64_t size);
    /// May come before the panel opens. `startLoad` runs when the player agrees, or leaves by one of the buttons.
    void PromptDownload(int64_t downloadSize, Action startLoad);
    /// It was open, and won't ask anybody anything again.
    bool IsOver() const { return HasInit() && State() != PanelState::Open; }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override { UpdateVisuals(); }

private:
    void UpdateVisuals();
    void Skip();
    void RecoverAccount();
    void OnContinueButton();
    void StartPendingLoad();

    Ref<FirstTimeStoryDialog> _chatWindow;
    Ref<DownloadRequiredPanel> _updateRequiredGroup;
    Ref<Text> _loadingText, _loadingPercent;
    Ref<ImageFillHelper> _loadingBar;
    Ref<Object> _continueGroup;
    Ref<Button> _skipButton, _continue, _recovery;
    std::vector<FakeChatData> _introScript;

    Action _startLoadAction;
    bool _loadComplete = false;
};
