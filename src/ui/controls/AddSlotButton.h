#pragma once
#include "engine/canvas/Controls.h"

struct CurrencyData;

/// Stands where one more slot could be, and shows what that would cost.
class AddSlotButton : public Component {
    OBJECT(AddSlotButton, Component)
public:
    Signal<> OnAddSlotTapped;

    void Init(const CurrencyData& currency, int amount);

protected:
    void OnCreated() override;

private:
    Ref<Button> _button;
    Ref<Image> _costIcon;
    Ref<Text> _costAmount;
};
