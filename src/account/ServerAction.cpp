#include "account/ServerAction.h"
#include "ui/boxes/MessageBoxPanel.h"

bool Refused(const HttpResponse<>& reply, const Complaint& complaint) {
    if (reply.IsSuccessful())
        return false;
    auto& [code, message, exception] = reply.ErrorDetails;
    if (complaint.Log)
        Log::Error(complaint.Log + exception);
    if (complaint.Title)
        MessageBoxPanel::ShowMessageBox(complaint.Title, reply.IsNetworkError
                                                             ? "The connection was lost."
                                                             : Format(complaint.Text, reply.ResponseCode, message, code));
    return true;
}
