#pragma once
#include "engine/canvas/Controls.h"

class Unit;
enum class ClassCategoryType : int;

/// One hero's row in the meter, in the colours of his kind of class.
class RaidTrackerUnitInfoComponent : public Component {
    OBJECT(RaidTrackerUnitInfoComponent, Component)
public:
    /// Both bars go from 0 to 1.
    void SetInfo(const Unit* unit, int value, float frontSlider, float backSlider);
    void SetInfo(const std::string& name, const AssetReference& icon, ClassCategoryType type, int value, float frontSlider,
                 float backSlider);

private:
    AssetReference _defaultIcon;
    Ref<Image> _icon;
    Ref<Text> _name, _value;
    Ref<Slider> _frontSlider, _backSlider;
    std::vector<Ref<Widget>> _coloredFront, _coloredBack;
    std::vector<Color> _frontColors, _backColors;  // by ClassCategoryType
};
