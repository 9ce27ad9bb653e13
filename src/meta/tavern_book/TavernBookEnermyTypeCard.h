#pragma once
#include "engine/canvas/Controls.h"
#include "model/units/BestiaryTypes.h"

/// A kind of enemy, as the bestiary lists them.
class TavernBookEnermyTypeCard : public Component {
    OBJECT(TavernBookEnermyTypeCard, Component)
public:
    Signal<BestiaryTypes> OnPressed;

    void InitEnemyTypeButton(BestiaryTypes type, const std::string& typeName);
    void SetSelected(bool selected) { _selection->SetActive(selected); }
    BestiaryTypes EnemyType() const { return _enemyType; }

protected:
    void OnCreated() override;

private:
    std::vector<Ref<Text>> _title;  // the second shows while it is selected
    Ref<Button> _button;
    Ref<Object> _selection;
    BestiaryTypes _enemyType = BestiaryTypes::None;
};
