/*
 * A component that Init ties to one currency and that refreshes itself when enabled.
 */
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

struct CurrencyData;

/// How much the player has of one currency.
class CurrencyBar : public Component {
    OBJECT(CurrencyBar, Component)
public:
    void Init(const CurrencyData* itemData);

protected:
    void OnEnabled() override { ShowAmount(); }

private:
    void ShowAmount();

    Ref<Image> _icon;
    Ref<Text> _amount;
    // Null until Init; ShowAmount does nothing till then.
    const CurrencyData* _itemData = nullptr;
};
