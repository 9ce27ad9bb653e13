#pragma once
#include "engine/base/Ref.h"
#include <coroutine>
#include <exception>
#include <functional>
#include <utility>

/// Thrown where a task waits when a soft reset, or the end of its routine, stops it. Guards unwind; nobody catches it.
struct TaskCancelled {};

class TaskPromise;

/// A place where a task stands still. It lies in the task's own frame and hangs in the list of what it waits for.
class Wait {
public:
    Wait() = default;
    Wait(const Wait&) = delete;
    Wait& operator=(const Wait&) = delete;

protected:
    template <class Promise> void Begin(std::coroutine_handle<Promise> task, class WaitList& list) {
        Begin(task, task.promise(), list);
    }
    void Begin(std::coroutine_handle<> task, TaskPromise& promise, WaitList& list);
    /// Call first in await_resume.
    void End() const {
        if (_cancelled)
            throw TaskCancelled();
    }

private:
    friend class WaitList;
    friend class TaskBase;
    friend struct TaskRunner;

    std::coroutine_handle<> _task;
    TaskPromise* _promise = nullptr;
    WaitList* _list = nullptr;
    Wait *_before = nullptr, *_after = nullptr;
    bool _cancelled = false;
};

/// Waits in the order in which they began.
class WaitList {
public:
    WaitList() = default;
    WaitList(const WaitList&) = delete;
    WaitList& operator=(const WaitList&) = delete;
    ~WaitList();

    bool Empty() const { return !_first; }
    void MoveTo(WaitList& other);

private:
    friend class Wait;
    friend struct TaskRunner;
    void Append(Wait& wait);
    void Remove(Wait& wait);

    Wait *_first = nullptr, *_last = nullptr;
};

/// What every running task has, whatever it answers.
class TaskPromise {
public:
    TaskPromise();
    template <class Self, class... Args>
        requires std::is_base_of_v<Referable, std::remove_cvref_t<Self>>
    TaskPromise(Self& self, const Args&...)
        : TaskPromise() {
        Keep(self);
    }
    TaskPromise(const TaskPromise&) = delete;
    ~TaskPromise();

    std::suspend_never initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct Final {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<>) noexcept { return promise.Finished(); }
            void await_resume() noexcept {}
            TaskPromise& promise;
        };
        return Final{*this};
    }
    void unhandled_exception() noexcept { _error = std::current_exception(); }

protected:
    void RethrowError() {
        if (_error)
            std::rethrow_exception(std::exchange(_error, nullptr));
    }

private:
    template <class T> friend class Task;
    friend class TaskBase;
    friend class Wait;
    friend class Routine;
    friend struct TaskRunner;

    void Keep(Referable& owner);
    std::coroutine_handle<> Finished() noexcept;
    void LogError() const;

    bool IsStopped() const;
    /// Whoever stands still at the end of the chain of tasks that await one another.
    TaskPromise& Last();

    std::coroutine_handle<> _self, _continuation;
    TaskPromise *_child = nullptr, *_parent = nullptr;  // whom this task awaits, and who awaits it
    TaskPromise *_before = nullptr, *_after = nullptr;  // among all that run
    Wait* _wait = nullptr;
    RefBase _owner;
    std::exception_ptr _error;
    bool _onItsOwn = false;
    std::shared_ptr<struct RoutineState> _routine;
};

class TaskBase {
public:
    TaskBase(TaskBase&& other) noexcept
        : _promise(std::exchange(other._promise, nullptr)) {}
    TaskBase& operator=(TaskBase&& other) noexcept {
        std::swap(_promise, other._promise);
        return *this;
    }
    /// Who isn't awaited goes on by itself.
    ~TaskBase() { LetGo(); }

    bool IsDone() const { return !_promise || _promise->_self.done(); }

protected:
    explicit TaskBase(TaskPromise* promise)
        : _promise(promise) {}
    void JoinTo(std::coroutine_handle<> waiting, TaskPromise& parent);
    void LetGo();

    friend class Routine;
    friend void Start(TaskBase task);
    TaskPromise* _promise;
};

template <class T> struct TaskResult : TaskPromise {
    using TaskPromise::TaskPromise;
    void return_value(T value) { _value.emplace(std::move(value)); }
    T Take() {
        RethrowError();
        return std::move(*_value);
    }

private:
    std::optional<T> _value;
};
template <> struct TaskResult<void> : TaskPromise {
    using TaskPromise::TaskPromise;
    void return_void() {}
    void Take() { RethrowError(); }
};

/// What takes longer than a frame. It starts at once, continues on the main thread only, and hands its exceptions to whoever
/// awaits it.
template <class T = void> class [[nodiscard]] Task : public TaskBase {
public:
    struct promise_type : TaskResult<T> {
        using TaskResult<T>::TaskResult;
        Task get_return_object() {
            this->_self = std::coroutine_handle<promise_type>::from_promise(*this);
            return Task(this);
        }
    };

    bool await_ready() const { return IsDone(); }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> waiting) { JoinTo(waiting, waiting.promise()); }
    T await_resume() { return static_cast<promise_type*>(_promise)->Take(); }

private:
    explicit Task(promise_type* promise)
        : TaskBase(promise) {}
};

