/*
 * Declares a row that keeps the cost and the panel given to Initialize, which must run before its
 * button can buy anything.
 */
#pragma once
#include "engine/canvas/Widget.h"
#include "model/costs/CostData.h"

class ExpeditionPanel;
class QLVPurchaseButton;

/// Sells the next slot for expeditions.
class ExpeditionAddSlotListItem : public Component {
    OBJECT(ExpeditionAddSlotListItem, Component)
public:
    void Initialize(const CostData& cost, ExpeditionPanel* panel);

private:
    void OnPurchaseButton();
    void AddSlot();

    Ref<QLVPurchaseButton> _button;

    ExpeditionPanel* _panel = nullptr;
    CostData _cost;
};
