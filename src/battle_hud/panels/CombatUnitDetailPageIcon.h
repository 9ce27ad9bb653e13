#pragma once
#include "engine/canvas/Controls.h"

class Unit;

/// A unit's face, in the colour of its side, that turns to its page.
class CombatUnitDetailPageIcon : public Component {
    OBJECT(CombatUnitDetailPageIcon, Component)
public:
    void Init(const Unit& unit, std::function<void(int)> onSelected, int index);
    void SetSelected(bool selected) { _selected->SetActive(selected); }
    int Index() const { return _index; }

protected:
    void OnCreated() override;

private:
    Ref<Image> _icon;
    Ref<Button> _button;
    Ref<Widget> _selected, _allyOutline;
    Color _friendColor, _foeColor;
    AssetReference _defaultSprite;

    std::function<void(int)> _action;
    int _index = 0;
};
