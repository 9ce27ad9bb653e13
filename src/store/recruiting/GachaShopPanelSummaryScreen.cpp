#include "store/recruiting/GachaShopPanelSummaryScreen.h"
#include "account/AccountManager.h"
#include "model/units/UnitData.h"
#include "rewards/CharacterRewardCard.h"
#include "services/ServiceLocator.h"
#include "store/recruiting/GachaRewardMomentDataBlob.h"
#include "ui/FillRows.h"

FIELDS(GachaShopPanelSummaryScreen, _icons, _closeButton)

void GachaShopPanelSummaryScreen::OnCreated() {
    _closeButton->OnClick.AddListener(this, [this] { _hitCloseButton = true; });
}

void GachaShopPanelSummaryScreen::Setup(const std::vector<GachaRewardMomentDataBlob>& gachas) {
    _hitCloseButton = false;
    FillRows(_icons, gachas, [](CharacterRewardCard& card, const GachaRewardMomentDataBlob& gacha) {
        const auto character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(gacha.Unit->_guid, true);
        card.SetActive(character != nullptr);
        if (character)
            card.InitWithCharacter(gacha.OriginalLoot, *character, true, gacha.IsNew);
        card.AllowTap(false);
    });
}
