#pragma once
#include "engine/base/Common.h"
#include "engine/canvas/Controls.h"

struct UnitData;

/// A hero in the developer's roster, with what the account has of him.
class DebugUnitDataListItem : public Component {
    OBJECT(DebugUnitDataListItem, Component)
public:
    Signal<DebugUnitDataListItem*> SlotPressedSignal;

    const UnitData* CurrentUnit() const { return _currenUnit; }
    void SlotUnit(const UnitData* unit);
    /// The veil of one who isn't owned.
    void ShowEnableGroup(bool show) { _enableGroup->SetActive(show); }
    void Highlight(bool on) { _highlightGroup->SetActive(on); }

protected:
    void OnCreated() override;

private:
    Ref<Button> _button;
    Ref<Image> _characterIcon, _classIcon;
    Ref<Object> _enableGroup, _highlightGroup;
    Ref<Text> _characterName, _lvlText, _shardsText, _heartsText;
    Ref<Text> _gearHeadText, _gearBodyText, _gearLegsText, _gearWeaponText, _gearAccessoryText;

    const UnitData* _currenUnit = nullptr;
};
