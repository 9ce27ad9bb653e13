/*
 * Keeps suspended coroutines in linked lists and resumes them from the frame loop. The Wait of a
 * suspended task hangs in the list of what it waits for; once that is over, it moves to a local
 * list and its task is resumed. Tasks that await one another form a chain: the stop flag is read
 * at its root, the current wait is found at its end. Lists and promises have no lock and belong to
 * the main thread. Only posted actions and the worker queue are guarded, and OnWorker's results
 * come back as posted actions.
 */
#include "engine/base/Task.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

// Shared by the Routine handles and the promise, so either side may go first: the promise clears
// `root` when it is destroyed, and `stopped` stays readable without a handle.
struct RoutineState {
    TaskPromise* root = nullptr;
    bool stopped = false;
};

struct TaskRunner {
    static inline TaskPromise* First = nullptr;
    static inline int Count = 0;
    static inline bool Cancelling = false;
    static inline WaitList Due, Frames, FrameEnds, Times, Conditions;

    static void Resume(Wait& wait) {
        // A wait whose list was destroyed hangs in none, but it can still be cancelled.
        if (wait._list)
            wait._list->Remove(wait);
        // Cleared before resuming: the task may begin another wait at once, or destroy the frame
        // in which this one lies.
        wait._promise->_wait = nullptr;
        wait._task.resume();
    }
    static void ResumeAll(WaitList& list) {
        // Reads the head anew each time, because a resumed task may cancel others that still hang
        // here.
        while (list._first)
            Resume(*list._first);
    }
    static void Cancel(Wait& wait) {
        wait._cancelled = true;
        Resume(wait);
    }
    static void CancelAll() {
        Cancelling = true;
        // A cancelled task may destroy other promises, the next one included, so the walk starts
        // over from First after each. It ends when a whole pass meets no waiting task.
        for (TaskPromise* promise = First; promise;)
            if (promise->_wait) {
                Cancel(*promise->_wait);
                promise = First;
            } else
                promise = promise->_after;
        Cancelling = false;
    }
    /// Takes the waits that are over out of their lists first: those that begin meanwhile belong to the next frame.
    static void RunDue() {
        WaitList now;
        Due.MoveTo(now);
        Frames.MoveTo(now);
        for (Wait *wait = Times._first, *next; wait; wait = next) {
            // Read before Move, which overwrites `_after`.
            next = wait->_after;
            auto* time = static_cast<TimeWait*>(wait);
            if (time->_until <= (time->_scaled ? double(Time::Now()) : Time::Unscaled()))
                Move(*wait, now);
        }
        // Conditions are asked before the tasks of this frame go on, so what those tasks change
        // counts from the next frame.
        for (Wait *wait = Conditions._first, *next; wait; wait = next) {
            next = wait->_after;
            if (static_cast<ConditionWait*>(wait)->IsOver())
                Move(*wait, now);
        }
        ResumeAll(now);
    }
    static void Move(Wait& wait, WaitList& to) {
        wait._list->Remove(wait);
        to.Append(wait);
    }
};

void Wait::Begin(std::coroutine_handle<> task, TaskPromise& promise, WaitList& list) {
    _task = task;
    _promise = &promise;
    promise._wait = this;
    // A task that is already stopped doesn't wait for its list: it goes to Due with the flag set,
    // and End() throws when it is resumed.
    _cancelled = TaskRunner::Cancelling || promise.IsStopped();
    (_cancelled ? TaskRunner::Due : list).Append(*this);
}

void WaitList::Append(Wait& wait) {
    wait._list = this;
    wait._before = _last;
    wait._after = nullptr;
    (_last ? _last->_after : _first) = &wait;
    _last = &wait;
}

// The wait must hang in this very list. Its own links stay as they were until the next Append.
void WaitList::Remove(Wait& wait) {
    (wait._before ? wait._before->_after : _first) = wait._after;
    (wait._after ? wait._after->_before : _last) = wait._before;
    wait._list = nullptr;
}

void WaitList::MoveTo(WaitList& other) {
    while (_first)
        TaskRunner::Move(*_first, other);
}

