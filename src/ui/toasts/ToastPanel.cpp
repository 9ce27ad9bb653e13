/*
 * Turns changes of achievements and plain messages into toasts, one at a time. The account's
 * signals lead through ItemFor, which drops what the player shouldn't see, to Queue, and OnFrame
 * calls ProcessQueue when the check time has come. That picks the most urgent item, and Show fills
 * a toast which TakeToast reuses or creates. Active toasts are kept newest first, so a toast's
 * index in the list is its place in the stack. When one ends, it goes to the inactive list, the
 * rest close up and the queue is looked at again.
 */
#include "ui/toasts/ToastPanel.h"
#include "account/PlayerAccount.h"
#include "assets/CanvasUtility.h"
#include "engine/base/DateText.h"
#include "engine/base/MemberName.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "ui/goals/AchievementProgress.h"
#include "ui/toasts/ToastAchievement.h"
#include "ui/toasts/ToastPause.h"
#include "ui/toasts/ToastPlace.h"
#include "ui/UIManager.h"

FIELDS(ToastPanel, _toastAchievementReadyToCollect, _toastAchievementProgress, _genericMessageToast,
       _processToastQueueCheckDelaySeconds)
DEBUG_MEMBER(ToastPanel::DebugTest, DebugKeyPressAttribute{Key::Alpha4})

static int Sum(const std::vector<int>& progress) {
    int sum = 0;
    // Progress is stored per goal. The sum stops at the limit of int instead of wrapping round to
    // a negative number, which would upset the comparison with thresholds.
    for (int ofGoal : progress)
        AddSaturating(sum, ofGoal);
    return sum;
}

static bool Holds(const AchievementDataList& achievements, const AchievementData& achievement) {
    return std::ranges::count(achievements.list, achievement._guid, &AchievementDataReference::_guid) > 0;
}

static std::string NameOf(const AchievementData& achievement) {
    if (achievement._category == AchievementCategory::MainQuest)
        return achievement._description;
    // The achievement doesn't name its unit, so the units are searched for the one that lists it.
    // If none does, the title stands alone.
    if (achievement._category == AchievementCategory::Recruit)
        for (const UnitData* unit : AllRecords<UnitData>())
            if (Holds(unit->_heartAchievements, achievement))
                return unit->_name + " - " + achievement._title;
    return achievement._title;
}

static std::string CategoryOf(const AchievementData& achievement) {
    std::string ofEvent = "Event";
    switch (achievement._category) {
    case AchievementCategory::Recruit: return "Loyalty Heart";
    case AchievementCategory::MainQuest: return "Main Quest";
    case AchievementCategory::DailyEvent:
    case AchievementCategory::Event:
        // Stays plain "Event" if no running event lists the achievement; if several do, the last
        // one gives the name.
        for (const auto& running : PlayerAccount().EventInfo->ActiveEvents)
            if (auto* event = Records().Get<ScheduledEventData>(running->EventId, true);
                event && Holds(event->_achievements, achievement))
                ofEvent = "Event - " + event->_name;
        return ofEvent;
    default: return MemberName(achievement._category);
    }
}

void ToastPanel::Init() {
    Panel::Init();
    _accountManager->OnAchievementProgressUpdated.AddListener(this, &ToastPanel::OnAchievementProgressUpated);
    _accountManager->OnAchievementStateChanged.AddListener(this, &ToastPanel::OnAchievementStateChanged);
}

void ToastPanel::OnOpen() {
    Panel::OnOpen();
    CheckQueueSoon();
}

void ToastPanel::ShowGenericToast(std::string message) {
    // Goes through the UIManager, so that callers need no panel of their own and the message finds
    // it opened.
    ServiceLocator::Get<UIManager>()->Open<ToastPanel>()->QueueGenericToast(std::move(message));
}

void ToastPanel::QueueGenericToast(std::string message) { Queue({.Type = ToastType::Chat, .Message = std::move(message)}); }

