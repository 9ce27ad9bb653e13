/*
 * Draws one step of a bundle chain, with the current step set apart by its marker and text colour.
 */
#include "store/shop/StoreCardStepupElement.h"
#include "model/store/StoreEntryData.h"
#include "ui/UIUtility.h"

FIELDS(StoreCardStepupElement, _selectedState, _titleText, _decriptionText, _stepArrow, _selectedTextColor, _unselectedTextColor)

void StoreCardStepupElement::Initialize(const StoreEntryData& data, bool isSelected, int index) {
    _selectedState->SetActive(isSelected);
    // The arrow leads in from the step before, so index 0, shown as "Step 1", has none.
    _stepArrow->SetActive(index > 0);
    _titleText->SetInk(UIUtility::InkOf(isSelected ? _selectedTextColor : _unselectedTextColor));
    _titleText->SetText(Format("Step {0}", index + 1));
    _decriptionText->SetText(data._bannerText);
}
