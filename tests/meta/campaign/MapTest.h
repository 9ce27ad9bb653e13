/*
 * Sets up the panels that the campaign map leads to and offers helpers that record wins, set
 * energy and collect shown texts, with changes to the account going through Change.
 */
#pragma once
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/Screens.h"

/// The map and the boxes that open over it, without a server.
struct MapTest : AdvancedScreenTest {
    using Texts = std::vector<std::string>;

    // Hands out the shared record itself, not a copy, so an edit through the pointer is seen by
    // whatever reads that record.
    static BattleData* Battle(std::string_view id) { return Records().Get<BattleData>(id); }
    void Win(const std::string& battle, int stars = 3) {
        Change([&](UserAccount& account) { account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState(stars); });
    }
    void ChangeVigour(const std::function<void(UserEnergy&)>& change) {
        Change([&](UserAccount& account) {
            UserEnergy& vigour = account.Energies.Edit().UserEnergies["vigour"];
            // Set to now before the callback, which can still override it; an old time could count
            // as energy regained since.
            vigour.LastRefreshTime = UnixTimeUtility::Now();
            change(vigour);
        });
    }
    /// Of all texts of this id that are shown.
    static Texts TextsOf(std::string_view id) {
        Texts texts;
        for (const Text* text : Canvas::Screen().Owner().GetAllInChildren<Text>())
            if (text->Owner().Name() == id)
                texts.push_back(text->Value());
        return texts;
    }

    // Created as a member, so derived fixtures can use it in their own initialisers.
    UIManager* Panels =
        Make({"ManageCharactersPanel", "CampaignPanelCombo", "CampaignStarsPanel", "ItemDeepLinkPopUpPanel", "FarmPanel",
              "BuyEnergyPanel", "BuyCurrencyPanel", "ConfirmGemSpendPanel", "MessageBoxPanel", "ErrorStingerPanel"});
};