WaitList::~WaitList() {
    while (_first)  // a task that nobody can wake any more stands still for good
        Remove(*_first);
}

TaskPromise::TaskPromise() {
    _after = TaskRunner::First;
    if (_after)
        _after->_before = this;
    TaskRunner::First = this;
    TaskRunner::Count++;
}

TaskPromise::~TaskPromise() {
    (_before ? _before->_after : TaskRunner::First) = _after;
    if (_after)
        _after->_before = _before;
    TaskRunner::Count--;
    if (_routine)
        _routine->root = nullptr;
    if (Referable* owner = _owner.Readable())
        owner->RunningTasks--;
}

void TaskPromise::Keep(Referable& owner) {
    owner.RunningTasks++;
    _owner.Set(&owner);
}

// Only the outermost task is asked, so stopping a routine also stops whatever it awaits.
bool TaskPromise::IsStopped() const {
    const TaskPromise* promise = this;
    while (promise->_parent)
        promise = promise->_parent;
    return promise->_routine && promise->_routine->stopped;
}

TaskPromise& TaskPromise::Last() {
    TaskPromise* promise = this;
    while (promise->_child)
        promise = promise->_child;
    return *promise;
}

// Runs at the final suspension. An awaited task hands control straight to its parent, whose Task
// object still owns the frame. One that was let go logs its error and destroys itself. Otherwise
// the frame stays until its Task object is awaited or dropped.
std::coroutine_handle<> TaskPromise::Finished() noexcept {
    if (_parent) {
        _parent->_child = nullptr;
        return _continuation;
    }
    if (_onItsOwn) {
        LogError();
        // This promise goes with the frame, so no member may be touched afterwards.
        _self.destroy();
    }
    return std::noop_coroutine();
}

// Rethrows the error to tell its kind: a cancelled task ends silently, anything else is logged. An
// error already taken by the awaiting task is gone from `_error` and isn't logged twice.
void TaskPromise::LogError() const {
    if (!_error)
        return;
    try {
        std::rethrow_exception(_error);
    } catch (const TaskCancelled&) {
    } catch (...) {
        Referable* owner = _owner.Readable();
        std::string path = owner ? owner->Path() : std::string();
        Log::Unhandled("task" + (path.empty() ? path : " of " + path));
    }
}

void TaskBase::JoinTo(std::coroutine_handle<> waiting, TaskPromise& parent) {
    _promise->_continuation = waiting;
    _promise->_parent = &parent;
    parent._child = _promise;
    // The child started before it had a parent, so its first wait could not see that the parent's
    // routine was stopped. That is made up for here.
    if (Wait* wait = _promise->Last()._wait; wait && parent.IsStopped()) {
        wait->_cancelled = true;
        TaskRunner::Move(*wait, TaskRunner::Due);
    }
}

// Gives up ownership: a finished frame is destroyed now, a running one destroys itself in
// Finished.
void TaskBase::LetGo() {
    TaskPromise* promise = std::exchange(_promise, nullptr);
    if (!promise)
        return;
    if (promise->_self.done()) {
        promise->LogError();
        promise->_self.destroy();
    } else
        promise->_onItsOwn = true;
}

Routine::Routine(TaskBase task) {
    // A task that finished without waiting gets no state, so IsRunning is false from the start.
    if (task._promise && !task._promise->_self.done()) {
        _state = std::make_shared<RoutineState>(task._promise);
        task._promise->_routine = _state;
    }
    task.LetGo();
}

bool Routine::IsRunning() const { return _state && _state->root; }

void Routine::Stop() {
    if (!IsRunning() || _state->stopped)
        return;
    auto state = _state;  // the routine may own this handle
    // Set before cancelling, so that a task that catches TaskCancelled and waits again is
    // cancelled there too.
    state->stopped = true;
    if (Wait* wait = state->root->Last()._wait)
        TaskRunner::Cancel(*wait);
}

// Stores a moment, not a duration: 2 seconds begun at 10 are over in the first frame whose clock
// shows 12 or more.
TimeWait::TimeWait(double seconds, bool scaled)
    : _until((scaled ? double(Time::Now()) : Time::Unscaled()) + seconds)
    , _scaled(scaled) {}
