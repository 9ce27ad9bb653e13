/*
 * Lets a line of the battle log rise and fade out, then reports that it has finished. Setup comes
 * before each PlayAnimation.
 */
#include "battle_hud/results/BattleLogDisplayItem.h"
#include "battle/session/BattleEventLog.h"
#include "engine/animation/Tween.h"

FIELDS(BattleLogDisplayItem, _label)

static constexpr float RISE = 88, RISE_SECONDS = 1.6f, FADE_SECONDS = 0.8f;

void BattleLogDisplayItem::Setup(const BattleEventLogItem& item) {
    // A finished run leaves the label raised and transparent.
    _label->SetOffset({0, 0});
    _label->SetAlpha(1);
    _label->SetText(item.Tag);
}

void BattleLogDisplayItem::PlayAnimation(float offset1, float offset2, Action onComplete) {
    StartRoutine(Float(offset1, offset2, std::move(onComplete)));
}

Task<> BattleLogDisplayItem::Float(float offset1, float offset2, Action onComplete) {
    // With offsets of 0.5 and 1, the rise ends at 2.1 seconds and the fade runs from 3.1 to 3.9.
    co_await Seconds(offset1);
    co_await Tween(RISE_SECONDS, [this](float share) { _label->SetOffset({0, RISE * share}); }, Ease::Out);
    co_await Seconds(offset2);
    co_await Tween(FADE_SECONDS, [this](float share) { _label->SetAlpha(1 - share); }, Ease::Out);
    onComplete();
}
