/*
 * Keeps an on/off value and shows one of two groups for it. A value set before OnStarted marks the
 * switch as initialized, so the default doesn't overwrite it.
 */
#include "ui/controls/QLVFancyButtonToggle.h"

FIELDS(QLVFancyButtonToggle, _buttonToggle, _onGroup, _offGroup, _defaultValue)

void QLVFancyButtonToggle::OnCreated() {
    _buttonToggle->OnClick.AddListener(this, [this] { SetValue(!_value, false); });
}

void QLVFancyButtonToggle::OnStarted() {
    if (!_initialized)
        SetValue(_defaultValue, false);
}

void QLVFancyButtonToggle::SetValue(bool enable, bool silent) {
    _initialized = true;
    _onGroup->SetActive(enable);
    _offGroup->SetActive(!enable);
    bool changed = _value != enable;
    _value = enable;
    if (changed && !silent)
        OnValueChanged.Invoke(enable);
}