void ToastPanel::DebugTest() { ShowGenericToast("The time is now " + LocalDateText(Clock::Now(), "MM/dd/yyyy HH:mm:ss")); }

/// Nothing for an achievement of which the player isn't told.
std::optional<ToastPanel::ToastQueueItem> ToastPanel::ItemFor(ToastType type, const Achievement& current) const {
    const UserAccount& account = PlayerAccount();
    const auto* data = Records().Get<AchievementData>(current.AchievementId, true);
    if (!data || data->_toastType == AchievmentToastDisplayType::DontShow ||
        !AchievementUtility::ShouldDisplayAchievement(data, account))
        return {};
    if (const ScheduledEventData* event = AchievementUtility::GetEventForAchievement(data);
        event && !ScheduledEventUtility::IsEventAchievementUnlocked(account, event, data))
        return {};
    const bool isMainQuest = data->_category == AchievementCategory::MainQuest;
    if (!_accountManager->IsFeatureUnlocked(Records().Get<FeatureUnlockGlobalsData>()->_achievements) ||
        (isMainQuest && !AchievementUtility::IsInActiveMainQuestLine(account, data)))
        return {};
    // The chapter is taken now, while the achievement is known to be in the active quest line, and
    // travels with the item until it is shown.
    return ToastQueueItem{type, data, isMainQuest ? AchievementUtility::GetActiveMainQuestLine(account) : nullptr};
}

/// It may have waited for long.
bool ToastPanel::IsOver(const ToastQueueItem& item) {
    if (!item.AchievementData)
        return false;
    const AchievementState state = AchievementUtility::StateOf(PlayerAccount(), item.AchievementData->_guid);
    // A reward collected in the meantime needs no notice.
    if (item.Type == ToastType::AchievementReadyToCollect)
        return state != AchievementState::ReadyToCollect;
    // Also drops progress that has gone back to 0, as after a reset, since there is nothing to
    // report.
    return state != AchievementState::InProgress || AchievementProgress(*item.AchievementData).Progress == 0;
}

void ToastPanel::OnAchievementProgressUpated(const std::vector<int>& oldProgress, const Achievement& current) {
    // Comes before the new item is queued, and even if ItemFor then refuses it, since the hidden
    // toast is out of date either way.
    EndHidden(current);
    const std::optional<ToastQueueItem> item = ItemFor(ToastType::AchievementProgress, current);
    if (!item)
        return;
    // True just for the step that reaches the threshold: with 5, a change from 4 to 5 passes, one
    // from 5 to 6 doesn't. A jump from 4 to 12 over both 5 and 10 still queues one toast.
    auto isPassed = [&](int threshold) { return Sum(oldProgress) < threshold && threshold <= Sum(current.Progress); };
    if (item->AchievementData->_toastType != AchievmentToastDisplayType::ShowOnCompleteAndSpecifiedProgress ||
        std::ranges::any_of(item->AchievementData->_toastAtProgressThresholds, isPassed))
        Queue(*item);
}

void ToastPanel::OnAchievementStateChanged(AchievementState, const Achievement& current) {
    EndHidden(current);
    if (current.State != AchievementState::ReadyToCollect)
        return;
    if (const auto item = ItemFor(ToastType::AchievementReadyToCollect, current))
        Queue(*item);
}

/// It would come back with what was true before.
void ToastPanel::EndHidden(const Achievement& changed) {
    // Walks over a copy, because OnToastComplete removes the toast from _activeToasts during the
    // loop.
    for (const Ref<ToastBasic>& toast : std::vector(_activeToasts))
        if (auto* shown = toast->Owner().Get<ToastAchievement>();
            shown && shown->Achievement->_guid == changed.AchievementId && !toast->Owner().Get<Widget>()->Visible())
            OnToastComplete(shown);
}

