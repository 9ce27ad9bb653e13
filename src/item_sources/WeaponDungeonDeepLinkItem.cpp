/*
 * Offers a button that leads to the next weapon quest of one hero. Init keeps the character and
 * settles whether the button can be pressed, and OnGoButton later uses that same character to pick
 * the battle.
 */
#include "item_sources/WeaponDungeonDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "ui/Screens.h"

FIELDS(WeaponDungeonDeepLinkItem)

void WeaponDungeonDeepLinkItem::Init(Shared<Character> character) {
    _character = std::move(character);
    const FeatureUnlockData* quests = Records().Get<FeatureUnlockGlobalsData>()->_weaponQuests;
    _goButton->SetInteractable(_character && ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(quests));
}

void WeaponDungeonDeepLinkItem::OnGoButton() {
    Screens::ManageCharacters.Close(true);
    Screens::ItemSources.Close(true);
    if (!_character)
        return;
    Screens::CampaignMap(Records().Globals()->_weaponQuestCampaign);
    // Without a next quest the player stays on the campaign map opened just before.
    if (const BattleData* quest = ClientCharacterUtility::GetNextWeaponQuest(_character.get(), PlayerAccount()))
        Screens::CampaignBattle(quest);
}
