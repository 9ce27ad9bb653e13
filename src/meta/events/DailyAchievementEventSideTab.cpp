/*
 * Runs one day's tab: Setup fixes its day, lock and timer, a toggle that turns on is passed to
 * OnSelected with the tab itself, and the panel adds counts and badge afterwards.
 */
#include "meta/events/DailyAchievementEventSideTab.h"
#include "ui/controls/QLVToggle.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(DailyAchievementEventSideTab, _mainButton, _dayText, _lockGroup, _progressNumbers, _progressNumbersObject, _timerGroup,
       _timerText, _badge)

void DailyAchievementEventSideTab::OnCreated() {
    _mainButton->OnValueChanged.AddListener(this, &DailyAchievementEventSideTab::OnToggleChanged);
}

void DailyAchievementEventSideTab::Setup(int day, bool isLocked, bool needsTimer) {
    _day = day;
    _locked = isLocked;
    // Setup runs again on reused tabs, so the old listeners go first; otherwise each redraw would
    // add one more call per choice.
    OnSelected = {};
    _timerGroup->SetActive(needsTimer);
    _lockGroup->SetActive(isLocked);
    _progressNumbersObject->SetActive(!isLocked);
    _dayText->SetText(Format("Day {0}", day));
    // Fills the timer at once, so it doesn't show an old text until the next frame.
    OnFrame();
}

void DailyAchievementEventSideTab::OnFrame() {
    if (_timerGroup->ActiveSelf())
        _timerText->SetText(UIUtility::FormatTimeLeftToday());
}

void DailyAchievementEventSideTab::OnToggleChanged(bool isOn) {
    if (isOn)
        OnSelected.Invoke(this);
}

bool DailyAchievementEventSideTab::IsSelected() const { return _mainButton->IsOn(); }

void DailyAchievementEventSideTab::SetSelected() { _mainButton->SetIsOn(true); }

void DailyAchievementEventSideTab::SetProgressNumbers(int current, int total) {
    if (!_locked)
        _progressNumbers->SetText(Format("{0}/{1}", current, total));
}

void DailyAchievementEventSideTab::SetBadge(bool isOn) { IfThere::Show(_badge, isOn); }
