/*
 * Shows one stat line through animator flags and reports a press by the line's index.
 */
#include "characters/powerstones/ModDetailsWindowStatRow.h"

FIELDS(ModDetailsWindowStatRow, MainStatText, NeturalIcon, UpArrow, DownArrow, NewIcon, MainButton, Animator)

void ModDetailsWindowStatRow::OnCreated() { MainButton->OnClick.AddListener(this, &ModDetailsWindowStatRow::OnButton); }

void ModDetailsWindowStatRow::Init(int statIndex, bool isMax) {
    _statIndex = statIndex;
    _maxed = isMax;
    // The maximum has to be stored before AllowStatSelection runs, here and later, because that
    // method reads it to refuse selection.
    Animator->SetBool("max", isMax);
    AllowStatSelection(false);
}

void ModDetailsWindowStatRow::AllowStatSelection(bool allowStatSelection) {
    Animator->SetBool("button", allowStatSelection && !_maxed);
}

void ModDetailsWindowStatRow::OnButton() {
    SetSelected(true);
    OnStatSelected.Invoke(_statIndex);
}
