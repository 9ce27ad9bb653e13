/*
 * Fills an icon with a hero's name, picture and demands, and passes clicks to the caller's action.
 * Setup writes every part and replaces the action, so one icon can be set up repeatedly; the
 * listener is added once and reads the action set last.
 */
#include "modes/events/EventBattleCardCharacterIconRequirement.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(EventBattleCardCharacterIconRequirement, _name, chrIcon, _tierNum, _gearRomanNums, _level, _tierGroup, _gearGroup,
       _checkBoxGroup, _uncheckedGroup, _button)

void EventBattleCardCharacterIconRequirement::OnCreated() {
    if (_button)
        _button->OnClick.AddListener(this, &EventBattleCardCharacterIconRequirement::OnClick);
}

void EventBattleCardCharacterIconRequirement::Setup(std::string name, const AssetReference& icon, int tier, int gear, int level,
                                                    bool check, Action onClick) {
    _action = std::move(onClick);
    _name->SetText(std::move(name));
    chrIcon->SetSprite(icon);
    IfThere::Show(_tierGroup, tier > 0);
    IfThere::SetText(_tierNum, std::to_string(tier));
    IfThere::Show(_gearGroup, gear > 0);
    // Clamped so that a negative gear, whose group is hidden anyway, never reaches ToRoman.
    IfThere::SetText(_gearRomanNums, UIUtility::ToRoman(std::max(gear, 0)));
    IfThere::Show(_level, level > 0);
    IfThere::SetText(_level, "lv " + std::to_string(level));
    IfThere::Show(_checkBoxGroup, check);
    IfThere::Show(_uncheckedGroup, !check);
}

void EventBattleCardCharacterIconRequirement::OnClick() {
    if (Action action = _action)  // it may set this icon up anew
        action();
}
