/*
 * One kind of row serves two lists: the Setup that ran last decides whether UnitData or PetData
 * returns a record, and the other returns null.
 */
#pragma once
#include "engine/canvas/Controls.h"

struct PetData;
struct UnitData;

/// A hero or pet who may be chosen to stay at home.
class SettingsGuildHallCharacterListItem : public Component {
    OBJECT(SettingsGuildHallCharacterListItem, Component)
public:
    Signal<SettingsGuildHallCharacterListItem*, bool> OnValueChanged;

    // The leading colons are needed, since the getters below have the same names as the types.
    void Setup(const ::UnitData* unit);
    void Setup(const ::PetData* pet);
    const ::UnitData* UnitData() const { return _unit; }
    const ::PetData* PetData() const { return _pet; }

    bool IsOn() const { return _toggle->IsOn(); }
    void SetIsOn(bool on) { _toggle->SetIsOn(on); }

protected:
    void OnCreated() override;

private:
    Ref<Toggle> _toggle;
    Ref<Image> _portrait;

    // Borrowed from the caller of Setup, so the records must outlive their use here.
    const ::UnitData* _unit = nullptr;
    const ::PetData* _pet = nullptr;
};
