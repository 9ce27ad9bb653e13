#pragma once
#include "engine/canvas/Image.h"
#include "ui/Panel.h"

class ClipPlayer;

/// One chapter's boss falls and the next one's steps forward. Closes by itself.
class AchievementChSwapPanel : public Panel {
    OBJECT(AchievementChSwapPanel, Panel)
protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    Ref<Image> _defeatedBoss, _newBoss, _defeatedBossBG, _newBossBG;
    std::vector<Ref<ClipPlayer>> _clips;
};
