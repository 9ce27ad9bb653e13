#pragma once
#include "engine/base/Task.h"
#include <stdexcept>
#include <vector>

enum class OperationStatus { None, Succeeded, Failed };  // None: still running

struct DownloadStatus {
    int64_t TotalBytes = 0, DownloadedBytes = 0;
};

struct OperationState {
    virtual ~OperationState() = default;

    OperationStatus Status = OperationStatus::None;
    std::exception_ptr Exception;
    std::vector<std::shared_ptr<const DownloadStatus>> Downloads;
    Later<bool> Done;
    std::shared_ptr<struct LoadedAsset> Asset;  // held by a load until it is released
};

/// Something asked of the content. Copies share it. An empty one stands for 'nothing was to be done'.
/// `co_await operation` goes on in the next frame at the earliest, and throws what made it fail.
class Operation {
public:
    Operation() = default;
    explicit Operation(std::shared_ptr<OperationState> state)
        : _state(std::move(state)) {}

    explicit operator bool() const { return bool(_state); }
    bool IsDone() const { return !_state || _state->Status != OperationStatus::None; }
    OperationStatus Status() const { return _state ? _state->Status : OperationStatus::Succeeded; }
    std::exception_ptr Exception() const { return _state ? _state->Exception : nullptr; }
    /// Of the bundles that weren't there when it began.
    DownloadStatus GetDownloadStatus() const;
    /// From 0 to 1.
    float PercentComplete() const;
    /// For one that waits for another: that one's bytes count as its own.
    void CountDownloadsOf(const Operation& other) const;
    /// Gives back what a load holds. Doing so twice is harmless.
    void Release() const;

    auto operator co_await() const { return (_state ? _state->Done : Nothing()).operator co_await(); }

protected:
    static Later<bool> Nothing();
    std::shared_ptr<OperationState> _state;
};

/// What several operations failed with.
struct AggregateError : std::runtime_error {
    explicit AggregateError(std::vector<std::exception_ptr> errors);
    std::vector<std::exception_ptr> Errors;
};
/// Until every one is done; then throws an AggregateError if any failed.
Task<> All(std::vector<Operation> operations);

template <class T> struct ResultState : OperationState {
    T Result{};
};

/// An operation that answers something.
template <class T> class OperationOf : public Operation {
public:
    OperationOf() = default;
    explicit OperationOf(std::shared_ptr<ResultState<T>> state)
        : Operation(std::move(state)) {}

    /// Empty until it succeeds.
    T Result() const { return _state ? static_cast<ResultState<T>&>(*_state).Result : T{}; }

    auto operator co_await() const { return Answer{Operation::operator co_await(), *this}; }

private:
    struct Answer {
        bool await_ready() const { return false; }
        template <class Promise> void await_suspend(std::coroutine_handle<Promise> task) { done.await_suspend(task); }
        T await_resume() const {
            done.await_resume();
            return operation.Result();
        }
        decltype(std::declval<Later<bool>>().operator co_await()) done;
        OperationOf operation;
    };
};
