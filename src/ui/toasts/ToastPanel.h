/*
 * Declares a panel that collects news of achievements and plain messages in one queue and turns
 * them into toasts. What arrives is written down as a ToastQueueItem, and the toasts are kept in
 * two lists, the active and the inactive ones. The private methods share these lists, the queue,
 * the patterns and the time of the next check.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class ToastAchievementProgress;
class ToastAchievementReadyToCollect;
class ToastBasic;
// With its underlying type named, the enum can be passed by value here without its definition;
// both must name the same type.
enum class AchievementState : int;
struct Achievement;
struct AchievementData;
struct QuestLineData;

/// Tells of achievements in passing: queues its toasts, and shows a few of one kind at a time. While it is closed they wait.
class ToastPanel : public Panel {
    OBJECT(ToastPanel, Panel)
public:
    /// In the order of their urgency.
    enum class ToastType { None, AchievementReadyToCollect, AchievementProgress, Chat };

    bool ToastsEnabled = true;

    static void ShowGenericToast(std::string message);
    void QueueGenericToast(std::string message);
    /// The newest first.
    const std::vector<Ref<ToastBasic>>& GetActiveToasts() const { return _activeToasts; }
    void Init() override;

    /// A developer's command.
    static void DebugTest();

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    struct ToastQueueItem {
        ToastType Type = ToastType::None;
        // The leading :: reaches the type, since the member takes over its name inside the struct.
        // An item doesn't own the records it points to, so they must outlive it.
        const ::AchievementData* AchievementData = nullptr;
        const QuestLineData* MainQuest = nullptr;
        std::string Message;
    };

    static bool IsOver(const ToastQueueItem& item);
    std::optional<ToastQueueItem> ItemFor(ToastType type, const Achievement& current) const;
    void OnAchievementProgressUpated(const std::vector<int>& oldProgress, const Achievement& current);
    void OnAchievementStateChanged(AchievementState oldState, const Achievement& current);
    void EndHidden(const Achievement& changed);
    void Queue(ToastQueueItem item);
    std::optional<Rect> Room() const;
    void GoWhereThereIsRoom();
    bool MustWait() const;
    bool HasRoomFor(const ToastBasic& toast, int index) const;
    void HoldThoseWithoutRoom();
    void StackUp();
    void CheckQueueSoon();
    bool ProcessQueue();
    bool Show(const ToastQueueItem& item);
    // The pattern decides Toast, so the caller gets the toast's own type though both lists hold
    // ToastBasic.
    template <class Toast> Toast* TakeToast(const TemplateOf<Toast>& pattern);
    void OnToastComplete(ToastBasic* toast);

    TemplateOf<ToastAchievementReadyToCollect> _toastAchievementReadyToCollect;
    TemplateOf<ToastAchievementProgress> _toastAchievementProgress;
    TemplateOf<ToastBasic> _genericMessageToast;
    float _processToastQueueCheckDelaySeconds = 0.7f;

    std::vector<ToastQueueItem> _toastQueue;
    std::optional<float> _checkQueueTime;
    std::vector<Ref<ToastBasic>> _activeToasts, _inactiveToasts;
};
