#pragma once
#include "engine/canvas/Controls.h"

class AbilityIcon;
class UnitInfoComponent;
struct Character;
struct IUnlockableAbility;
struct UnitData;

/// Who stands in the recruit hall, and what he can do.
class CharacterDetailsPanel : public Component {
    OBJECT(CharacterDetailsPanel, Component)
public:
    void Setup(UnitData* unitData, bool isNewUnit, int shardsEarned);

private:
    void SetAbilityLine(size_t line, const IUnlockableAbility* ability, UnitData* unit, const Shared<Character>& character);

    Ref<UnitInfoComponent> _unitInfoComponent;
    Optional<Object> _newUnitGroup, _tierUpReadyGroup, _shardsEarnedGroup;
    Optional<Text> _shardsEarnedText;
    // One for each tier; the first is the active ability's line, the last the epic one's.
    std::vector<Ref<Object>> _abilityLines;
    std::vector<Ref<AbilityIcon>> _abilityIcons;
    std::vector<Ref<Text>> _abilityNames, _abilityDescriptions;
    Ref<Object> _rarityCommon, _rarityUncommon, _rarityRare, _rarityEpic;
};
