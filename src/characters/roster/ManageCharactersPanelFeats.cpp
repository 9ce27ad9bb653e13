/*
 * Shows the selected hero's feats and lets the player claim them. Tapping the hearts opens and
 * closes the list, UpdateLoyalty fills it at each selection, and a claimed feat goes to the
 * account before it is celebrated and the hero redrawn.
 */
#include "account/AccountManager.h"
#include "characters/cards/UnitInfoComponent.h"
#include "characters/roster/CharacterFeatItem.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/CharacterUtils.h"
#include "model/loot/LootData.h"
#include "model/units/UnitData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/FillRows.h"

static constexpr float CELEBRATION_SECONDS = 3;

void ManageCharactersPanel::InitFeats() {
    _unitInfoComponent->OnHeartsTapped.AddListener(this, &ManageCharactersPanel::ToggleFeats);
    _closeFeatsPanelButton->OnClick.AddListener(this, &ManageCharactersPanel::ToggleFeats);
}

void ManageCharactersPanel::ToggleFeats() {
    _featGroup->SetActive(!_featGroup->ActiveSelf());
    // Read after the flip, so this is the new state: the tap that opens the list passes true, the
    // next one false.
    HideHudAndStats(_featGroup->ActiveSelf());
}

void ManageCharactersPanel::UpdateLoyalty() {
    const Shared<Character> character = SelectedCharacter();
    if (!character)
        return;
    FillRows(_feats, CharacterUtils::GetUnitData(character.get())->_heartAchievements.list,
             [&](CharacterFeatItem& row, const AchievementData* feat) {
                 row.Init(feat, IsUnownedSelected());
                 row.ClaimFeatTapped.AddListener(this, &ManageCharactersPanel::OnCharacterFeatClaimed);
             });
}

void ManageCharactersPanel::OnCharacterFeatClaimed(CharacterFeatItem* featItem) {
    // The tap handler can't wait for the account, so the claim runs on as a task of the panel.
    Start(FeatCompleted(featItem->CharacterFeat()));
}

Task<> ManageCharactersPanel::FeatCompleted(const AchievementData* achievement) {
    WaitingGuard waiting;
    // A claim that fails ends here, with no celebration and no redraw.
    if (!co_await _accountManager->CollectAchievement(achievement->_guid, false))
        co_return;
    HomeStateUICharacterRenderer::Celebrate();
    _unitInfoComponent->PlayHeartAnimation(_unitInfoComponent->Hearts());
    // Started and not awaited, so the waiting guard goes now and not after the three seconds.
    Start(RedrawAfter(CELEBRATION_SECONDS));
}
