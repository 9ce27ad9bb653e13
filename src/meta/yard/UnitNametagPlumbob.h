#pragma once
#include "engine/canvas/Text.h"

class Unit;

/// The name over a unit.
class UnitNametagPlumbob : public Component {
    OBJECT(UnitNametagPlumbob, Component)
public:
    virtual void SetData(const Unit& unit, bool isOwned, bool showLevel, const std::optional<std::string>& overrideLabel);

private:
    Ref<Text> _nameText;
    std::string _levelFormat;  // the type of the style sheet that the level is written in
};
