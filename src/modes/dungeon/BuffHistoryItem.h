#pragma once
#include "engine/canvas/Controls.h"

struct BattleBuffWrapper;

/// A buff that the party has already.
class BuffHistoryItem : public Component {
    OBJECT(BuffHistoryItem, Component)
public:
    void Init(const BattleBuffWrapper& buff);

private:
    Ref<Image> _icon;
    Ref<Text> _description;
};
