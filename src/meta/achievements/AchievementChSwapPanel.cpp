/*
 * Plays the change from one main quest chapter to the next. OnOpen sets the beaten boss beside the
 * new one and starts the clips, and OnFrame closes the panel when none of them is playing.
 */
#include "meta/achievements/AchievementChSwapPanel.h"
#include "account/PlayerAccount.h"
#include "engine/animation/ClipPlayer.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/data/Records.h"

FIELDS(AchievementChSwapPanel, _defeatedBoss, _newBoss, _defeatedBossBG, _newBossBG, _clips)

void AchievementChSwapPanel::OnOpen() {
    Panel::OnOpen();
    const auto& lines = Records().Get<MainQuestGlobalsData>()->_mainQuestLines;
    const auto chapter = size_t(AchievementUtility::GetActiveMainQuestLineChapter(PlayerAccount()));
    // Chapters count from 1, so chapter 3 uses indexes 1 and 2. The active chapter must be at
    // least 2, as at() throws outside the list.
    const QuestLineData &before = lines.at(chapter - 2), &now = lines.at(chapter - 1);
    _defeatedBoss->SetSprite(before._bossDefeatedIcon);
    _defeatedBossBG->SetSprite(before._questLineBackground);
    _newBoss->SetSprite(now._questLineIcon);
    _newBossBG->SetSprite(now._questLineBackground);
    for (const Ref<ClipPlayer>& clip : _clips) {
        clip->Stop();
        clip->Play();
    }
}

void AchievementChSwapPanel::OnFrame() {
    // With no clips none_of is true, and the panel closes in its first open frame.
    if (State() == PanelState::Open &&
        std::ranges::none_of(_clips, [](const Ref<ClipPlayer>& clip) { return clip->IsPlaying(); }))
        Close(true);
}
