#pragma once
#include "engine/canvas/Controls.h"

class EquipmentIcon;
class ItemRewardCard;
struct BattleData;
struct Character;
struct EquipmentData;

/// One weapon of a hero: how he comes by it, what that takes, and whether he has.
class QuestStoryElement : public Component {
    OBJECT(QuestStoryElement, Component)
public:
    /// `weaponQuest`: only for a weapon that is earned.
    void Init(Shared<Character> character, EquipmentData* weapon, BattleData* weaponQuest);
    EquipmentData* Weapon() const { return _weapon; }

protected:
    void OnCreated() override;

private:
    void ShowQuest(bool locked);
    void ShowCost(bool isAhead);
    void OnDebugFight();

    Ref<EquipmentIcon> _weaponIcon;
    Optional<ItemRewardCard> _costIcon;
    Optional<Object> _cantAffordGroup;
    Ref<Object> _currentParent, _completedParent, _lockedParent, _craftParent, _weaponQuestParent, _debugParent;
    Ref<Object> _dungeonGroup, _raidGroup, _reccomendedLevelGroup, _requiredLevelGroup, _requiredGearTierGroup;
    Ref<Text> _combatName, _raidSize, _reccomendedLevel, _requiredLevelText, _requiredGearTierText;
    Ref<Image> _raidImage;
    Optional<Button> _debugFightBtn;

    Shared<Character> _character;
    EquipmentData* _weapon = nullptr;
    BattleData* _weaponQuest = nullptr;
};
