#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"
#include "model/battle/BattleBuff.h"

struct BuffData;

/// A buff that the player may take.
class DailyDungeonBuffCard : public Component {
    OBJECT(DailyDungeonBuffCard, Component)
public:
    Signal<DailyDungeonBuffCard*> OnCardClicked;

    void SetCard(const ::BattleBuffWrapper& buffData);
    /// 1 for the one that was taken, 2 for one that can't be, any other for one that waits.
    void SetCardAnimationState(int state);

    const ::BattleBuffWrapper& BattleBuffWrapper() const { return _battleBuffWrapper; }
    Button& CardButton() const { return *_button; }

protected:
    void OnCreated() override;

private:
    void OnIndividualCardClicked() { OnCardClicked.Invoke(this); }
    void ShowCategory(ClassCategoryType category);

    Ref<Animator> _animator;
    Ref<Object> _majorBuffBg, _minorBuffBg, _everybody;
    Ref<Image> _buffImage, _classIcon;
    Ref<Text> _buffTitle, _buffDescription, _classType;
    Ref<Button> _button;

    ::BattleBuffWrapper _battleBuffWrapper;
};
