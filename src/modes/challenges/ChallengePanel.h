#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class ChallengeCard;
class TopBarHUD;

/// A card for each challenge, those that can be fought today first.
class ChallengePanel : public Panel {
    OBJECT(ChallengePanel, Panel)
public:
    void Init() override;
    void RefreshChallengeList();

protected:
    void OnOpen() override;

private:
    void OnDayBegan();

    Ref<TopBarHUD> _topNav;
    Ref<Button> _backButton;
    TemplateOf<ChallengeCard> _challengeCardPrefab;
    Ref<Object> _challengeContent;
};
