#pragma once
#include "engine/scene/Object.h"

class CharacterChiclet;
struct CloneTowerBattleInfo;

/// A squad that waits on a floor of the tower, with what is left of each.
class EnemySquadElement : public Component {
    OBJECT(EnemySquadElement, Component)
public:
    void Init(const CloneTowerBattleInfo& battleInfo, size_t squadIndex);

private:
    std::vector<Ref<CharacterChiclet>> _slots;
};
