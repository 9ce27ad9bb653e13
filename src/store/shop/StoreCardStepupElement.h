#pragma once
#include "engine/canvas/Controls.h"

struct StoreEntryData;

/// One step of a chain of bundles in which each unlocks the next.
class StoreCardStepupElement : public Component {
    OBJECT(StoreCardStepupElement, Component)
public:
    void Initialize(const StoreEntryData& data, bool isSelected, int index);

private:
    Ref<Object> _selectedState, _stepArrow;
    Ref<Text> _titleText, _decriptionText;
    std::string _selectedTextColor, _unselectedTextColor;  // as the style sheet writes them
};
