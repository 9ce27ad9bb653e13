#pragma once
#include "engine/canvas/Controls.h"
#include "model/characters/ClassTypes.h"

struct EquipmentData;

/// Says that a battle's first win lets a class make its next weapon.
class WeaponQuestUnlockRewardIcon : public Component {
    OBJECT(WeaponQuestUnlockRewardIcon, Component)
public:
    void Setup(int tier, ClassCategoryType classType);
    void Setup(const EquipmentData& weapon);

private:
    Ref<Text> _unlockTier;
    Ref<Image> _classIcon;
    Ref<Widget> _backFrame, _shineyFrame;
};