WaitList& TimeWait::List() { return TaskRunner::Times; }
WaitList& ConditionWait::List() { return TaskRunner::Conditions; }
// A condition that throws counts as over, so that its task resumes and gets the error.
bool ConditionWait::IsOver() {
    try {
        return _condition();
    } catch (const std::exception&) {
        _error = std::current_exception();
        return true;
    }
}
FrameWait NextFrame() { return FrameWait(TaskRunner::Frames); }
FrameWait EndOfFrame() { return FrameWait(TaskRunner::FrameEnds); }
// With a count of 0 or less it finishes at once, without a wait.
Task<> WaitForFrames(int frameCount) {
    for (int i = 0; i < frameCount; i++)
        co_await NextFrame();
}

namespace MainThread {

static std::mutex PostLock;
static std::vector<std::function<void()>> Posted;

void Post(std::function<void()> action) {
    std::lock_guard lock(PostLock);
    Posted.push_back(std::move(action));
}

static bool RunPosted() {
    std::vector<std::function<void()>> actions;
    {
        std::lock_guard lock(PostLock);
        // Swapped out so that the actions run without the lock: they may call Post themselves, and
        // what they post waits for the next round.
        actions.swap(Posted);
    }
    for (auto& action : actions)
        try {
            action();
        } catch (const std::exception&) {
            Log::Unhandled("a posted action");
        }
    return !actions.empty();
}

}  // namespace MainThread

/// A few threads for work that touches nothing shared.
class Workers {
public:
    // Work still in the queue is dropped; what is already running is finished, since each jthread
    // joins.
    ~Workers() {
        {
            std::lock_guard lock(_lock);
            _ended = true;
        }
        _wake.notify_all();
    }
    void Add(std::function<void()> work) {
        std::lock_guard lock(_lock);
        _work.push_back(std::move(work));
        // A thread is added only when the idle ones can't cover the queue: with one idle, the
        // first piece adds none, a second one still queued beside it does, up to MOST.
        if (_threads.size() < MOST && _work.size() > _idle)
            _threads.emplace_back([this] { Run(); });
        _wake.notify_one();
    }
    bool AreBusy() {
        std::lock_guard lock(_lock);
        return !_work.empty() || _idle < _threads.size();
    }
    static Workers& Get() {
        static Workers workers;
        return workers;
    }

private:
    void Run() {
        std::unique_lock lock(_lock);
        while (true) {
            _idle++;
            _wake.wait(lock, [this] { return _ended || !_work.empty(); });
            _idle--;
            if (_ended)
                return;
            auto work = std::move(_work.front());
            _work.pop_front();
            lock.unlock();
            work();
            // Frees what the work captured outside the lock, and before this thread counts as
            // idle.
            work = nullptr;
            lock.lock();
        }
    }

    static constexpr size_t MOST = 4;
    std::mutex _lock;
    std::condition_variable _wake;
    std::deque<std::function<void()>> _work;
    size_t _idle = 0;
    bool _ended = false;
    std::vector<std::jthread> _threads;  // last: they end before what they use
};

namespace Tasks {

void RunDue() {
    // Comes first, so that a task whose answer is posted here goes on in this same frame.
    MainThread::RunPosted();
    TaskRunner::RunDue();
}

bool RunAnswered() {
    const bool wasPosted = MainThread::RunPosted();
    // A separate list keeps waits that become due meanwhile for the next call.
    WaitList now;
    TaskRunner::Due.MoveTo(now);
    const bool wasDue = !now.Empty();
    TaskRunner::ResumeAll(now);
    return wasPosted || wasDue;
}

void RunEndOfFrame() {
    WaitList now;
    TaskRunner::FrameEnds.MoveTo(now);
    TaskRunner::ResumeAll(now);
}

void CancelAll() { TaskRunner::CancelAll(); }
int Running() { return TaskRunner::Count; }
WaitList& Due() { return TaskRunner::Due; }

void Work(std::function<void()> action) { Workers::Get().Add(std::move(action)); }
bool IsWorking() { return Workers::Get().AreBusy(); }

}  // namespace Tasks
