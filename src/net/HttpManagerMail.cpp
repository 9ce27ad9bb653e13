#include "model/net/MailRequests.h"
#include "net/HttpManager.h"

Task<HttpResponse<CheckNewsResponse>> HttpManager::CheckNews(bool allowRetry) {
    return Ask<CheckNewsResponse>(CallOf(CHECK_NEWS, {}).With(allowRetry));
}

Task<HttpResponse<UserAccount>> HttpManager::GetMail() { return Ask<UserAccount>(CallOf(GET_MAIL, {CurrentAccount().Id})); }

Task<HttpResponse<ClaimMailResponse>> HttpManager::ClaimMail(std::string mailGuid, bool claimAll, bool deleteAfterClaim) {
    ClaimMailRequest request;
    request.MailGuid = std::move(mailGuid);
    request.DeleteAfterClaim = deleteAfterClaim;
    request.ClaimAll = claimAll;
    return Ask(CLAIM_MAIL, std::move(request));
}

Task<HttpResponse<DeleteMailResponse>> HttpManager::DeleteMail(std::string mailGuid) {
    DeleteMailRequest request;
    request.MailGuid = mailGuid;
    return Ask(DELETE_MAIL, std::move(request), {{"MailId", mailGuid}});
}

Task<HttpResponse<CreateMailResponse>> HttpManager::CreateMail(Shared<MailMessage> mail, std::string recipientId) {
    CreateMailRequest request;
    request.Message = mail;
    request.AccountId = std::move(recipientId);
    return Ask<CreateMailResponse>(CallOf(CREATE_MAIL, request),
                                   {{"MailSender", mail->SenderName}, {"MailSubject", mail->Subject}});
}
