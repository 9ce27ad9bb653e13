#pragma once
#include "engine/canvas/Controls.h"

/// A hero whom a battle asks for, what he must have reached, and whether he has.
class EventBattleCardCharacterIconRequirement : public Component {
    OBJECT(EventBattleCardCharacterIconRequirement, Component)
public:
    /// A tier, gear or level of 0 isn't shown.
    void Setup(std::string name, const AssetReference& icon, int tier, int gear, int level, bool check, Action onClick = {});
    void OnClick();

protected:
    void OnCreated() override;

private:
    Ref<Text> _name;
    Ref<Image> chrIcon;
    Optional<Text> _tierNum, _gearRomanNums, _level;
    Optional<Object> _tierGroup, _gearGroup, _checkBoxGroup, _uncheckedGroup;
    Optional<Button> _button;
    Action _action;
};
