/*
 * Fills one row for a hero's feat and sends its taps onward. Init reads the feat's state and
 * progress from the player's account and turns it into two flags, claimed and pursued, from which
 * nearly all of the row's visibility follows. A tap on the claim button leaves the row as a signal
 * for its listeners, while the deep link is handled here with the feat that Init stored. Init must
 * therefore run before a tap.
 */
#include "characters/roster/CharacterFeatItem.h"
#include "account/PlayerAccount.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/UIManager.h"

FIELDS(CharacterFeatItem, _filledHeart, _alreadyClaimedParent, _readyToClaimParent, _closedChestDescription, _claimButton,
       _deepLinkButton, _title, _description, _progressText, _progressSlider)

void CharacterFeatItem::OnCreated() {
    // The row passes itself along, so that one listener can serve many rows and ask each for its
    // CharacterFeat.
    _claimButton->OnClick.AddListener(this, [this] { ClaimFeatTapped.Invoke(this); });
    _deepLinkButton->OnClick.AddListener(this, &CharacterFeatItem::OnDeeplinkButton);
}

static bool IsPursuedElsewhere(const AchievementData& feat) {
    using enum AchievementCalculationType;
    static constexpr AchievementCalculationType WITHOUT_LINK[] = {EquipmentCrafted, EarnedTotalCurrency, EquipmentTierReached,
                                                                  CharacterTierReached, CharacterLevelReached};
    // Only the first goal decides, and a feat without goals gets no link.
    return !feat._goals.empty() && !std::ranges::count(WITHOUT_LINK, feat._goals.front()._calculationType);
}

void CharacterFeatItem::Init(const AchievementData* achievement, bool notOwnedChar) {
    _characterAchievementData = achievement;
    int progress = 0, target = 0;
    const bool ready = AchievementUtility::AchievementReady(PlayerAccount(), achievement, &progress, &target);
    const bool claimed =
        !notOwnedChar && AchievementUtility::StateOf(PlayerAccount(), achievement->_guid) == AchievementState::Claimed;
    // For a hero not owned both flags are false, which leaves the description of the closed chest
    // and hides the heart, the slider and both ways onward. With 3 of 5 done, an owned hero's row
    // shows "3/5" and perhaps the link; once ready, the claim part replaces the link.
    const bool pursued = !notOwnedChar && !claimed;
    _title->SetText(achievement->_title);
    _description->SetText(achievement->_description);
    _alreadyClaimedParent->SetActive(claimed);
    _filledHeart->SetActive(claimed);
    _closedChestDescription->SetActive(!claimed);
    _readyToClaimParent->SetActive(pursued && ready);
    _deepLinkButton->SetActive(pursued && !ready && IsPursuedElsewhere(*achievement));
    _progressSlider->SetActive(pursued);
    _progressSlider->SetRange(0, float(target));
    _progressSlider->SetValue(float(progress));
    _progressText->SetActive(pursued);
    _progressText->SetText(Format("{0}/{1}", progress, target));
}

void CharacterFeatItem::OnDeeplinkButton() {
    ServiceLocator::Get<UIManager>()->Close<ManageCharactersPanel>(true);
    ClientAchievementUtility::AchievementDeepLink(_characterAchievementData);
}
