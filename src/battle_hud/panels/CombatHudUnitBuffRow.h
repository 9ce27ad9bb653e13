#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

class Buff;

/// One buff of a unit: what it does, who gave it, and how long it lasts.
class CombatHudUnitBuffRow : public Component {
    OBJECT(CombatHudUnitBuffRow, Component)
public:
    void Init(const Buff& buff);

private:
    Ref<Image> _icon;
    AssetReference _defaultIcon;
    Ref<Text> _duration, _name, _description, _casterText;
};
