/*
 * Fills one entry of the world list and reports clicks on it through OnSelected. Init does the
 * whole setup from the world's data and the account, and can be run again for another world.
 * Selection and badge are then switched from outside.
 */
#include "meta/campaign/WorldSelectionListItem.h"
#include "account/PlayerAccount.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "ui/IfThere.h"

FIELDS(WorldSelectionListItem, _bossImageRight, _bossImageLeft, _worldSelectionBG, _selection, _starTotals, _button, _worldName,
       _worldNumber, _modName, _badgeObject, _animator)

void WorldSelectionListItem::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnSelected.Invoke(this); });
}

std::string WorldSelectionListItem::StarsText(const ::WorldData* world) {
    int most = 0;
    // The call returns the stars earned and writes the most that can be earned into `most`.
    const int stars = CampaignUtility::TotalStarsForWorldOfDifficulty(PlayerAccount(), world, &most);
    return Format("{0}/{1}", stars, most);
}

void WorldSelectionListItem::Init(const ::WorldData* world, int index) {
    _worldData = world;
    const CampaignData* campaign = CampaignUtility::GetCampaignForWorld(world);
    const GlobalsData& globals = *Records().Globals();
    // Worlds of these two campaigns play another animation and do not say "Coming Soon!" when
    // empty.
    const bool goesByName = campaign == globals._weaponQuestCampaign || campaign == globals._epicCharactersCampaign;
    const bool isEmpty = world->_battles.empty();
    // A world without battles counts as closed whatever its lock says.
    const bool isOpen = !isEmpty && !CampaignUtility::IsWorldLocked(PlayerAccount(), world);

    _worldName->SetText(isEmpty && !goesByName ? "Coming Soon!" : "World");
    _worldNumber->SetText(NumberText(index, "N0"));
    _worldNumber->SetActive(!isEmpty);
    _modName->SetText(world->_name);
    _starTotals->SetText(StarsText(world));
    // Without a picture of its own the entry keeps the background it already has.
    if (campaign && campaign->_campaignPanelWorldSelectBG.HasPath())
        _worldSelectionBG->SetSprite(campaign->_campaignPanelWorldSelectBG);
    // Reads _worldData, so that must be set first.
    BossImagesSetUp();
    SetSelected(false);
    _button->SetInteractable(isOpen);
    _animator->SetBool("disabled", !isOpen);
    _animator->Play(goesByName ? "weaponquest" : "campaign");
}

void WorldSelectionListItem::SetSelected(bool value) { _selection->SetActive(value); }

void WorldSelectionListItem::TurnOnBadge(bool turnOn) { IfThere::Show(_badgeObject, turnOn); }

static std::vector<AssetReference> BossPictures(const WorldData& world) {
    // The world's own card replaces the pictures of its battles; otherwise only raids with a
    // sprite count.
    if (world._campaignCardAsset.HasPath())
        return {world._campaignCardAsset};
    std::vector<AssetReference> pictures;
    for (const BattleData* battle : world._battles)
        if (battle->_campaignSpriteAsset.HasPath() && BattleUtility::GetBattleFormat(battle) == BattleFormatType::Raid)
            pictures.push_back(battle->_campaignSpriteAsset);
    return pictures;
}

void WorldSelectionListItem::BossImagesSetUp() {
    const std::vector<AssetReference> pictures = BossPictures(*_worldData);
    // One picture goes to the right, two go left and right in battle order. With none, or with
    // three or more, both images are hidden.
    _bossImageLeft->SetActive(pictures.size() == 2);
    _bossImageRight->SetActive(pictures.size() == 1 || pictures.size() == 2);
    if (pictures.empty())
        return;
    _bossImageLeft->SetSprite(pictures.front());
    _bossImageRight->SetSprite(pictures.back());
}
