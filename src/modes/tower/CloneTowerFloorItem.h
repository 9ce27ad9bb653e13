/*
 * Declares the component that presents one tower floor on a sign. Init sets its state, and the
 * tower's panel and scene read that back through the getters to choose floors and light them.
 */
#pragma once
#include "engine/canvas/Controls.h"

class ClipPlayer;
class RewardCard;
struct CloneTowerBattleInfo;
struct EvilCloneTowerGlobalsData;

/// The sign of a floor: its number, whether it is won, and what it gives.
class CloneTowerFloorItem : public Component {
    OBJECT(CloneTowerFloorItem, Component)
public:
    void Init(Shared<CloneTowerBattleInfo> battleInfo, bool isCurrentBattle, bool hasEverBeaten,
              const EvilCloneTowerGlobalsData* globals);

    const Shared<CloneTowerBattleInfo>& Data() const { return _data; }
    bool IsCurrentBattle() const { return _isCurrentBattle; }
    bool HasEverBeaten() const { return _hasEverBeaten; }
    bool BattleCompleted() const { return _battleCompleted; }

private:
    void ShowReward(const EvilCloneTowerGlobalsData* globals);

    Ref<Text> _floorText;
    Ref<Object> _completedParent, _notReadyYet, _highlight;
    // This and the animation may be absent, so their uses are guarded.
    Optional<RewardCard> _rewardCard;
    Color _textColorSelected, _textColorCompleted, _textColorIncomplete, _textColorLocked;
    Optional<ClipPlayer> _rewardAnim;

    // Empty until the first Init, which the getters' callers must wait for.
    Shared<CloneTowerBattleInfo> _data;
    bool _isCurrentBattle = false, _hasEverBeaten = false, _battleCompleted = false;
};
