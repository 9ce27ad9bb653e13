#pragma once
#include <functional>
#include <string>
#include <vector>

struct ErrorReport {
    std::string Error;
    bool IsCrash = false, IsAppKill = false;
};
struct ErrorAttachment {
    std::string Text, FileName;
};

/// Reports what went wrong to the developers. On a desktop the reports stay in memory; the log has their errors anyway.
namespace CrashService {

/// Runs it when the service has started, in the next frame at the earliest.
void WhenStarted(std::function<void()> action);
/// From now on every exception that ends a callback, a listener or a task of its own makes a report.
void ReportUnhandledExceptions(bool withAttachments);
/// Asked for each report; what it throws costs the attachments, not the report.
void SetAttachments(std::function<std::vector<ErrorAttachment>(const ErrorReport& report)> attachments);
void SetUserId(std::string id);

// The stand-in.
struct SentReport {
    ErrorReport Report;
    std::vector<ErrorAttachment> Attachments;
    std::string UserId;
};
inline std::vector<SentReport> Sent;
/// As if this had happened.
void Send(ErrorReport report, bool withAttachments = true);
/// As at the start of the program, for tests.
void Reset();

}  // namespace CrashService
