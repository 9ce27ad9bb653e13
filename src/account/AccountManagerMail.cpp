/*
 * Fetches news and mail from the server and lets the player claim or delete messages. Mail replies
 * go through Finish or FinishWithLoot, and GetMail then reads the box from the account. News is no
 * part of the account and is kept in _currentNews.
 */
#include "account/ServerAction.h"
#include "model/account/News.h"
#include "model/net/MailRequests.h"
#include "net/HttpManager.h"

Task<bool> AccountManager::CheckNews() {
    auto reply = co_await _networkManager->CheckNews(true);
    if (Refused(reply, {"News Error"}))
        co_return false;
    // A reply without a value empties the list; a refused one left the old list alone.
    _currentNews = reply.Value ? reply.Value->CurrentNews : std::vector<Shared<News>>();
    std::erase(_currentNews, nullptr);
    co_return true;
}

Task<Shared<MailBox>> AccountManager::GetMail() {
    if (!Finish(co_await _networkManager->GetMail(), SILENT))
        co_return nullptr;
    co_return _userAccount->MailBox;
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimMail(std::string mailGuid, bool deleteAfterClaim) {
    co_return FinishWithLoot(co_await _networkManager->ClaimMail(mailGuid, false, deleteAfterClaim), {"Claim Mail Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimAllMail(bool deleteAfterClaim) {
    // The flag asks for the whole box, so no guid is given.
    co_return FinishWithLoot(co_await _networkManager->ClaimMail("", true, deleteAfterClaim), {"Claim All Mail Error"});
}

Task<> AccountManager::DeleteMail(std::string mailGuid) {
    Finish(co_await _networkManager->DeleteMail(mailGuid), {"Delete Mail Error"});
}
