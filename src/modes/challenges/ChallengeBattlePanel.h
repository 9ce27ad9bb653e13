#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class ChallengeBattleCard;
class ChallengeBattleCardHighScore;
struct ChallengeData;

/// The battles of a challenge. It leaves when the day ends or the last key is spent.
class ChallengeBattlePanel : public Panel {
    OBJECT(ChallengeBattlePanel, Panel)
public:
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void Init() override;
    /// After it was opened. Goes back if there is nothing to fight for today.
    void Init(const ChallengeData* challenge);
    /// After farming, with what is left.
    void OnFarmed();

protected:
    void OnFrame() override;

private:
    void UpdateVisuals();
    void RefreshBattleCards();
    void ShowStatus(double timeLeft);

    Ref<Button> _backButton;
    Ref<Text> _title, _attemptsRemainingText, _timeRemainingText;
    TemplateOf<ChallengeBattleCard> _battleCardPrefab;
    TemplateOf<ChallengeBattleCardHighScore> _battleCardHighScorePrefab;
    Ref<Object> _battleCardContent;

    const ChallengeData* _challenge = nullptr;
};
