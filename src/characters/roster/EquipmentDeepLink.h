#pragma once
#include "engine/canvas/Controls.h"
#include "model/characters/EquipmentSlotType.h"

class EquipmentDeepLinkHeader;
struct Character;
struct EquipmentData;

/// All that a hero could wear in one slot, from what he wears upwards.
class EquipmentDeepLink : public Component {
    OBJECT(EquipmentDeepLink, Component)
public:
    Signal<> OnEpuipmentDeepLinkClosed;

    /// For an empty slot the list begins at the lowest tier.
    void Init(Shared<Character> character, EquipmentSlotType slotType, EquipmentData* currentEquipment, Action onClose);
    void Close();
    EquipmentData* Equipment() const { return _currentEquipment; }

protected:
    void OnCreated() override;

private:
    void OnEquipmentUpdated();
    void OnCurrencyUpdated();
    std::vector<EquipmentData*> ValidPieces() const;
    void ShowPieces();
    void Display();

    Ref<Button> _closeButton;
    Ref<Scroll> _scrollRect;
    std::vector<Ref<EquipmentDeepLinkHeader>> _listItems;

    Shared<Character> _character;
    EquipmentSlotType _slotType = EquipmentSlotType::Head;
    EquipmentData* _currentEquipment = nullptr;
    Action _onClose;
};