/// Of one achievement, one of a kind waits at a time.
void ToastPanel::Queue(ToastQueueItem item) {
    auto isSame = [&](const ToastQueueItem& waiting) {
        // Plain messages have no achievement and so never count as the same; two equal texts are
        // both shown.
        return item.AchievementData && waiting.AchievementData == item.AchievementData && waiting.Type == item.Type;
    };
    // Dropping the newer item loses nothing, as Show reads the progress afresh.
    if (std::ranges::none_of(_toastQueue, isSame))
        _toastQueue.push_back(std::move(item));
    CheckQueueSoon();
}

void ToastPanel::CheckQueueSoon() {
    // A check that is already due keeps its time, so a burst of new items can't cut short the
    // pause between toasts.
    if (!_checkQueueTime)
        _checkQueueTime = Time::Now();
}

/// Nothing where there is only their own place.
std::optional<Rect> ToastPanel::Room() const {
    const ToastPlace* place = ToastPlace::NewestOn(_uiManager->TopScreen());
    return place ? std::optional(place->Owner().Get<Widget>()->Place()) : std::nullopt;
}

/// Over a screen or a box, their own place covers what one reads there.
bool ToastPanel::MustWait() const { return ToastHold::IsAny() || (_uiManager->TopScreen() && !Room()); }

/// Its lower left corner is where toasts rise from.
void ToastPanel::GoWhereThereIsRoom() {
    auto* widget = Owner().Get<Widget>();
    const std::optional<Rect> room = Room();
    if (!room)
        return widget->SetOffset({0, 0});
    const Rect own = widget->Place();
    // Adds the gap between the two lower left corners to the present offset: with the room's X at
    // 40 and the panel's at 10, it moves by 30. Once the corners meet the gap is 0, so calling
    // this on every frame is harmless.
    if (room->Height > 0)
        widget->SetOffset(widget->Offset() + Vec2(room->X - own.X, room->Y + room->Height - own.Y - own.Height));
}

bool ToastPanel::HasRoomFor(const ToastBasic& toast, int index) const {
    const std::optional<Rect> room = Room();
    // The newest toast is let in however low the room is, or nothing would ever show. With a room
    // 250 high and tops at 180 and 280, the second toast has to wait.
    return index == 0 || (index < toast.MaxCount() && (!room || toast.TopAt(index) <= room->Height));
}

/// A toast that is already there comes back with the time that it had left.
void ToastPanel::HoldThoseWithoutRoom() {
    const bool mustWait = MustWait();
    // The index isn't advanced while mustWait is true, which doesn't matter, as all toasts are
    // held then.
    for (int index = 0; const Ref<ToastBasic>& toast : _activeToasts)
        toast->Hold(mustWait || !HasRoomFor(*toast, index++));
}

void ToastPanel::OnFrame() {
    GoWhereThereIsRoom();
    HoldThoseWithoutRoom();
    // Put off again on each blocked frame, so the full delay runs from the last of them: with a
    // delay of 0.5, a block that ends at 10 allows the check at about 10.5.
    if (_checkQueueTime && (!ToastsEnabled || MustWait()))
        _checkQueueTime = Time::Now() + _processToastQueueCheckDelaySeconds;  // what comes next may be worth a look, too
    // Without a new toast the timer stops. Queue, OnOpen or OnToastComplete starts it again.
    if (_checkQueueTime && Time::Now() >= *_checkQueueTime)
        _checkQueueTime = ProcessQueue() ? std::optional(Time::Now() + _processToastQueueCheckDelaySeconds) : std::nullopt;
}

