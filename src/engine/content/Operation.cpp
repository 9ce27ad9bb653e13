/*
 * Works out the progress of operations and waits for groups of them. Progress is read from the
 * download counters an operation shares with the running transfers, so it is current at each call.
 */
#include "engine/content/Operation.h"
#include "engine/base/Log.h"

DownloadStatus Operation::GetDownloadStatus() const {
    DownloadStatus sum;
    if (_state)
        for (auto& part : _state->Downloads) {
            sum.TotalBytes += part->TotalBytes;
            sum.DownloadedBytes += part->DownloadedBytes;
        }
    return sum;
}

float Operation::PercentComplete() const {
    // Asked first, so a finished operation gives 1, even a failed one or one without downloads.
    // Otherwise bytes count, not bundles: 100 of 100 and 100 of 300 give 200 / 400 = 0.5.
    if (IsDone())
        return 1;
    DownloadStatus status = GetDownloadStatus();
    return status.TotalBytes > 0 ? float(double(status.DownloadedBytes) / double(status.TotalBytes)) : 0;
}

void Operation::CountDownloadsOf(const Operation& other) const {
    // Copies the pointers, not the numbers, so later progress of the other shows here too.
    if (_state && other._state)
        std::ranges::copy(other._state->Downloads, std::back_inserter(_state->Downloads));
}

Later<bool> Operation::Nothing() {
    static const Later<bool> nothing = [] {
        Later<bool> later;
        later.Resolve(true);
        return later;
    }();
    return nothing;
}

static std::string Describe(const std::vector<std::exception_ptr>& errors) {
    std::string text;
    for (const std::exception_ptr& error : errors)
        try {
            // An exception_ptr can't be read directly; its message is reached by throwing it
            // again.
            std::rethrow_exception(error);
        } catch (const std::exception&) {
            text += (text.empty() ? "" : "; ") + Log::CurrentException();
        }
    return text;
}

// The base is built before the member, so Describe reads the errors before they are moved away.
AggregateError::AggregateError(std::vector<std::exception_ptr> errors)
    : std::runtime_error(Describe(errors))
    , Errors(std::move(errors)) {}

Task<> All(std::vector<Operation> operations) {
    std::vector<std::exception_ptr> errors;
    for (const Operation& operation : operations)
        try {
            // Every wait takes a frame, also for what is done: hundreds of pictures would take seconds.
            if (&operation == &operations.front() || operation.Status() != OperationStatus::Succeeded)
                co_await operation;
        } catch (const std::exception&) {
            errors.push_back(std::current_exception());
        }
    if (!errors.empty())
        throw AggregateError(std::move(errors));
}
