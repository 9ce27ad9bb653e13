/*
 * Asks the player to rate the game and saves his answer. OK and the close button both save that he
 * isn't to be asked again, while the later button saves that he may be. The Discord button saves
 * no answer and leaves the panel open.
 */
#include "meta/settings/RateUsPanel.h"
#include "account/AccountManager.h"
#include "account/CommunityLinks.h"
#include "engine/device/Device.h"
#include "model/achievements/ClientActionType.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "services/DebugMember.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(RateUsPanel, _header, _message, _okButton, _closeButton, _laterButton, _discordButton)
DEBUG_MEMBER(RateUsPanel::ShowPanel, DebugButtonAttribute("Debug/Show Rate Us Panel"))

void RateUsPanel::ShowPanel() { Reopen<RateUsPanel>(); }

void RateUsPanel::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &RateUsPanel::OnOkButton);
    _closeButton->OnClick.AddListener(this, [this] { Answer(true); });
    _laterButton->OnClick.AddListener(this, [this] { Answer(false); });
    _discordButton->OnClick.AddListener(this, [] { CommunityLinks::Visit(ClientActionType::VisitDiscord); });
}

void RateUsPanel::OnOpen() {
    Panel::OnOpen();
    const GlobalsAssetsData& texts = *Records().Globals()->_globalAssetsData;
    _header->SetText(texts._rateUsHeaderText);
    _message->SetText(texts._rateUsBodyText);
}

void RateUsPanel::OnOkButton() {
    // Nothing waits to see whether he really rates the game: pressing OK is enough to count as
    // never again.
    Device::OpenLink(UIUtility::GetStoreLink());
    Answer(true);
}

void RateUsPanel::Answer(bool neverAgain) {
    _accountManager->SaveLastRateUsView(neverAgain);
    Close(true);
}
