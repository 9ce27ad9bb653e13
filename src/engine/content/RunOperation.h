#pragma once
#include "engine/content/ContentError.h"
#include "engine/content/Operation.h"

/// Ends an operation, at the latest with the task that works on it: nobody may wait for what a soft reset stopped.
class Completion {
public:
    explicit Completion(std::shared_ptr<OperationState> state)
        : _state(std::move(state)) {}
    ~Completion() {
        if (_state->Status == OperationStatus::None)
            Fail(std::make_exception_ptr(ContentError("the content was stopped")));
    }
    void Succeed() {
        _state->Status = OperationStatus::Succeeded;
        _state->Done.Resolve(true);
    }
    void Fail(std::exception_ptr error) {
        _state->Status = OperationStatus::Failed;
        _state->Exception = error;
        _state->Done.Fail(error);
    }

private:
    std::shared_ptr<OperationState> _state;
};

inline Task<> Run(std::shared_ptr<OperationState> state, Task<> work) {
    Completion completion(state);
    if (work.IsDone())
        co_await NextFrame();  // never inside the call that started it
    try {
        co_await work;
        completion.Succeed();
    } catch (const std::exception&) {
        completion.Fail(std::current_exception());
    }
}

/// Starts what `work` does as an operation that others can hold.
inline Operation Begin(Task<> work) {
    auto state = std::make_shared<OperationState>();
    Start(Run(state, std::move(work)));
    return Operation(state);
}

template <class T> Task<> Answer(std::shared_ptr<ResultState<T>> state, Task<T> work) { state->Result = co_await work; }

template <class T> OperationOf<T> Begin(Task<T> work) {
    auto state = std::make_shared<ResultState<T>>();
    Start(Run(state, Answer(state, std::move(work))));
    return OperationOf<T>(state);
}
