/*
 * Declares the tab for one day, which tells its owner through OnSelected when it is turned on and
 * remembers its day number and lock for later queries.
 */
#pragma once
#include "engine/canvas/Controls.h"

class QLVToggle;

/// One day of an event's quests.
class DailyAchievementEventSideTab : public Component {
    OBJECT(DailyAchievementEventSideTab, Component)
public:
    // Setup empties this, so listeners must be added after it, not before.
    Signal<DailyAchievementEventSideTab*> OnSelected;

    /// `needsTimer`: the next day to open.
    void Setup(int day, bool isLocked, bool needsTimer);
    void SetSelected();
    void SetProgressNumbers(int current, int total);
    void SetBadge(bool isOn);
    bool IsSelected() const;
    bool IsLocked() const { return _locked; }
    int DayNumber() const { return _day; }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnToggleChanged(bool isOn);

    Ref<QLVToggle> _mainButton;
    Ref<Text> _dayText, _progressNumbers, _timerText;
    Ref<Object> _lockGroup, _progressNumbersObject, _timerGroup;
    Optional<Object> _badge;

    // 0 until Setup; the panel numbers its days from 1.
    int _day = 0;
    bool _locked = false;
};
