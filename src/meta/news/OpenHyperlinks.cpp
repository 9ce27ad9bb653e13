#include "meta/news/OpenHyperlinks.h"
#include "account/CommunityLinks.h"
#include "engine/device/Device.h"
#include "model/achievements/ClientActionType.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/story/TutorialGlobalsData.h"
#include "ui/boxes/MessageBoxPanel.h"
#include <strings.h>

FIELDS(OpenHyperlinks)

void OpenHyperlinks::OnCreated() {
    TextLinks::OnCreated();
    OnLinkClicked.AddListener(&OpenHyperlinks::Follow);
}

void OpenHyperlinks::Follow(const std::string& link) {
    auto isCalled = [&](const char* name) { return strcasecmp(link.c_str(), name) == 0; };
    if (isCalled("discord"))
        CommunityLinks::Visit(ClientActionType::VisitDiscord);
    else if (isCalled("website"))
        CommunityLinks::Visit(ClientActionType::VisitForums);
    else if (isCalled("terms"))
        MessageBoxPanel::ShowMessageBox("Terms of Service", Records().Get<TutorialGlobalsData>()->_eulaText);
    else if (isCalled("privacy"))
        MessageBoxPanel::ShowMessageBox("Privacy Policy", Records().Get<TutorialGlobalsData>()->_privacyPolicyText);
    else
        Device::OpenLink(isCalled("email") ? Records().Globals()->_emailLink : link);
}
