/*
 * Opens a web page and, if an account is there, reports the visit without waiting for the answer.
 */
#include "account/CommunityLinks.h"
#include "account/AccountManager.h"
#include "engine/device/Device.h"
#include "model/achievements/ClientActionType.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

void CommunityLinks::Visit(ClientActionType page) {
    const GlobalsData& globals = *Records().Globals();
    // Any page other than Discord leads to the website, though the server is told the page that
    // was passed in.
    const std::string& link = page == ClientActionType::VisitDiscord ? globals._discordLink : globals._websiteLink;
    Log::Debug("opening: " + link);
    Device::OpenLink(link);
    if (auto* accounts = ServiceLocator::Get<AccountManager>(); accounts && accounts->UserAccount())
        Start(accounts->ClientAction(page, 1));
}
