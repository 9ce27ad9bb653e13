#include "ui/controls/AddSlotButton.h"
#include "model/costs/CurrencyData.h"

FIELDS(AddSlotButton, _button, _costIcon, _costAmount)

void AddSlotButton::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnAddSlotTapped.Invoke(); });
}

void AddSlotButton::Init(const CurrencyData& currency, int amount) {
    _costIcon->SetSprite(currency._iconAsset);
    _costAmount->SetText(std::to_string(amount));
}
