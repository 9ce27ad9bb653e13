/*
 * Declares a small card that Init fills, and that afterwards hands back the same equipment and
 * character through its getters; before Init the equipment pointer is null.
 */
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

struct Character;
struct EquipmentData;

/// A weapon, with its tier in words.
class WeaponIcon : public Component {
    OBJECT(WeaponIcon, Component)
public:
    void Init(EquipmentData* equipment, Shared<::Character> character);

    EquipmentData* Equipment() const { return _equipment; }
    const Shared<::Character>& Character() const { return _character; }

private:
    Ref<Widget> _iconBackground;
    Ref<Image> _icon;
    Ref<Text> _weaponName;

    EquipmentData* _equipment = nullptr;
    Shared<::Character> _character;
};
