/*
 * Fills one row of the meter with a name, an icon, an amount and two bars, tinted by class
 * category. The overload that takes a unit looks these up and passes them to the other, which
 * writes the widgets.
 */
#include "battle_hud/panels/RaidTrackerUnitInfoComponent.h"
#include "combat/units/Unit.h"
#include "model/characters/CharacterClassData.h"

FIELDS(RaidTrackerUnitInfoComponent, _defaultIcon, _icon, _name, _value, _frontSlider, _backSlider, _coloredFront, _coloredBack,
       _frontColors, _backColors)

void RaidTrackerUnitInfoComponent::SetInfo(const Unit* unit, int value, float frontSlider, float backSlider) {
    // The row keeps what it showed before.
    if (!unit)
        return Log::Error("null unit in RaidTrackerUnitInfoComponent");
    const CharacterClassData* kind = unit->CharacterClassData;
    SetInfo(unit->Owner().Name(), kind && !kind->_iconAsset.Path.empty() ? kind->_iconAsset : _defaultIcon,
            kind ? kind->_categoryType : ClassCategoryType::Any, value, frontSlider, backSlider);
}

void RaidTrackerUnitInfoComponent::SetInfo(const std::string& name, const AssetReference& icon, ClassCategoryType type, int value,
                                           float frontSlider, float backSlider) {
    _name->SetText(name);
    _icon->SetSprite(icon);
    // A category outside _frontColors takes colour 0, as 6 does among four colours. The same index
    // reads _backColors, which therefore has to be as long.
    const size_t color = size_t(type) < _frontColors.size() ? size_t(type) : 0;
    for (const Ref<Widget>& front : _coloredFront)
        front->SetColor(_frontColors.at(color));
    for (const Ref<Widget>& back : _coloredBack)
        back->SetColor(_backColors.at(color));
    _value->SetText(NumberText(value, "N0"));
    _frontSlider->SetValue(frontSlider);
    _backSlider->SetValue(backSlider);
}
