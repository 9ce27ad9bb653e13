/*
 * Gathers error reports in Sent: after ReportUnhandledExceptions, errors that the log's listener
 * hears of go through Send, which adds attachments and the current user.
 */
#include "engine/device/CrashService.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"

namespace CrashService {

static constexpr size_t MOST_REPORTS = 100;  // an error may come back each frame
static std::function<std::vector<ErrorAttachment>(const ErrorReport&)> Attachments;
static std::string UserId;

void WhenStarted(std::function<void()> action) { MainThread::Post(std::move(action)); }

void ReportUnhandledExceptions(bool withAttachments) {
    Log::SetExceptionListener([withAttachments](const std::string& error) { Send({error}, withAttachments); });
}

void SetAttachments(std::function<std::vector<ErrorAttachment>(const ErrorReport& report)> attachments) {
    Attachments = std::move(attachments);
}
void SetUserId(std::string id) { UserId = std::move(id); }

void Send(ErrorReport report, bool withAttachments) {
    // When 100 reports are kept, later ones are dropped, so the earliest errors stay.
    if (Sent.size() >= MOST_REPORTS)
        return;
    // The user id is copied now; a later SetUserId doesn't change this report.
    SentReport sent{std::move(report), {}, UserId};
    try {
        // The callback gets sent.Report, because `report` itself has been moved from.
        if (withAttachments && Attachments)
            sent.Attachments = Attachments(sent.Report);
    } catch (const std::exception& error) {
        Log::Warn("A crash report goes without its attachments: {0}", error.what());
    }
    Sent.push_back(std::move(sent));
}

void Reset() {
    Log::SetExceptionListener({});
    Attachments = {};
    UserId.clear();
    Sent.clear();
}

}  // namespace CrashService