/// Nothing while toasts of another kind are on the screen, or too many of this one.
template <class Toast> Toast* ToastPanel::TakeToast(const TemplateOf<Toast>& pattern) {
    // Asks for the exact class, as every toast here derives from ToastBasic. The static_cast at
    // the end relies on this.
    auto isOfKind = [](const Ref<ToastBasic>& toast) { return &toast->ClassOf() == &Toast::_classTable; };
    // Looking at the front one is enough, since this test keeps all active toasts of one kind. The
    // size is the index that the oldest would move to: with a maximum of 3 and three active, index
    // 3 is refused.
    if (!_activeToasts.empty() &&
        (!isOfKind(_activeToasts.front()) || !HasRoomFor(*_activeToasts.front(), int(_activeToasts.size()))))
        return nullptr;
    auto free = std::ranges::find_if(_inactiveToasts, isOfKind);
    // Holds its own reference, because the erase below makes the iterator invalid.
    const Ref<ToastBasic> toast = free == _inactiveToasts.end() ? Ref<ToastBasic>(pattern.Instantiate(&Owner())) : *free;
    std::erase(_inactiveToasts, toast);
    toast->SetActive(true);
    CanvasUtility::LetTouchesThrough(toast->Owner());
    toast->OnPlayComplete.AddListener(this, &ToastPanel::OnToastComplete);
    _activeToasts.insert(_activeToasts.begin(), toast);
    return static_cast<Toast*>(toast.Get());
}

/// Whether a toast came of it.
bool ToastPanel::ProcessQueue() {
    std::erase_if(_toastQueue, IsOver);
    // Items stay queued while the panel isn't open; OnOpen asks for the next check.
    if (_toastQueue.empty() || State() != PanelState::Open)
        return false;
    // The smallest tuple wins: first the order of ToastType, then the priority number, then the
    // share, negated so that 0.9 goes before 0.5. On a full tie the one that waited longer is
    // taken.
    const auto next = std::ranges::min_element(_toastQueue, {}, [](const ToastQueueItem& item) {
        const int priority = item.AchievementData ? AchievementUtility::GetAchievementDataToastPriority(item.AchievementData) : 0;
        const float share = item.Type == ToastType::AchievementProgress ? AchievementProgress(*item.AchievementData).Share() : 0;
        return std::tuple(item.Type, priority, -share);
    });
    // The item stays in the queue and gets another try when a toast completes.
    if (!Show(*next))
        return false;
    // The iterator has to be still valid here, so Show must not change _toastQueue.
    _toastQueue.erase(next);
    StackUp();
    return true;
}

void ToastPanel::StackUp() {
    for (int index = 0; const Ref<ToastBasic>& toast : _activeToasts)
        toast->AnimateUp(index++);
}

bool ToastPanel::Show(const ToastQueueItem& item) {
    if (item.Type == ToastType::Chat) {
        ToastBasic* toast = TakeToast(_genericMessageToast);
        if (toast)
            toast->Setup(item.Message);
        return toast;
    }
    const AchievementData& data = *item.AchievementData;
    // Read at the time of showing, so a toast that waited tells the present progress.
    const AchievementProgress now(data);
    ToastAchievement* shown = nullptr;
    if (item.Type == ToastType::AchievementReadyToCollect) {
        // The condition also stores the toast in `shown`, which stays null if TakeToast had no
        // room.
        if (auto* toast = TakeToast(_toastAchievementReadyToCollect); (shown = toast))
            toast->Setup(NameOf(data), CategoryOf(data));
    } else if (auto* toast = TakeToast(_toastAchievementProgress); (shown = toast))
        toast->Setup(NameOf(data), CategoryOf(data), now.Progress, now.Target);
    if (!shown)
        return false;
    // Has to be set for each achievement toast, since EndHidden reads its id without a null check.
    shown->Achievement = &data;
    shown->SetAchievementType(data._category, item.MainQuest);
    return true;
}

void ToastPanel::OnToastComplete(ToastBasic* toast) {
    std::erase(_activeToasts, Ref(toast));
    // Kept for TakeToast to use again instead of making a new one.
    _inactiveToasts.emplace_back(toast);
    toast->SetActive(false);
    StackUp();  // one that was held for want of room may be the newest now
    CheckQueueSoon();
}
