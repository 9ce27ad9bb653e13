#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"

class WeaponQuestUnlockRewardIcon;
struct BattleData;

/// A battle on the map: its boss or its best reward, its stars, and what it asks and opens.
class CampaignNode : public Component {
    OBJECT(CampaignNode, Component)
public:
    Signal<CampaignNode*> OnSelected;

    void SetUpBattleNode(::BattleData* battle);
    void SetSelected(bool value);
    ::BattleData* BattleData() const { return _battleData; }

protected:
    void OnCreated() override;

private:
    void UpdateVisual();
    void ShowBoss();
    void ShowMarkers();
    void SetNodeIcon();

    Ref<Image> _bossImage, _reward;
    std::string _bossNodeFrameImage, _normalNodeFrameImage;  // frames of the style sheet
    Ref<Widget> _nodeFrameImage, _medal;
    float _bossScale = 1;  // of the medal
    Ref<Text> _battleNumber, _battleRequirmentText, _battleFeatureUnlockText;
    Ref<Object> _battleRequirmentObject, _battleFeatureUnlockObject;
    Optional<Object> _bonusObject;
    Ref<WeaponQuestUnlockRewardIcon> _weaponQuestUnlockReward;
    std::vector<Ref<Object>> _filledStars;
    Ref<Button> _button;
    Ref<Animator> _animator;

    ::BattleData* _battleData = nullptr;
    bool _selected = false;
};
