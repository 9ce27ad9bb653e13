#pragma once
#include "engine/canvas/Controls.h"
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

struct AchievementData;

/// The next step of the main quest alone. It follows the account, and closes when there is no step left.
class MainQuestAchievementPanel : public Panel {
    OBJECT(MainQuestAchievementPanel, Panel)
public:
    void Init() override;
    const ::AchievementData* AchievementData() const { return _achievementData; }

protected:
    void OnOpen() override;

private:
    void Initialize();
    void OnClaimButton() { Start(ClaimAchievement()); }
    Task<> ClaimAchievement();
    void OnGoButton();
    void OnCloseButton() { Close(true); }

    Ref<Text> _title, _description, _progressText;
    Ref<Slider> _progressSlider;
    Ref<Button> _claimButton, _goButton, _closeButton;
    const ::AchievementData* _achievementData = nullptr;
};
