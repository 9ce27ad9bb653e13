/*
 * A button that remembers an enemy with his kind and sends both through OnPressed, leaving it to
 * the listener what a press opens.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "model/units/BestiaryTypes.h"

struct UnitData;

/// An enemy, dark until he was beaten somewhere.
class TavernBookEnemyButton : public Component {
    OBJECT(TavernBookEnemyButton, Component)
public:
    Signal<const UnitData*, BestiaryTypes> OnPressed;

    void InitEnemyButton(const UnitData* enemy, BestiaryTypes type, bool isLocked);

protected:
    void OnCreated() override;

private:
    Ref<Text> _title;
    Ref<Button> _button;
    Ref<Image> _portrait;
    Color _lockedColor;

    // Null until InitEnemyButton has run, which therefore must come before any click.
    const UnitData* _enemy = nullptr;
    BestiaryTypes _type = BestiaryTypes::None;
};
