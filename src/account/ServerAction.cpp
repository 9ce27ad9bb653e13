/*
 * Turns a failed reply into a log line and a message box, either of which the Complaint can switch
 * off with a null pointer. A successful reply touches neither.
 */
#include "account/ServerAction.h"
#include "ui/boxes/MessageBoxPanel.h"

bool Refused(const HttpResponse<>& reply, const Complaint& complaint) {
    if (reply.IsSuccessful())
        return false;
    auto& [code, message, exception] = reply.ErrorDetails;
    // With an empty Log a line is still written if the server sent an exception.
    if (complaint.Log && (*complaint.Log || !exception.empty()))  // a lost connection is in the log already
        Log::Error(complaint.Log + exception);
    if (complaint.Title)
        MessageBoxPanel::ShowMessageBox(
            complaint.Title, reply.IsCut() ? CONNECTION_LOST : Format(complaint.Text, reply.ResponseCode, message, code));
    return true;
}