/// Lets a task run on its own. What it throws is logged.
inline void Start(TaskBase task) { task.LetGo(); }

/// A running task that can be stopped from outside. Dropping the handle doesn't stop it.
class Routine {
public:
    Routine() = default;
    explicit Routine(TaskBase task);

    bool IsRunning() const;
    /// It ends where it waits, or at its next wait when it is the caller.
    void Stop();

private:
    std::shared_ptr<struct RoutineState> _state;
};

class FrameWait : public Wait {
public:
    explicit FrameWait(WaitList& list)
        : _list(&list) {}
    bool await_ready() const { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) { Begin(task, *_list); }
    void await_resume() const { End(); }

private:
    WaitList* _list;
};

class TimeWait : public Wait {
public:
    TimeWait(double seconds, bool scaled);
    bool await_ready() const { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) { Begin(task, List()); }
    void await_resume() const { End(); }

private:
    friend struct TaskRunner;
    static WaitList& List();
    double _until;
    bool _scaled;
};

class ConditionWait : public Wait {
public:
    explicit ConditionWait(std::function<bool()> condition)
        : _condition(std::move(condition)) {}
    bool await_ready() { return IsOver(); }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) { Begin(task, List()); }
    void await_resume() const {
        End();
        if (_error)
            std::rethrow_exception(_error);
    }

private:
    friend struct TaskRunner;
    static WaitList& List();
    bool IsOver();
    std::function<bool()> _condition;
    std::exception_ptr _error;  // a condition that fails fails its task
};

FrameWait NextFrame();
FrameWait EndOfFrame();
Task<> WaitForFrames(int frameCount);
/// In game time, which stands still while the game is paused.
inline TimeWait Seconds(double seconds) { return {seconds, true}; }
inline TimeWait RealSeconds(double seconds) { return {seconds, false}; }
/// Asked once a frame.
inline ConditionWait Until(std::function<bool()> condition) { return ConditionWait(std::move(condition)); }

/// An answer that comes later, from a server, a file or another thread. Copies share it. Whoever awaits it goes on in the next
/// frame at the earliest, never inside Resolve.
template <class T> class Later {
    struct State;
    struct Answer;

public:
    Later()
        : _state(std::make_shared<State>()) {}

    bool IsDone() const { return _state->value || _state->error; }
    bool HasFailed() const { return bool(_state->error); }
    const T* Value() const { return _state->value ? &*_state->value : nullptr; }
    void Resolve(T value) const {
        _state->value.emplace(std::move(value));
        Wake(_state->waiting);
    }
    void Fail(std::exception_ptr error) const {
        _state->error = std::move(error);
        Wake(_state->waiting);
    }
    Answer operator co_await() const { return Answer(_state); }

private:
    struct State {
        std::optional<T> value;
        std::exception_ptr error;
        WaitList waiting;
    };
    struct Answer : Wait {
        explicit Answer(std::shared_ptr<State> state)
            : state(std::move(state)) {}
        bool await_ready() const { return false; }
        template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) {
            Begin(task, state->waiting);
            if (state->value || state->error)
                Wake(state->waiting);
        }
        T await_resume() const {
            End();
            if (state->error)
                std::rethrow_exception(state->error);
            return *state->value;
        }
        std::shared_ptr<State> state;
    };
    static void Wake(WaitList& waiting);

    std::shared_ptr<State> _state;
};

namespace MainThread {

/// Runs it with the tasks of the next frame. May be called from any thread.
void Post(std::function<void()> action);

}  // namespace MainThread

/// Runs `work`, which touches nothing shared, on another thread.
template <class Work> auto OnWorker(Work work) -> Task<std::invoke_result_t<Work>>;

namespace Tasks {

/// What is due at the beginning of a frame.
void RunDue();
/// Between two frames: what has been answered goes on, but nothing that waits for a frame, a time or a condition.
/// False if there was nothing.
bool RunAnswered();
void RunEndOfFrame();
/// Ends every task where it waits. Those that begin meanwhile end at their first wait.
void CancelAll();
int Running();

/// Whether another thread has work that isn't finished.
bool IsWorking();

// For Later and OnWorker.
WaitList& Due();
void Work(std::function<void()> action);

}  // namespace Tasks

template <class T> void Later<T>::Wake(WaitList& waiting) { waiting.MoveTo(Tasks::Due()); }

template <class Work> auto OnWorker(Work work) -> Task<std::invoke_result_t<Work>> {
    using Result = std::invoke_result_t<Work>;
    using Held = std::conditional_t<std::is_void_v<Result>, bool, Result>;
    Later<Held> later;
    Tasks::Work([work = std::move(work), later]() mutable {
        std::shared_ptr<Held> result;
        std::exception_ptr error;
        try {
            if constexpr (std::is_void_v<Result>) {
                work();
                result = std::make_shared<Held>();
            } else
                result = std::make_shared<Held>(work());
        } catch (...) {
            error = std::current_exception();
        }
        MainThread::Post([later = std::move(later), result = std::move(result), error] {
            if (error)
                later.Fail(error);
            else
                later.Resolve(std::move(*result));
        });
    });
    if constexpr (std::is_void_v<Result>)
        co_await later;
    else
        co_return co_await later;
}
