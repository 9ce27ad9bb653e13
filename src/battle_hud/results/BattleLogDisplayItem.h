#pragma once
#include "engine/base/Common.h"
#include "engine/canvas/Text.h"

struct BattleEventLogItem;

/// One line of the battle's feed, which floats up and fades.
class BattleLogDisplayItem : public Component {
    OBJECT(BattleLogDisplayItem, Component)
public:
    void Setup(const BattleEventLogItem& item);
    /// It waits `offset1` seconds before it rises, and `offset2` before it fades. Switched off, it never completes.
    void PlayAnimation(float offset1, float offset2, Action onComplete);

private:
    Task<> Float(float offset1, float offset2, Action onComplete);

    Ref<Text> _label;
};
